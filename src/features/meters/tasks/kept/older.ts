import { dictionary, optionsOf, spellName, workflowDictionary } from '@/common/dictionary'
import { all, is } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isTask, TASK_GONE, taskKey, UNSENT } from '@/common/tasks'
import { showTimeYMD1 } from '@/common/util'
import { code, type Form } from '@/engines/forms'
import { fromTable, refusesSeveral, type List, type ListRow } from '@/engines/lists'
import type { Photo } from '@/engines/photos'
import type { ReadOnlyField, RecordFile } from '@/engines/records'
import { confirm, toast } from '@/platform/dialogs'
import { optionNamed } from '../../supply/reports'
import { changeFields, needed, remarkField, type ChangedMeter } from '../changeFields'
import { taskLines } from '../taskLists'
import { everyonesChanges, everyonesReach } from './taskOutboxes'
import { currentTask, forgetResult, photosOf, photosOnPhone, saving, wantsToSave } from './result'
import { asOwnWords, remarkSoFar, shownRemark, type KeptTask } from './works'

// The older pages for changing meters: one group of photos, and the same fields whatever was done.

type Task = KeptTask<'tb_task_hb'>
interface OlderChange extends ChangedMeter {
  photos: Photo[]
}

const ways = () => optionsOf(dictionary.caption('换表方式'))

export async function olderChange(): Promise<Form<OlderChange> | undefined> {
  const task = await currentTask('tb_task_hb')
  if (!task) return undefined
  return {
    id: `${taskKey('tb_task_hb', task)} older`,
    customer: task,
    values: {
      way: optionNamed(ways(), '换新表'),
      date: showTimeYMD1(),
      newMeterNo: '',
      oldTo: text(task.oldTo),
      newTo: '0',
      remark: remarkSoFar(task),
      photos: [],
    },
    fields: [
      ...changeFields(task, ways),
      {
        ...photosOf('tb_task_hb', task, 'HB'),
        name: 'photos',
        label: '施工图片：',
        whenFull: 'clear and pick',
        sends: 'with the form',
        opensCard: true,
      },
      remarkField,
    ],
    actions: [
      saving(
        'tb_task_hb',
        task,
        [needed.way, needed.date, needed.newMeterNo, needed.newTo, wantsToSave(task, confirm)],
        ({ way, date, newMeterNo, oldTo, newTo, remark, photos }) => ({
          chType: code(way),
          chDate: date,
          newMeterNo,
          oldTo,
          newTo,
          remark: asOwnWords(remark),
          photoFile: code(photos),
        }),
      ),
    ],
  }
}

/** Meters that were changed and aren't with the server yet. */
export const changedMeters = (): List<ListRow<'tb_task_hb'>, 'clientId' | 'address'> => ({
  ...fromTable({
    table: 'tb_task_hb',
    tabs: [{ rows: { sql: UNSENT } }],
    reach: everyonesReach,
    finds: { clientId: (number) => is('clientId', number) },
  }),
  size: 30,
  search: {
    fields: [
      { name: 'clientId', label: '户号：', kind: 'number' },
      { name: 'address', label: '地址：' },
    ],
    refuses: refusesSeveral,
  },
  card: (task) => ({ name: text(task.clientName), lines: taskLines(task) }),
  opens: (task) => ({ page: '/pages/data/dnetcopy/pastInfoDetail', hands: { user: task } }),
})

const spelled =
  (member: keyof Task & string, caption: string) =>
  (task: Task): string =>
    spellName(task[member], workflowDictionary.caption(caption))

export const changedLines: ReadOnlyField<Task>[] = [
  { label: '旧表身号：', shows: 'oldMeterNo' },
  { label: '换表方式：', shows: spelled('chType', '换表方式') },
  { label: '换表日期：', shows: 'chDate' },
  { label: '新表身号：', shows: 'newMeterNo', strong: true },
  { label: '水表厂家：', shows: spelled('factory', '水表厂家') },
  { label: '水表类型：', shows: spelled('meterType', '水表类型') },
  { label: '水表型号：', shows: spelled('model', '水表型号') },
  { label: '水表口径：', shows: 'caliber', names: 'caliber' },
  { label: '拆表底度：', shows: 'oldTo' },
  { label: '新表底度：', shows: 'newTo' },
  { label: '备注信息：', shows: ({ remark }) => shownRemark(remark) },
]

export async function photosOfChange(task: Task): Promise<RecordFile[]> {
  const photos = await photosOnPhone('tb_task_hb', task)
  return photos.map(({ ipath, iname }) => ({ address: text(ipath), name: text(iname) }))
}

const GIVES_UP = '取消后，已填写的换表结果和照片将被删除。确定取消换表吗？'
const UNCLEAR = '这条换表数据已发出，但没有收到服务器的答复。仍要取消换表吗？'

/** Makes a changed meter a task again. True once it is one. */
export async function undoChange(task: Task): Promise<boolean> {
  if (!(await confirm({ title: '提示', content: GIVES_UP }))) return false
  const { userNo } = task
  const { sql, values } = all(isTask('tb_task_hb', task), { sql: 'userNo is ?', values: [userNo] })
  const [row] = await selectSql<{ rowid: number; name: unknown }>(
    `select rowid, clientId name from tb_task_hb where ${sql}`,
    'smartphone',
    values,
  )
  let outcome = row ? await everyonesChanges.giveUp(row) : 'sent'
  if (outcome === 'unclear' && (await confirm({ title: '提示', content: UNCLEAR })))
    outcome = await everyonesChanges.giveUp(row, { sure: true })
  if (outcome === 'running') toast('正在上传，请稍后再取消')
  if (outcome === 'sent') toast(TASK_GONE)
  if (outcome === 'colleague') toast(`该表由工号${userNo}更换，只能由其本人取消`)
  if (outcome !== 'done') return false
  await forgetResult('tb_task_hb', task)
  return true
}
