import { ref } from 'vue'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { storage } from '@/platform/storage'

const KEY = 'tasksLost'

/** Set for good once tasks have been on the phone. */
export const FIRST_DOWNLOAD = 'whetherIder'

/** The browser has thrown away the tasks of this phone, and the reader doesn't know yet. */
export const tasksLost = ref(storage.get(KEY) === true)

/** To be asked before the missing tables are made anew: afterwards it would look as if there never was a task. */
export async function lookForTasks(): Promise<void> {
  if (storage.get(FIRST_DOWNLOAD) === undefined) return
  const table = await selectSql(`select 1 from sqlite_schema where name = 'tb_task'`)
  if (table.length) return
  tasksLost.value = true
  storage.remember(KEY, true)
}

export function lossWasTold(): void {
  tasksLost.value = false
  storage.remove(KEY)
}
