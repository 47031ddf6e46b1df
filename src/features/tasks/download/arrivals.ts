import type { TaskTable } from '@/common/tasks'
import { showTime } from '@/common/util'
import { storage } from '@/platform/storage'

type Times = Partial<Record<TaskTable, string>>

const KEY = 'tasksArrived'
const times = () => storage.get<Times>(KEY) ?? {}

/** When the phone last got tasks of a table: "2027-01-01 08:05". */
export const lastArrival = (table: TaskTable) => times()[table]

export function noteArrival(table: TaskTable): void {
  storage.remember(KEY, { ...times(), [table]: showTime().slice(0, -3) })
}
