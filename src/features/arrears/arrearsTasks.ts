import { IconReceipt } from '@tabler/icons-vue'
import { getReminderFeeDetail, type OwedPeriod } from '@/api/arrears'
import { all, is } from '@/common/sqllite_utils/condition'
import { number, text } from '@/common/stored'
import { filledByDownload } from '@/common/offeredDownloads'
import {
  answerOf,
  fromGroups,
  fromTable,
  type CardTag,
  type Group,
  type List,
  type ListRow,
} from '@/engines/lists'
import { refusalOf } from '@/engines/outbox'

export type ArrearsTask = ListRow<'tb_task_ck'>

const filledBy = filledByDownload('催费数据下载')

/** Meter books with customers in arrears. `named`: with the books' names. */
export const arrearsBooks = ({ named }: { named: boolean }): List<Group> => ({
  ...fromGroups({
    table: 'tb_task_ck',
    by: 'sheetno',
    name: 'sheetname',
    sums: {},
  }),
  filledBy,
  card(book) {
    const number = { label: '表册号:', value: text(book.key) }
    const total = { label: '总户数:', value: text(book.count) }
    return {
      progress: { done: book.count - book.open, of: book.count },
      nameLabel: named ? '表册名:' : number.label,
      name: named ? text(book.name) : number.value,
      lines: named ? [number, total] : [total],
      result: [{ label: '未抄表总户数:', value: text(book.open) }],
    }
  },
  opens: ({ key }) => ({ page: '/pages/business/bcopy/levyFeesList', query: { sheetNo: key } }),
})

const waits: CardTag = { text: '未上传', kind: 'warn' }
const owed = ({ arrearsmoney }: ArrearsTask): CardTag[] =>
  number(arrearsmoney) > 0 ? [{ text: `欠费 ${text(arrearsmoney)}`, kind: 'bad' }] : []

/** The customers in arrears of a book; a search looks through all books. */
export const arrearsTasks = (sheetNo = ''): List<ArrearsTask, 'clientid' | 'address'> => ({
  ...fromTable({
    table: 'tb_task_ck',
    tabs: ['isupload is not 1', 'isupload is 1'].map((state) => ({
      rows: all(state, is('sheetno', sheetNo)),
      searched: { sql: state },
    })),
    finds: { clientid: (account) => is('clientid', account) },
  }),
  filledBy,
  tabs: ['未催费', '已催费'],
  size: 50,
  search: {
    findsMore: true,
    keepsRows: true,
    endsWithTab: true,
    fields: [
      { name: 'clientid', label: '户号', placeholder: '请输入户号', kind: 'number' },
      { name: 'address', label: '地址', placeholder: '请输入地址' },
    ],
  },
  card: (task, tab) => ({
    icon: IconReceipt,
    name: text(task.clientname),
    tags: [...owed(task), ...(tab === 0 && text(task.remidermode) ? [waits] : [])],
    lines: [
      { label: '户号：', value: text(task.clientid) },
      { label: '表位号：', value: text(task.meterid) },
      { label: '地址：', value: text(task.address), wide: true },
      ...(tab === 0 && refusalOf(task)
        ? [{ label: '失败原因：', value: refusalOf(task), wide: true, red: true }]
        : []),
    ],
  }),
  opens: ({ clientid, reminderid, meterid }) => ({
    page: '/pages/business/bcopy/levyFees',
    query: { clientid, reminderid: text(reminderid), meterid },
  }),
})

/** What a customer owes, period by period. */
export const owedPeriods = (reminderid = ''): List<OwedPeriod> => ({
  async load() {
    if (!reminderid) return { rows: [], says: '查询不到数据' }
    return answerOf<OwedPeriod>(await getReminderFeeDetail(reminderid))
  },
  card: (period) => ({
    name: text(period.fyrq).split(' ')[0],
    sum: { label: '欠费', value: text(period.je), red: true },
    lines: [
      { label: '实收水量', value: text(period.sssl) },
      { label: '滞纳金', value: text(period.znj) },
      { label: '本期行至', value: text(period.bqxz) },
    ],
  }),
})
