import { meterIn, meterOut } from '@/api/meterStock'
import { dictionary, optionsOf, type DictionaryKind } from '@/common/dictionary'
import { text } from '@/common/stored'
import { codes, type Aid, type Field, type Form, type Option } from '@/engines/forms'
import { accepted } from '@/http/mis'
import { scan } from '@/platform/scanner'

interface Batch {
  meterType?: Option
  store?: Option
  meterNos: string
  remark: string
}

interface BatchIn extends Batch {
  inType?: Option
  factory?: Option
  model?: Option
  caliber?: Option
}

interface BatchOut extends Batch {
  outType?: Option
  workNo: string
}

const choice = <Name extends string>(
  name: Name,
  label: string,
  kind: DictionaryKind,
  none?: string,
) =>
  ({
    kind: 'choice',
    name,
    label,
    options: () => optionsOf(dictionary.kind(kind), none),
  }) as const

const chosen = <Name extends string>(...names: Name[]) =>
  names.map((at) => ({ at, text: '数据不全，请选择数据' }))

/** Each code is added to those before. */
const oneMore: Aid<Batch> = {
  icon: 'scan',
  async bring({ meterNos }) {
    const code = await scan({ last: meterNos.split(',').at(-1) })
    return code && [meterNos, code].filter(Boolean).join(',')
  },
}

const store = choice('store', '仓库：', 'storeid', '无')
const remark = { kind: 'longText', name: 'remark', label: '备注：', placeholder: '备注' } as const
const meterNos = {
  kind: 'longText',
  name: 'meterNos',
  label: '表身号：',
  placeholder: '表身号(用逗号隔开)',
  aid: oneMore,
} satisfies Field<Batch>

/** As the server parts the numbers: a Chinese keyboard writes another comma, and some write a number a line. */
const parted = <V extends Batch>(answers: V): V => ({
  ...answers,
  meterNos: answers.meterNos
    .split(/[,，、\s]+/)
    .filter(Boolean)
    .join(),
})

/** Meters that the business server books in at once, without the warehouse. */
export const batchIn = (): Form<BatchIn> => ({
  id: 'batch in',
  isNew: true,
  values: {
    inType: undefined,
    factory: undefined,
    model: undefined,
    meterType: undefined,
    caliber: undefined,
    store: undefined,
    remark: '',
    meterNos: '',
  },
  fields: [
    choice('inType', '入库类型：', 'inttype'),
    choice('factory', '厂家：', 'factory'),
    choice('model', '型号：', 'model'),
    choice('meterType', '水表类型：', 'metertype'),
    choice('caliber', '口径：', 'caliber'),
    store,
    remark,
    meterNos,
  ],
  actions: [
    {
      text: '提交数据',
      before: chosen('inType', 'factory', 'model', 'meterType', 'caliber'),
      async run(answers) {
        await accepted(meterIn(codes(parted(answers))))
        return '修改成功'
      },
    },
  ],
})

export const batchOut = (): Form<BatchOut> => ({
  id: 'batch out',
  isNew: true,
  values: {
    workNo: '',
    meterType: undefined,
    outType: undefined,
    store: undefined,
    remark: '',
    meterNos: '',
  },
  fields: [
    { kind: 'text', name: 'workNo', label: '工程编号：', placeholder: '工程编号' },
    choice('meterType', '水表类型：', 'metertype'),
    choice('outType', '出库类型：', 'outtype'),
    store,
    remark,
    meterNos,
  ],
  actions: [
    {
      text: '提交数据',
      before: [...chosen('outType', 'meterType'), { at: 'meterNos', text: '请填写录入表身号' }],
      run: async (answers) => text((await accepted(meterOut(codes(parted(answers))))).msg),
    },
  ],
})
