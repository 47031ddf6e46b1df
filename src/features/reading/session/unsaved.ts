import { draftOf, draftsBeginning } from '@/common/drafts'
import { taskKey } from '@/common/tasks'
import type { ReadingTable, TaskRow } from '../row'
import type { Entry } from './readingState'

const typed = [
  'thisTO',
  'usedWater',
  'memoInfo',
  'waterSupplement',
  'extrateFee',
  'checkManner',
] as const satisfies (keyof Entry)[]

const PREFIX = 'typed '

/** What a reader has typed for a task and not saved waits for him to come back. A new period is another task. */
export function unsaved(table: ReadingTable, row: Partial<TaskRow>) {
  const draft = draftOf<Entry>(PREFIX + taskKey(table, row))
  return {
    entry: () => draft.answers(),

    /** Keeps what differs from the entry that the customer came with. */
    keep(entry: Entry, cameWith: Entry): void {
      const changed = typed.filter((part) => entry[part] !== cameWith[part])
      draft.keep(Object.fromEntries(changed.map((part) => [part, entry[part]])))
    },

    forget: (): void => draft.forget(),
  }
}

/** The readings that this reader has typed and not saved, by the names of their tasks. */
export function typedReadings(table: ReadingTable): Map<string, string> {
  const entries = [...draftsBeginning<Entry>(`${PREFIX}${table}|`)]
  const readings = entries.filter(([, { thisTO }]) => thisTO)
  return new Map(readings.map(([id, { thisTO }]) => [id.slice(PREFIX.length), thisTO!]))
}
