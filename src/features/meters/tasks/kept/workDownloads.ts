import { basicKinds } from '@/common/dictionary/dictionaryKinds'
import { forgetPhotosWithoutTask } from '@/common/photos'
import { showTimeYMD1 } from '@/common/util'
import { renewKinds } from '@/features/dictionary'
import {
  downloadTasks,
  everyTask,
  openTasks,
  type AnyDownload,
  type Clearing,
  type FilledColumn,
  type TaskDownload,
} from '@/features/tasks'
import { everyonesReach } from './taskOutboxes'
import { changing, dismantling, type KeptTable, type Work } from './works'

/** The columns that every download of tasks fills. The older one fills no others. */
const everyTaskColumns = [
  'id',
  'clientId',
  'clientName',
  'address',
  'assignDate',
  'caliber',
  'linktel',
  'oldMeterNo',
  'oldTo',
  'phone',
  'reason',
  'remark',
  'taskDate',
  'type',
  'userNo',
  'isupload',
  'finished',
] as const

const columns: { [Table in KeptTable]: readonly FilledColumn<Table>[] } = {
  tb_task_hb: [...everyTaskColumns, 'copymeterno'],
  tb_task_cb: [
    ...everyTaskColumns,
    ...(['copymeterno', 'model', 'meterType', 'newmeterno', 'newto', 'picno'] as const),
  ],
}

const common = ({ table, name }: Work) =>
  ({
    table,
    columns: columns[table],
    stored: `离线${name}下载成功`,
    empty: `${name}数据下载为空`,
    shownAs: 'toast',
  }) as const

/** Results that the server has, of customers for whom it has new tasks. */
const sentBefore: Clearing = (records) => ({
  sql: 'finished is 1 and isupload is 1 and clientId in (select value from json_each(?))',
  values: [JSON.stringify(records.map(({ clientId }) => String(clientId)))],
})

/** All but what was sent today. */
const formerDays: Clearing = () => ({ sql: 'uptime is not ?', values: [showTimeYMD1()] })

/** Brings new tasks beside the results that wait. */
export async function refreshTasks(work: Work): Promise<void> {
  await downloadTasks({
    ...common(work),
    begun: 'finished is 1',
    request: () => work.request(500),
    clear: [openTasks, sentBefore],
  })
  if (work !== dismantling) return
  const kinds = [...basicKinds, 'changetablemodel', 'rtableway1', 'stopwateruser', 'wellstatus']
  await renewKinds(kinds).catch(() => {}) // The phone goes on with those it has.
}

const unsent = '还有未提交的换表数据'

/** Everything anew, once nothing waits to be sent. */
export const wholeDownload = (work: Work): AnyDownload => ({
  ...common(work),
  unsent,
  request: () => work.request(99999),
  clear: [formerDays],
})

/** The first tasks alone, in place of all that the phone has. */
export const olderDownload: TaskDownload<'tb_task_hb'> = {
  ...common(changing),
  table: 'tb_task_hb',
  columns: everyTaskColumns,
  stored: '换表数据下载成功',
  unsent,
  request: () => changing.request(20),
  reach: everyonesReach,
  clear: [everyTask],
  afterwards: () => [forgetPhotosWithoutTask('tb_task_hb'), forgetPhotosWithoutTask('tb_task_cb')],
}
