import { outBound, readFile, type WarehouseFile } from '@/api/warehouse'
import { text } from '@/common/stored'
import { code, codes, type Form, type Option } from '@/engines/forms'
import { savedPhoto, warehousePhotos, type Photo } from '@/engines/photos'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import {
  bindingMembers,
  bindingProblem,
  isCounted,
  knowsNeeds,
  maySave,
  unbound,
  type Binding,
} from './binding'
import {
  listChecks,
  listFields,
  meterChecks,
  options,
  restored,
  stagedIn,
  stageLot,
  usesOf,
  wanted,
  type Booking,
} from './booking'
import { CONFIRMATION } from './sides'

export interface StockOut extends Booking {
  outboundType?: Option
  handleKeeper?: Option
  warehouseKeeper?: Option
  useUnit?: Option
  /** The contracts under which the meters came. */
  contractNos: string[]
  fileList: Photo[]
  binding: Binding
}

const lists = {
  outboundType: ['出库类型', 'hv_outtype'],
  handleKeeper: ['出库库经手人', 'hv_outHandleKeeper', '出库经手人'],
  warehouseKeeper: ['仓库保管员', 'storekeeper'],
  useUnit: ['接收单位', 'hv_receivingUnit'],
} as const

/** Each contract of the listed meters once, those that are new after the others. */
export function contractsOf({ meters, contractNos }: Pick<StockOut, 'meters' | 'contractNos'>) {
  const now = new Set(meters.flatMap(({ contractNo }) => contractNo || []))
  return [...new Set([...contractNos.filter((known) => now.has(known)), ...now])]
}

export const updateContracts = (values: StockOut): void =>
  void (values.contractNos = contractsOf(values))

export const isForOrders = ({ outboundType }: StockOut) => isCounted(outboundType?.value ?? '')

/** An attachment of the staging as a photo of the form. It stays one even if its picture can't be loaded now. */
async function storedPhoto(file: WarehouseFile): Promise<Photo> {
  const known = { name: file.ossId, answer: file }
  try {
    return { ...(await savedPhoto(await readFile(file.ossId), '')), ...known, state: 'sent' }
  } catch {
    return { ...known, path: file.ossId, state: 'sent' }
  }
}

const photos = warehousePhotos()

/** A photo that came from the warehouse isn't sent again: only its picture is loaded once more. */
const attachments: typeof photos = {
  ...photos,
  send: async (photo) =>
    photo.answer ? storedPhoto(photo.answer as WarehouseFile) : photos.send!(photo),
}

/** By which the form's draft is found. */
export const STOCK_OUT = 'stock out'

/** Meters on their way out of the warehouse. */
export async function stockOut(): Promise<Form<StockOut>> {
  const uses = await options('hv_wateruses')
  return {
    id: STOCK_OUT,
    values: {
      outboundType: undefined,
      handleKeeper: undefined,
      warehouseKeeper: undefined,
      useUnit: undefined,
      meterUsage: undefined,
      remark: '',
      contractNos: [],
      fileList: [],
      binding: unbound(),
      meters: [],
      typed: '',
      unanswered: [],
      refused: [],
    },
    async staged() {
      const found = await stagedIn(outBound)
      const question = '存在出库缓存数据，是否恢复？'
      const staging = found && (await wanted(found, outBound, question))
      if (!staging) return undefined
      const fileList = await Promise.all((staging.fileList ?? []).map(storedPhoto))
      const binding = { ...unbound(), wasBound: Boolean(staging.bindingType) }
      const contractNos = text(staging.contractNos).split(',').filter(Boolean)
      return { ...restored(staging, lists, uses), contractNos, fileList, binding }
    },
    fields: [
      { kind: 'line', label: '合同编号', text: ({ contractNos }) => contractNos.join('\n') },
      ...listFields(lists).map((field) => ({
        ...field,
        changed: ({ binding }: StockOut) => void (binding.kind = ''),
      })),
      { kind: 'line', label: '出库数量', text: ({ meters }) => String(meters.length) },
      { kind: 'choices', name: 'meterUsage', label: '水表用途', options: () => uses },
      { kind: 'longText', name: 'remark', label: '备注', maxLength: 200 },
      { kind: 'photos', name: 'fileList', label: '附件', album: attachments, max: 10 },
    ],
    actions: [
      {
        text: '保存',
        before: [
          (answers) => !isForOrders(answers) || maySave(answers.binding),
          (answers) =>
            !isForOrders(answers) || knowsNeeds(answers.binding, code(answers.outboundType)),
          (answers) => {
            const { binding, meters } = answers
            const problem = isForOrders(answers) ? bindingProblem(binding, meters) : ''
            if (problem) toast(problem)
            return !problem
          },
          ...listChecks(lists),
          ...meterChecks,
        ],
        async run(answers) {
          const { outboundType, handleKeeper, warehouseKeeper, useUnit, meters } = answers
          const staging = {
            meterInfoList: meters,
            contractNos: answers.contractNos.join(','),
            ...codes({ handleKeeper, outboundType, useUnit, warehouseKeeper }),
            quantity: String(meters.length),
            remark: answers.remark,
            meterUsage: usesOf(answers, uses),
            fileList: answers.fileList.map(({ answer }) => answer),
            ...(isForOrders(answers) && bindingMembers(answers.binding)),
          }
          return stageLot(answers, () => outBound.stage(staging))
        },
        after: () => navigation.open(CONFIRMATION, { type: '0' }),
      },
    ],
  }
}
