import { codeOf } from '@/common/coded'
import { flag, text } from '@/common/stored'
import { edition } from '@/config/editions'
import { UNSENT } from '../unsent'
import { checkTags, thisReading, uploadTags, wholeReading, type CardLine } from './card'
import { contains } from './query'
import type { Condition, ListRow, SearchField, TaskList } from './taskList'

const columns = [
  'clientId',
  'clientName',
  'sheetNo',
  'copyNo',
  'meterNo',
  'address',
  'finished',
  'isupload',
] as const

const account = (row: ListRow, label: string): CardLine => ({ label, value: text(row.clientId) })
const meter = (row: ListRow): CardLine => ({ label: '表身号：', value: text(row.meterNo) })
const address = (row: ListRow, label: string): CardLine => ({
  label,
  value: text(row.address),
  wide: true,
})
const heading = (row: ListRow) => ({ number: text(row.copyNo), name: text(row.clientName) })

const fields = {
  clientId: { label: '户号', column: 'clientId', numeric: true },
  clientName: { label: '户名', column: 'clientName' },
  address: { label: '地址', column: 'address' },
  copyNo: { label: '顺序号', column: 'copyNo', numeric: true },
  meterNo: { label: '表身号', column: 'meterNo' },
  sealNo: { label: '铅封号', column: 'qfh' },
  copyMeterId: { label: '表位号', column: 'copyNo', exact: true },
  meterNumber: { label: '水表编号', column: 'meterNumber', exact: true },
} satisfies Record<string, SearchField>

export const ofBook = (sheetNo: string): Condition => ({ sql: 'sheetNo = ?', values: [sheetNo] })

const READ = 'finished is 1'
const UNREAD = 'finished is not 1'
/** A server that leaves the column out means a meter without a periodic check. */
const CHECK_WAITS = "coalesce(cycleFinish, '') in ('0', '1')"

/** The customers of a book. A customer stays to be done until his meter's periodic check is done, too. */
export const bookCustomers = (direction: () => 'asc' | 'desc'): TaskList => ({
  table: 'tb_task',
  columns: [...columns, 'cycleFinish', 'preTo', 'thisTO', 'byyl', 'waterState'],
  card: (row) => ({
    ...heading(row),
    tags: [...uploadTags(row), ...checkTags(row)],
    lines: [address(row, '地址'), account(row, '户号'), meter(row)],
    result: flag(row.finished) ? wholeReading(row) : undefined,
  }),
  tabs: [
    {
      title: '待办任务',
      tabtext: '未抄',
      rows: `${UNREAD} or ${CHECK_WAITS}`,
      searched: UNREAD,
      order: () => `copyNo ${direction()}`,
    },
    {
      title: '已办任务',
      tabtext: '已抄',
      rows: `${READ} and not ${CHECK_WAITS}`,
      searched: READ,
      order: () => (edition.newestDoneFirst ? 'thisCopyDate desc' : `copyNo ${direction()}`),
    },
    { tabtext: '全部', rows: 'true' },
  ],
  fields: [
    fields.clientId,
    fields.clientName,
    fields.address,
    fields.copyNo,
    fields.meterNo,
    ...(edition.listSearch.includes('sealNo') ? [fields.sealNo] : []),
  ],
  emptySearch: 'all rows',
  size: 40,
  more: 'scrolling',
  refreshed: 'all',
  counted: true,
})

/** What the lists of single editions have in common. */
const editionList = {
  table: 'tb_task',
  columns: [...columns, 'thisTO', 'meterNumber'],
  card: (row) => ({
    ...heading(row),
    tags: uploadTags(row),
    lines: [
      address(row, '地址'),
      account(row, '户号'),
      meter(row),
      ...(flag(row.finished) ? [thisReading(row)] : []),
      ...(edition.showsMeterNumber ? [{ label: '水表编号：', value: text(row.meterNumber) }] : []),
    ],
  }),
  fields: [
    fields.clientId,
    fields.clientName,
    fields.address,
    { ...fields.copyNo, exact: true },
    ...edition.listSearch.map((name) => fields[name]),
  ],
  emptySearch: 'refused',
  counted: true,
} satisfies Partial<TaskList>

/** In pages of 15, with a third list for what is searched in the whole book. */
export const pagedCustomers: TaskList = {
  ...editionList,
  tabs: [
    { title: '未抄表用户', tabtext: '未抄', rows: UNREAD },
    { title: '已抄表用户', tabtext: '已抄', rows: READ },
    { tabtext: '全部' },
  ],
  size: 15,
  more: 'pages',
  refreshed: 'first',
}

/** Read customers apart by whether the server has them. */
export const customersBySending: TaskList = {
  ...editionList,
  tabs: [
    { title: '未抄表用户', tabtext: '未抄', rows: UNREAD },
    { title: '已抄未上传', tabtext: '已抄未上传', rows: UNSENT, searched: READ },
    {
      title: '已抄已上传',
      tabtext: '已抄已上传',
      rows: `${READ} and isupload is 1`,
      contains: true,
    },
  ],
  searchStays: true,
  size: 40,
  more: 'button',
  refreshed: 'none',
}

/** What was searched for in all books. */
export const foundCustomers: TaskList = {
  table: 'tb_task',
  columns: [...columns, 'thisTO'],
  card: (row) => ({
    ...heading(row),
    lines: [
      address(row, '地\u2003址：'),
      account(row, '户\u2003号：'),
      meter(row),
      ...(flag(row.finished) ? [thisReading(row)] : []),
    ],
  }),
  tabs: [{ title: '用户列表', tabtext: '未抄', rows: 'true' }],
  fields: [],
  emptySearch: 'all rows',
  size: 40,
  more: 'button',
  refreshed: 'all',
  counted: false,
}

/** The scope of `foundCustomers`: `flagState` names the field, under which stands the text. */
export function foundBy(
  query: Partial<Record<'flagState' | 'clientName' | 'address' | 'waterState', string>>,
): Condition {
  const { flagState: field, clientName = '', address = '', waterState = '' } = query
  if (field === 'clientName') return contains(field, clientName)
  if (field === 'address') return contains(field, address)
  if (field === 'waterState') return contains(field, codeOf(waterState))
  return { sql: 'false' }
}
