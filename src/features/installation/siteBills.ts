import { getSiteTasks, type BillRow } from '@/api/billLists'
import { answerOf, type List } from '@/engines/lists'
import {
  billCard,
  billFields,
  billQuery,
  openedBill,
  taskTypes,
  type BillLines,
} from '@/features/workflow'

const lines: BillLines = { 节点: '当前节点', 户号: '户号', 户名: '主体名称' }

type Name = 'hh' | 'address' | 'nodetype'

/** The bills that wait for the user, for those who work on site. */
const siteBills: Pick<List<BillRow, Name>, 'size' | 'grows' | 'search' | 'load' | 'card'> = {
  size: 20,
  grows: 20,
  search: { fields: [billFields.hh, billFields.address, taskTypes], findsMore: true },
  async load({ searched, page, size }) {
    return answerOf(await getSiteTasks(searched, { page, pagenum: size }))
  },
  card: (bill) => billCard(bill, lines),
}

/** Each opens as a bill to read, whose menu has the households. */
export const installationTasks: List<BillRow, Name> = {
  ...siteBills,
  opens: (bill) => ({
    page: '/pages/data/dataDetail',
    query: { key: 1, ...billQuery(bill) },
    hands: openedBill(bill),
  }),
}

/** Each opens to write down what was done that day. */
export const loggedBills: List<BillRow, Name> = {
  ...siteBills,
  opens(bill) {
    const { billno, processid, flowcode } = billQuery(bill)
    return {
      page: '/pages/data/dpackage/constructionLog_Substance',
      query: { key: 1, billno, processid, flowcode },
      hands: openedBill(bill),
    }
  },
}
