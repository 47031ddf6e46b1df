import { IconRoute } from '@tabler/icons-vue'
import { patrolDataDown } from '@/api/inspection'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { flag, text } from '@/common/stored'
import { fromTable, type CardTag, type List } from '@/engines/lists'
import { everyTask, type TaskDownload } from '@/features/tasks'
import { storedText } from '@/platform/storage'
import type { Track } from '@/store/positionTrack'
import { useUser } from '@/store/user'

export type Inspection = Pick<
  TableRow<'tb_task_xj'>,
  | ('checkid' | 'checktype' | 'checkcontent' | 'checkremark' | 'checkuser')
  | ('finished' | 'isupload' | 'isSuspend')
>

/** In SQL: it was begun on this phone and isn't over, and its track goes to the server. */
const RUNS = 'finished is 1 and isupload is not 1 and isSuspend is 1'

/** A running inspection stays on the phone: the server hears of it only at its end, and would bring it back as new. */
export const inspectionDownload: TaskDownload<'tb_task_xj'> = {
  table: 'tb_task_xj',
  columns: ['checkContent', 'checkId', 'checkType', 'isupload', 'finished'],
  request: patrolDataDown,
  clear: [everyTask],
  begun: RUNS,
  stored: '巡检数据下载成功',
  empty: '巡检数据为空',
  shownAs: 'toast',
}

export type State = 'new' | 'begun' | 'done'

export function inspectionState({ finished, isupload }: Partial<Inspection>): State {
  if (!flag(finished)) return 'new'
  return flag(isupload) ? 'done' : 'begun'
}

const tags: Record<State, CardTag[]> = {
  new: [],
  begun: [{ text: '巡检中', kind: 'accent' }],
  done: [{ text: '已巡检', kind: 'ok' }],
}

export const inspections = (): List<Partial<Inspection>> => ({
  ...fromTable({ table: 'tb_task_xj', tabs: [{ rows: { sql: 'true' } }] }),
  filledBy: { download: '下载巡检', page: '/pages/data/dcopy/downInspection' },
  card: (task) => ({
    icon: IconRoute,
    name: text(task.checktype),
    tags: tags[inspectionState(task)],
    lines: [
      { label: '巡检id:', value: text(task.checkid) },
      { label: '巡检内容:', value: text(task.checkcontent), wide: true },
    ],
  }),
  opens: ({ checkid }) => ({ page: '/pages/data/dcopy/sugInspecTion', query: { checkid } }),
})

/** The user's inspection that runs, if any. */
export async function runningInspection(): Promise<Inspection | undefined> {
  const [task] = await selectSql<Inspection>(
    `select * from tb_task_xj where ${RUNS} and checkuser is ? limit 1`,
    'smartphone',
    [storedText('userno')],
  )
  return task
}

export const startInspectionTrack = (checkid: string) =>
  useUser().setSuginspaceGps({ sugInspecTionGps: 1, checkid })

/** The track of the inspection, as long as the phone sends it. */
export function trackOf(checkid: string): Track | undefined {
  const { timer } = useUser()
  return timer && timer.checkid === checkid ? timer : undefined
}

export function endTrack(checkid: string): void {
  if (trackOf(checkid)) useUser().setSuginspaceGps({ sugInspecTionGps: 2, checkid: '' })
}

/** Goes on with the track of the user's running inspection after the app was closed or a colleague had the phone. */
export async function resumeTrack(): Promise<void> {
  const task = await runningInspection()
  if (task && !trackOf(text(task.checkid))) startInspectionTrack(text(task.checkid))
}
