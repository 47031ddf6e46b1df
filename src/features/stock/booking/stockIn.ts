import { getContractIdAndNoByNo, inBound, type Contract } from '@/api/warehouse'
import { complain } from '@/common/problemText'
import { text } from '@/common/stored'
import { codes, type Form, type Option } from '@/engines/forms'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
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

export interface StockIn extends Booking {
  contractId?: Option
  inboundType?: Option
  handleKeeper?: Option
  warehouse?: Option
  warehouseKeeper?: Option
  purchaseUnit: string
  /** The signed-in user is one of those who book in, and so nobody else can be named. */
  keepsHimself: boolean
}

const lists = {
  inboundType: ['入库类型', 'hv_inttype'],
  handleKeeper: ['入库经手人', 'hv_inHandleKeeper'],
  warehouse: ['库存点位', 'hv_storetype'],
  warehouseKeeper: ['仓库保管员', 'storekeeper'],
} as const

/** Ids of the form's drafts. Once the staged meters were corrected, the first draft is out of date. */
export const STOCK_IN = { first: 'stock in', corrected: 'stock in corrected' }

/** Meters on their way into the warehouse. `corrected`: the user has just put right what he staged. */
export async function stockIn({ corrected = false } = {}): Promise<Form<StockIn>> {
  const uses = await options('hv_wateruses')
  let contracts: Contract[] = []

  async function userAsKeeper(): Promise<Partial<StockIn>> {
    const userId = storedText('userId')
    // Without the list he can still be chosen later.
    const keepers = await options('hv_inHandleKeeper').catch(complain)
    const listed = keepers?.find(({ value }) => value === userId)
    if (!listed) return {}
    const handleKeeper = { ...listed, text: storedText('userName') || listed.text }
    return { handleKeeper, keepsHimself: true }
  }

  return {
    id: corrected ? STOCK_IN.corrected : STOCK_IN.first,
    values: {
      contractId: undefined,
      inboundType: undefined,
      handleKeeper: undefined,
      warehouse: undefined,
      warehouseKeeper: undefined,
      purchaseUnit: '',
      meterUsage: undefined,
      remark: '',
      keepsHimself: false,
      meters: [],
      typed: '',
      unanswered: [],
      refused: [],
    },
    async staged() {
      const found = await stagedIn(inBound)
      if (!found) return userAsKeeper()
      const question = '存在入库缓存数据，是否恢复？'
      const staging = corrected ? found : await wanted(found, inBound, question)
      return (
        staging && {
          ...restored(staging, lists, uses),
          contractId: { text: text(staging.contractNo), value: text(staging.contractId) },
          purchaseUnit: text(staging.purchaseUnit),
        }
      )
    },
    fields: [
      {
        kind: 'choice',
        name: 'contractId',
        label: '合同编号',
        searches: '请输入内容',
        async options(_, typed) {
          contracts = await getContractIdAndNoByNo(typed)
          return contracts.map(({ id, contractNo }) => ({ text: contractNo, value: text(id) }))
        },
        changed(answers) {
          const contract = contracts.find(({ id }) => text(id) === answers.contractId?.value)
          answers.purchaseUnit = text(contract?.purchaseUnitText)
        },
      },
      ...listFields(lists).map((field) => ({
        ...field,
        locked: ({ keepsHimself }: StockIn) => keepsHimself && field.name === 'handleKeeper',
      })),
      { kind: 'line', label: '采购单位', text: ({ purchaseUnit }) => purchaseUnit },
      { kind: 'line', label: '入库数量', text: ({ meters }) => String(meters.length) },
      { kind: 'choices', name: 'meterUsage', label: '水表用途', options: () => uses },
      { kind: 'longText', name: 'remark', label: '备注', maxLength: 200 },
    ],
    actions: [
      {
        text: '保存',
        before: [
          { at: 'contractId', text: '请选择合同编号' },
          ...listChecks(lists),
          ...meterChecks,
        ],
        async run(answers) {
          const { contractId, purchaseUnit, remark, meters } = answers
          const chosen = codes({
            contractId,
            inboundType: answers.inboundType,
            handleKeeper: answers.handleKeeper,
            warehouse: answers.warehouse,
            warehouseKeeper: answers.warehouseKeeper,
          })
          const staging = {
            meterInfoList: meters,
            ...chosen,
            contractNo: contractId!.text,
            quantity: String(meters.length),
            meterUsage: usesOf(answers, uses),
            purchaseUnit,
            remark,
          }
          return stageLot(answers, () => inBound.stage(staging))
        },
        after: () => navigation.open(CONFIRMATION, { type: '1' }),
      },
    ],
  }
}
