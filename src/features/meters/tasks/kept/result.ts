import { draftOf, draftsBeginning } from '@/common/drafts'
import { deleteOwnPhotos, listPhotos, photographed, type PhotoKind } from '@/common/photos'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { isOwn, justDone, taskKey } from '@/common/tasks'
import { showTimeYMD1 } from '@/common/util'
import { code, keepInRow, type Action, type Check, type Option } from '@/engines/forms'
import { recordedPhotos, type Photo, type PhotoSettings } from '@/engines/photos'
import { confirmAtLeft } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { isBelow } from '../../supply/reports'
import { openMeterTask } from '../hub'
import { nothingDone, type KeptTable, type KeptTask } from './works'

/** What the user is told of a result that waits on the phone. */
export const SAVED = '保存成功，记得去上传数据哦!'

/** What is told of a meter, whatever was done with it. */
export interface Result {
  way?: Option
  date: string
  oldTo: string
  remark: string
  /** The old meter at its last reading, and where it hangs. */
  dial: Photo[]
  post: Photo[]
}

/** The tapped task as it is now; nothing once it has left the phone, reached the server or was done by a colleague. */
export async function currentTask<T extends KeptTable>(table: T): Promise<KeptTask<T> | undefined> {
  const { id, clientId, oldMeterNo } = openMeterTask() ?? {}
  const own = isOwn('userNo')
  const [task] = await selectSql<KeptTask<T>>(
    `select * from "${table}" where id is ? and clientId is ? and isupload is not 1
      and (finished is not 1 or ${own.sql}) order by oldMeterNo is ? desc, ${own.sql} desc limit 1`,
    'smartphone',
    [id, clientId, ...own.values, oldMeterNo, ...own.values],
  )
  return task
}

/** A field for the photos of one place at the meter. They stay with the task until the server has them. */
export const photosOf = (table: KeptTable, task: KeptTask, kind: PhotoKind) =>
  ({
    kind: 'photos',
    album: recordedPhotos({ ...photographed(table, task), account: text(task.clientId), kind }),
    max: 9,
    whenFull: 'clear',
    // A saved result was checked for a photo of each of these places: the last one can't be deleted.
    keeps: kind !== 'HB' && flag(task.finished) ? 1 : 0,
  }) satisfies PhotoSettings & { kind: 'photos' }

export const photosOnPhone = (table: KeptTable, task: KeptTask) =>
  listPhotos({ ...photographed(table, task), imgtypes: ['changejpg'] })

/** Deletes the photos of a result that its user has given up, and the drafts of its corrections. */
export async function forgetResult(table: KeptTable, task: KeptTask): Promise<void> {
  const key = taskKey(table, task)
  for (const draft of draftsBeginning(key).keys())
    if (draft.startsWith(`${key} `)) draftOf(draft).drop()
  await deleteOwnPhotos(table, task)
}

/** The server cuts the list by places: each but the last ends with a comma, too. */
export const photoFile = (...places: Photo[][]) =>
  places
    .map((photos, at) => code(photos) + (photos.length && at < places.length - 1 ? ',' : ''))
    .join('')

/** A result that is put right keeps its day. */
export const dayOf = ({ finished }: KeptTask, day: unknown) =>
  (finished && text(day)) || showTimeYMD1()

/** The old meter's reading as the task came. A result writes over `oldTo`, and one of an older app has no `taskTo`. */
const lastReading = ({ taskTo, oldTo, finished }: KeptTask) =>
  text(taskTo) || (finished ? '' : text(oldTo))

/** The task as it was before anything was done to it. */
export const undone = <T extends KeptTable>(table: T, task: KeptTask) => ({
  ...nothingDone[table],
  oldTo: lastReading(task) || task.oldTo,
})

export const NEW = '换新表'
const isLeft = ({ way }: Pick<Result, 'way'>) => way?.text === '不处理'

/** A meter that was left alone needs a reason in place of all else. */
export const unlessLeft = <V extends Result>(checks: readonly Check<V>[]): Check<V>[] => [
  ...checks.map((check) => ({ ...check, when: (result: V) => !isLeft(result) })),
  { at: 'remark', text: '请备注不处理原因', when: isLeft },
]

type Removed = Pick<Result, 'way' | 'oldTo'> & { newTo?: string }

/** What is odd about the reading of a meter that is gone by then. */
function doubtAbout({ way, oldTo, newTo }: Removed, last: string): string {
  if (!oldTo) return '未填写拆表底度'
  // It was copied by a way that puts the old meter back, tapped by mistake.
  if (way?.text === NEW && newTo === oldTo && Number(newTo)) return `新表底度与拆表底度${newTo}相同`
  // A stopped meter really stands there. It is also what a form begins with, and easily left in it.
  if (oldTo === last) return `拆表底度与上期行至${last}相同`
  // So may one that was swapped before.
  return isBelow(oldTo, last) ? `拆表底度${oldTo}小于上期行至${last}` : ''
}

/** The question before a result goes: it names a doubtful reading, which nothing else holds up. */
export function questionAbout(removed: Removed, last: string, question: string): string {
  const doubt = isLeft(removed) ? '' : doubtAbout(removed, last)
  return doubt ? `${doubt}，${question}？` : question
}

export const wantsToSave =
  <V extends Removed>(task: KeptTask, asks = confirmAtLeft) =>
  (result: V) =>
    asks({ title: '提示', content: questionAbout(result, lastReading(task), '是否保存数据') })

/** The button that keeps a result in its task, unless an upload has taken the task meanwhile. */
export const saving = <T extends KeptTable, V>(
  table: T,
  task: KeptTask,
  before: Action<V>['before'],
  result: (answers: V) => Partial<KeptTask<T>>,
): Action<V> => ({
  text: '保存',
  before,
  async run(answers) {
    const { id, clientId, oldMeterNo, isupload } = task
    const done = { ...result(answers), taskTo: lastReading(task), ...justDone }
    await keepInRow(table, { id, clientId, oldMeterNo, isupload } as Partial<KeptTask<T>>, done)
    return SAVED
  },
  // Past the customer's page, to the list.
  after: () => navigation.back(2),
})
