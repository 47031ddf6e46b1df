import { uploadChgMeterInfo, uploadRemoMeterInfo } from '@/api/meterTasks'
import { sentRemoval } from '@/common/sqllite_utils/schema/fieldTables'
import { text, withNulls } from '@/common/stored'
import { resultsIn, taskKey, taskKeySql } from '@/common/tasks'
import { showTimeYMD1 } from '@/common/util'
import { outbox, whole } from '@/engines/outbox'
import { ownReadingsOnly } from '@/config/thisArea'
import { identity } from '@/http/mis'
import { undone } from './result'
import { ownWords, type KeptTable, type KeptTask } from './works'

const change = [
  ...([
    'chType',
    'chDate',
    'clientId',
    'oldMeterNo',
    'newMeterNo',
    'remark',
    'id',
    'oldTo',
  ] as const),
  ...(['newTo', 'photoFile', 'caliber'] as const),
] as const

/** What all of them share. Where a task is on the phone twice, one result ends both. */
const common = <T extends KeptTable>(table: T) =>
  ({
    ...resultsIn(table),
    name: 'clientId',
    singly: 1,
    givenUp: (task: KeptTask<T>) => undone(table, task),
    taken: () => ({ uptime: showTimeYMD1() }),
    also: ([task]: Pick<KeptTask, 'id' | 'clientId' | 'oldMeterNo'>[]) => [
      {
        // Only if the result itself counts as sent: it may have been corrected on its way. A colleague's own one waits.
        sql: `update "${table}" set finished = 1, isupload = 1 where ${taskKeySql(table)} = ?1
          and exists (select 1 from "${table}" sent where ${taskKeySql(table, 'sent')} = ?1
            and sent.isupload is 1 and ("${table}".finished is not 1 or sent.userNo is "${table}".userNo))`,
        values: [taskKey<KeptTable>(table, task)],
      },
    ],
  }) as const

export const changes = outbox({
  ...common('tb_task_hb'),
  title: '换表数据',
  columns: change,
  post: async ([row]) => whole(await uploadChgMeterInfo(withNulls(row))),
  refused: ({ remark }, reason) => ({ remark: `${ownWords(remark)},${reason}` }),
})

export const removals = outbox({
  ...common('tb_task_cb'),
  title: '拆表数据',
  columns: Object.keys(sentRemoval) as (keyof typeof sentRemoval)[],
  async post([row]) {
    const { userNo } = identity()
    return whole(await uploadRemoMeterInfo({ ...withNulls(row), userNo }))
  },
})

/** The older pages also send what colleagues have changed, unless each fitter's work is kept apart. */
export const everyonesReach = () => (ownReadingsOnly() ? 'own' : 'all')

/** Changes of meters as the older pages send them. */
export const everyonesChanges = outbox({
  ...common('tb_task_hb'),
  title: '换表数据',
  columns: [...change, 'factory', 'meterType', 'model', 'userNo'],
  reach: everyonesReach,
  singly: 3,
  async post([{ userNo, ...row }]) {
    const sender = identity()
    // Whoever sends it, the meter was changed by its own fitter.
    const fitter = { ltdNo: sender.ltdNo, userNo: text(userNo) || sender.userNo }
    return whole(await uploadChgMeterInfo(withNulls(row), fitter))
  },
  taken: undefined,
})
