import { IconPhone } from '@tabler/icons-vue'
import { getFeeListArray, type ArrearsRow } from '@/api/arrears'
import { fen, inYuan } from '@/common/money'
import { number, text } from '@/common/stored'
import { answerOf, NOTHING_FOUND, type List } from '@/engines/lists'
import { confirm } from '@/platform/dialogs'
import { call } from '@/platform/phone'
import { told } from '../told'

/** What all of them owe together. */
export const totalOf = (rows: readonly ArrearsRow[]): string =>
  inYuan(rows.reduce((sum, { money }) => sum + fen(money), 0))

/** What is still open once a customer's balance is used up, written as short as the office does: "10.8". */
export const openSum = ({ money, balance }: ArrearsRow): string =>
  String(fen(number(money) - number(balance)) / 100)

const askForAll = () =>
  confirm({
    title: '提示',
    content: '不输入表册号，查询全部，会导致App查询卡顿和加载过慢，请确认',
  })

/** The customers of a meter book who owe money, or those of all books. */
export const bookArrears: List<ArrearsRow, 'sheetNo'> = {
  loads: 'searched',
  search: { fields: [{ name: 'sheetNo', label: '表册号', placeholder: '请输入表册号' }] },
  async load({ searched }) {
    const sheetNo = searched?.sheetNo ?? ''
    if (!sheetNo && !(await askForAll())) return {}
    const answer = answerOf(await getFeeListArray({ feeStatus: '0', sheetNo }), NOTHING_FOUND)
    return sheetNo ? answer : { ...answer, says: answer.says || '查询成功' }
  },
  card: (customer) => ({
    name: text(customer.clientName),
    sum: {
      label: '实际欠费',
      value: openSum(customer),
      red: Number(openSum(customer)) > 0,
    },
    lines: told(
      customer,
      ['户号', 'clientId'],
      ['电话', 'linkPhone'],
      ['欠费余额', 'money'],
      ['余额', 'balance'],
    ),
    links: text(customer.linkPhone)
      ? [{ text: '拨打电话', icon: IconPhone, run: () => call(text(customer.linkPhone)) }]
      : [],
  }),
}
