import { uploadChgMeterInfo, uploadRemoMeterInfo } from '@/api/meterTasks'
import { columnsOf } from '@/common/sqllite_utils/schema'
import { withNulls } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { outbox, whole } from '@/engines/outbox'
import { identity } from '@/http/mis'
import { storedText } from '@/platform/storage'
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

const own = () => ({
  sql: 'finished is 1 and isupload is not 1 and userNo is ?',
  values: [storedText('userno')],
})

/** What is the same for all of them. A task that is on the phone twice is done once. */
const common = <T extends KeptTable>(table: T) =>
  ({
    table,
    name: 'clientId',
    waits: own,
    alone: 1,
    taken: () => ({ uptime: showTimeYMD1() }),
    also: ([{ id, clientId }]: Pick<KeptTask, 'id' | 'clientId'>[]) => [
      {
        // Not when it was corrected at this very moment: then no row counts as sent.
        sql: `update "${table}" set finished = 1, isupload = 1 where id is ?1 and clientId is ?2
          and exists (select 1 from "${table}" where id is ?1 and clientId is ?2 and isupload is 1)`,
        values: [id, clientId],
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

/** A removal goes back as the whole task. */
const removal = columnsOf('tb_task_cb').filter((column) => column !== 'refusal') as Exclude<
  keyof KeptTask<'tb_task_cb'>,
  'refusal'
>[]

export const removals = outbox({
  ...common('tb_task_cb'),
  title: '拆表数据',
  columns: removal,
  post: async ([row]) => whole(await uploadRemoMeterInfo(withNulls(row))),
  refused: (_, refusal) => ({ refusal }),
})

/** The results of all who share the phone, each in the name of the one whose task it was. */
export const everyonesChanges = outbox({
  ...common('tb_task_hb'),
  title: '换表数据',
  columns: [...change, 'factory', 'meterType', 'model', 'userNo'],
  waits: undefined,
  alone: 3,
  async post([{ userNo, ...row }]) {
    const { ltdNo } = identity()
    return whole(await uploadChgMeterInfo(withNulls(row), { ltdNo, userNo }))
  },
  taken: undefined,
})
