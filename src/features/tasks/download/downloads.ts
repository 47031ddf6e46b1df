import { getCopyData, type TaskType } from '@/api/copy'
import { getReminderFeeData } from '@/api/arrears'
import { downloadSurvey } from '@/api/census'
import { DOWNLOADED } from '@/common/agreed'
import {
  arrearsTaskColumns,
  censusTaskColumns,
  copyTaskColumns,
  rereadTaskColumns,
  reviewTaskColumns,
} from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, listFrom } from '@/common/stored'
import { taskKey, taskKeySql } from '@/common/tasks'
import { ownReadingsOnly } from '@/config/thisArea'
import { storedText } from '@/platform/storage'
import { doubtsOf } from '@/engines/outbox'
import { noteReadingPeriod, ofOtherPeriod } from '../readingPeriod'
import { everyTask, formerPeriod, openTasks, photosOfOpenTasks, sameReadings } from './clearing'
import { listed, type ChangesBefore, type TaskDownload, type TaskRecord } from './taskDownload'

const copyData = (taskType: TaskType, sheetNo = '', arrived?: (share: number) => void) =>
  getCopyData({ sheetNo, clientId: '', copyUser: storedText('userno'), taskType }, arrived)

/** Makes the tasks the user's own, whatever reader the server names. */
const ownedByUser = (data: unknown) =>
  listed(data).map((task) => ({ ...task, copyUser: storedText('userno') }))

/** Where readers share phones, the server says whose a task is. */
const ownedByReader = (data: unknown) => (ownReadingsOnly() ? listed(data) : ownedByUser(data))

/**
 * Readings of another period, beside which no new task is stored: photos, screens and the office's sums go by the
 * customer alone, and would mix up his readings of two periods.
 */
function readInAnotherPeriod([first]: readonly TaskRecord[]) {
  const scantime = String(first.scantime)
  noteReadingPeriod(scantime)
  return ofOtherPeriod(scantime)
}

const reading = {
  table: 'tb_task',
  notBeside: readInAnotherPeriod,
  columns: copyTaskColumns,
  resets: ['tb_task', 'tb_task_fh', 'tb_task_fc'],
  read: ownedByReader,
  unsent: '有已抄表未上传的抄表数据不能下载',
} as const

/** The readings of one meter book. */
export const bookDownload = (sheetNo: string): TaskDownload<'tb_task'> => ({
  ...reading,
  request: (arrived) => copyData('1', `@${sheetNo}@`, arrived),
  before: [formerPeriod({ evenWithoutTasks: false }), photosOfOpenTasks],
  clear: [sameReadings],
  stored: `${sheetNo}数据下载完成`,
  empty: `${sheetNo}数据下载完成`,
  shownAs: 'toast',
})

/** The readings of all books in one request. */
export const readingDownload: TaskDownload<'tb_task'> = {
  ...reading,
  request: () => copyData('1'),
  before: [formerPeriod({ evenWithoutTasks: true })],
  clear: [sameReadings, openTasks],
  stored: '抄表数据下载成功',
  empty: '抄表数据下载为空',
  shownAs: 'alert',
}

export const reviewDownload: TaskDownload<'tb_task_fh'> = {
  table: 'tb_task_fh',
  columns: reviewTaskColumns,
  resets: ['tb_task_fh'],
  request: () => copyData('4'),
  clear: [everyTask],
  unsent: '有复核未上传的数据,不能下载新数据',
  stored: '复核数据下载成功',
  empty: '复核数据为空',
  shownAs: 'alert',
}

export const rereadDownload: TaskDownload<'tb_task_fc'> = {
  table: 'tb_task_fc',
  columns: rereadTaskColumns,
  resets: ['tb_task_fc'],
  request: () => copyData('5'),
  clear: [everyTask],
  unsent: '有复抄未上传的数据,不能下载新数据',
  stored: '复抄数据下载成功',
  empty: '复抄数据为空',
  shownAs: 'toast',
}

/** A visit that may have arrived did, if the office counts its task as done. */
const arrivedVisits: ChangesBefore = async (records) => {
  const done = records.filter(({ isupload }) => flag(isupload))
  const open = await selectSql<{ rowid: number; name: string }>(
    `select rowid, clientid name from tb_task_ck where isupload is not 1
      and ${taskKeySql('tb_task_ck')} in (select value from json_each(?))`,
    'smartphone',
    [JSON.stringify(done.map((task) => taskKey('tb_task_ck', task)))],
  )
  const doubts = doubtsOf('tb_task_ck')
  const arrived = open.filter(doubts.current())
  doubts.settle(arrived)
  return [
    {
      sql: 'delete from tb_task_ck where rowid in (select value from json_each(?))',
      values: [JSON.stringify(arrived.map(({ rowid }) => rowid))],
    },
  ]
}

/** A collector's visit is sent at once. Only one that didn't get through waits here. */
export const arrearsDownload: TaskDownload<'tb_task_ck'> = {
  table: 'tb_task_ck',
  columns: arrearsTaskColumns,
  resets: ['tb_task_ck'],
  request: getReminderFeeData,
  read: listFrom<TaskRecord>,
  before: [arrivedVisits],
  clear: [everyTask],
  begun: `coalesce(remidermode, '') <> ''`, // only a visit fills it
  stored: '催费数据下载成功',
  empty: '催费数据为空',
  shownAs: 'alert',
  refusal: '催费',
}

export const censusDownload: TaskDownload<'tb_task_pc'> = {
  table: 'tb_task_pc',
  columns: censusTaskColumns,
  request: downloadSurvey,
  read: ownedByUser,
  clear: [everyTask],
  unsent: '有已普查未上传的数据不能下载，请先上传',
  begun: 'hangMethod is not null', // saving the form fills it, the server never does
  withdrawn: (names) => `${names}的普查任务已撤回或更换，未提交的内容已删除`,
  stored: DOWNLOADED,
  empty: '普查数据下载为空',
  shownAs: 'toast',
}
