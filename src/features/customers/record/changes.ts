import { updClientInfo, updCopyDataTc, type ClientInfo } from '@/api/customers'
import { SUBMITTED } from '@/common/agreed'
import { dictionary, optionsOf } from '@/common/dictionary'
import { updateSql } from '@/common/sqllite_utils/sqlutil'
import { number, text } from '@/common/stored'
import { showTime } from '@/common/util'
import { thisArea } from '@/config/thisArea'
import { code, type Form, type Option } from '@/engines/forms'
import { accepted } from '@/http/mis'
import { toast } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { nameBy } from './customerFields'

/** The record on the screen, which the user may change. */
export interface ShownCustomer {
  customer: ClientInfo
  /** Once the server has taken a change. */
  changed(now: Partial<ClientInfo>): void
}

const idOf = (what: string, { customer }: Pick<ShownCustomer, 'customer'>) =>
  `${what} of ${text(customer.clientId)}`

async function change(
  { customer, changed }: ShownCustomer,
  fieldName: string,
  member: keyof ClientInfo,
  newValue: string,
): Promise<string> {
  const { clientId, [member]: oldValue } = customer
  const old = text(oldValue)
  await accepted(updClientInfo({ clientId, fieldName, oldValue: old, newValue }))
  changed({ [member]: newValue })
  return SUBMITTED
}

/** The customer may stand in a book on this phone as well. */
const changeTask = (column: 'mobileNo' | 'sbwz', value: string, { clientId }: ClientInfo) =>
  updateSql(`update tb_task set ${column} = ? where clientId = ?`, 'smartphone', [
    value,
    text(clientId),
  ])

export const remarkForm = (shown: ShownCustomer): Form<{ remark: string }> => ({
  id: idOf('remark', shown),
  values: { remark: text(shown.customer.memoInfo) },
  fields: [{ kind: 'longText', name: 'remark', label: '抄表备注' }],
  actions: [
    {
      text: '确定',
      async run({ remark }) {
        await change(shown, '备注', 'memoInfo', remark)
        return '备注修改提交成功'
      },
    },
  ],
})

export const placeForm = (shown: ShownCustomer): Form<{ place: string }> => ({
  id: idOf('place', shown),
  values: { place: '' },
  fields: [
    { kind: 'line', label: '原水表位置', text: () => text(shown.customer.meterAddress) },
    { kind: 'text', name: 'place', label: '水表位置', placeholder: '输入位置信息' },
  ],
  actions: [
    {
      text: '确定',
      before: [{ at: 'place', text: '位置不能为空，请填写位置信息' }],
      async run({ place }) {
        const told = await change(shown, '水表位置', 'meterAddress', place)
        await changeTask('sbwz', place, shown.customer)
        return told
      },
    },
  ],
})

const hasNumber = ({ copyUser }: ClientInfo) => Number(copyUser) === Number(storedText('userno'))

/** At some utilities only the customer's own reader may change his phone number. */
export const ownNumber = (customer: ClientInfo) => !thisArea.phoneVerify || hasNumber(customer)

/** A sign-in may tell the reader's name or only that of his account. */
export const ownName = (customer: ClientInfo) =>
  hasNumber(customer) || nameBy('copyUser')(customer) === storedText('username')

export const phoneForm = (
  shown: ShownCustomer,
  isReader: (customer: ClientInfo) => boolean,
): Form<{ phone: string }> => ({
  id: idOf('phone', shown),
  values: { phone: '' },
  fields: [
    { kind: 'line', label: '原手机号', text: () => text(shown.customer.hostPhone) },
    { kind: 'phone', name: 'phone', label: '新号码', placeholder: '输入联系电话' },
  ],
  actions: [
    {
      text: '确定',
      before: [
        () => {
          const allowed = isReader(shown.customer)
          if (!allowed) toast('抄表员不相符 ，禁止修改')
          return allowed
        },
        {
          at: 'phone',
          text: '请填写正确手机号格式',
          wrong: ({ phone }) => !/^1[3-9]\d{9}$/.test(phone),
        },
      ],
      async run({ phone }) {
        const told = await change(shown, '手机号码', 'hostPhone', phone)
        await changeTask('mobileNo', phone, shown.customer)
        return told
      },
    },
  ],
})

const no = { text: '否', value: '0' }
const yes = { text: '是', value: '1' }

/** A reading outside the usual round. */
export const specialReadingForm = ({
  customer,
}: ShownCustomer): Form<{ basePrice: Option | undefined; reading: string; remark: string }> => ({
  id: idOf('special reading', { customer }),
  values: { basePrice: no, reading: '', remark: '' },
  fields: [
    { kind: 'choice', name: 'basePrice', label: '强制基价', options: () => [no, yes] },
    { kind: 'line', label: '上期行至', text: () => text(customer.thisTo) },
    { kind: 'number', name: 'reading', label: '本期行至', placeholder: '输入本期行至' },
    { kind: 'text', name: 'remark', label: '备注', placeholder: '备注' },
  ],
  actions: [
    {
      text: '确定',
      before: [
        { at: 'reading', text: '请输入本期行至' },
        {
          at: 'reading',
          text: '本期行至不能小于上期行至',
          wrong: ({ reading }) => number(reading) < number(customer.thisTo),
        },
      ],
      async run({ basePrice, reading, remark }) {
        const read = { clientId: customer.clientId, thisCopyDate: showTime(), thisTo: reading }
        const basepriceidtype = code(basePrice) === yes.value ? 1 : 0
        await accepted(updCopyDataTc({ ...read, remark, basepriceidtype }))
        return SUBMITTED
      },
    },
  ],
})

const identityCard =
  /^([1-6][1-9]|50)\d{4}(18|19|20)\d{2}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d{3}[\dXx]$/

/** What the number of a certificate looks like, where that is known. */
const certificates: Record<string, RegExp | undefined> = {
  身份证: identityCard,
  营业执照: /^.{15}$/,
}

export const certificateForm = (
  shown: ShownCustomer,
): Form<{ number: string; type: Option | undefined }> => ({
  id: idOf('certificate', shown),
  values: { number: '', type: undefined },
  fields: [
    {
      kind: 'text',
      name: 'number',
      label: '证件号码',
      placeholder: '输入证件号码',
      maxLength: 30,
    },
    {
      kind: 'choice',
      name: 'type',
      label: '证件类型',
      options: () => optionsOf(dictionary.kind('credtype')),
    },
  ],
  actions: [
    {
      text: '确定',
      before: [
        { at: 'number', text: '请输入证件号码' },
        { at: 'type', text: '请选择证件类型' },
        {
          at: 'number',
          text: '证件号码有误请重新输入',
          wrong: ({ number, type }) => certificates[type?.text ?? '']?.test(number) === false,
        },
      ],
      run: ({ number, type }) => change(shown, code(type), 'certificateno', number),
    },
  ],
})
