/*
 * Defines two searches for customers, one for the app and one for the web edition, which share
 * their page size and way of loading. `refuses` judges the typed keys, `load` asks the server with
 * them, and each row found becomes a card that opens the customer's page. The app's search also
 * takes in outside filters, the edition's extra field and the valve status.
 */
import { findClients, type ClientInfo, type ClientKey } from '@/api/customers'
import { text } from '@/common/stored'
import {
  answerOf,
  NOTHING_FOUND,
  refusesNoText,
  type CardContent,
  type List,
  type Search,
  type SearchField,
} from '@/engines/lists'
import { customersEdition } from '../edition'
import { told } from '../told'

const { ownKey, details, webDetails, scansMeters, tellsSurveyed } = customersEdition

/**
 * Takes 7 or 8 bare digits, or an area code with a dash: 3 digits before 8, or 4 before 7 or 8. An
 * area code without its dash fails.
 */
const landline = /^(\d{3}-)?\d{8}$|^(\d{4}-)?\d{7,8}$/
const mobile = /^1[3-9]\d{9}$/

/** What all searches for customers have in common: the server gives the first 20, then the first 40. */
const found = {
  size: 20,
  grows: 20,
  loads: 'searched',
} as const

/**
 * `waterUse` offers these fields as well, so a change here shows in both searches.
 */
export const customerKeys: readonly SearchField<ClientKey>[] = [
  { name: 'clientId', label: '户号', kind: 'number' },
  { name: 'clientName', label: '户名' },
  { name: 'address', label: '地址' },
  { name: 'meterNo', label: '表身号', scans: scansMeters },
  { name: 'sheetNo', label: '表册号' },
  { name: 'phoneNumber', label: '手机号' },
]

/** The search of the app. `valveStatus` goes on to the page of the customer who is opened. */
export const customerSearch = (
  clientId: string,
  valveStatus: boolean,
  filtered: () => Partial<Record<ClientKey, string>>,
): List<ClientInfo, ClientKey> => ({
  ...found,
  search: {
    oneAtATime: true,
    focused: true,
    start: { clientId },
    fields: [...customerKeys, ...(ownKey ? [ownKey] : [])].map((field) => ({
      ...field,
      placeholder: '请输入信息',
      maxLength: 15,
    })),
    // `false` lets the search go. The first key that is filled decides, in the order name,
    // address, phone: a name of one character is refused even if another key is there.
    refuses({ clientName, address, phoneNumber, ...others }) {
      if (clientName) return clientName.length < 2 && '请输入2个字以上的户名!'
      if (address) return address.length < 2 && '请输入2个字以上的地址!'
      if (phoneNumber)
        return !landline.test(phoneNumber) && !mobile.test(phoneNumber) && '请输入正确的手机号!'
      return !Object.keys(others).length && '请输入查询条件!'
    },
  },
  async load({ searched, page, size }) {
    // The filters are spread last, so they win over a typed key of the same name.
    const keys = { ...searched, ...filtered() }
    return answerOf(await findClients(keys, { page, pageNum: size }), NOTHING_FOUND)
  },
  card: (customer): CardContent => ({
    name: text(customer.clientName),
    lines: [
      ...told(
        customer,
        ['地址', 'address'],
        ['户号', 'clientId'],
        ['表身号', 'meterNo'],
        ['抄表顺序号', 'copyNo'],
      ),
      ...(tellsSurveyed && text(customer.issurvey) === '1'
        ? [{ label: '是否普查：', value: '已普查' }]
        : []),
    ],
  }),
  opens: ({ clientId }) => ({ page: details, query: { clientId, valveStatus } }),
})

const plainSearch: Search<ClientKey> = {
  oneAtATime: true,
  fields: [
    { name: 'clientId', label: '户号' },
    { name: 'meterNumber', label: '水表编号' },
    { name: 'clientName', label: '户名' },
    { name: 'address', label: '地址' },
    { name: 'meterNo', label: '表身号' },
    { name: 'phoneNumber', label: '手机号' },
  ],
  refuses: refusesNoText,
}

/** The search of the web edition. */
export const webCustomerSearch: List<ClientInfo, ClientKey> = {
  ...found,
  search: plainSearch,
  load: async ({ searched = {}, page, size }) =>
    answerOf(await findClients(searched, { page, pageNum: size }), NOTHING_FOUND),
  card: (customer) => ({
    name: text(customer.clientName),
    lines: told(
      customer,
      ['地址', 'address'],
      ['户号', 'clientId'],
      ['水表编号', 'meterNumber'],
      ['电话', 'hostPhone'],
      ['抄表顺序号', 'copyNo'],
    ),
  }),
  // Other than in the app, no valve status goes along.
  opens: ({ clientId }) => ({ page: webDetails, query: { clientId } }),
}
