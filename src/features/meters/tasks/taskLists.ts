import { getArrearsTasks, getChangeTasks, type ArrearsWork, type MeterTask } from '@/api/meterTasks'
import { SUPPLY_TASK } from '@/common/openedTasks'
import { text } from '@/common/stored'
import { answerOf, NO_DATA, type CardLine, type List, type SearchField } from '@/engines/lists'
import { taskPage } from './hub'

const PAGE = 20

export const taskLines = (task: MeterTask): CardLine[] => [
  { label: '户号：', value: text(task.clientId) },
  { label: '表身号：', value: text(task.oldMeterNo) },
  { label: '地址：', value: text(task.address), wide: true },
]

const card = (task: MeterTask) => ({ name: text(task.clientName), lines: taskLines(task) })

type Condition = 'sheetNo' | 'meterNo' | 'clientId' | 'address'
const conditions: SearchField<Exclude<Condition, 'sheetNo'>>[] = [
  { name: 'meterNo', label: '表身号：' },
  { name: 'clientId', label: '户号：', kind: 'number' },
  { name: 'address', label: '地址：' },
]

/** Meters whose time has come. */
export const changeTasks = (): List<MeterTask, Exclude<Condition, 'sheetNo'>> => ({
  size: PAGE,
  grows: PAGE,
  load: async ({ size, searched }) => answerOf(await getChangeTasks(size, searched), NO_DATA),
  search: { fields: conditions },
  card,
  opens: (task) => taskPage(1, task),
})

/** Accounts that are closed because their customers don't pay. */
export const arrearsClosures = (work: ArrearsWork): List<MeterTask, Condition> => ({
  size: PAGE,
  grows: PAGE,
  load: async ({ size, searched }) =>
    answerOf(await getArrearsTasks(work, size, searched), NO_DATA),
  search: { fields: [{ name: 'sheetNo', label: '表册号：' }, ...conditions] },
  card,
  opens: (task) => ({ page: '/pages/data/inforMation', hands: { [SUPPLY_TASK]: task } }),
})
