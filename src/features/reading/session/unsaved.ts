import { typedDraft } from '@/common/tasks'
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

/** What a reader has typed for a task and not saved waits for him to come back. */
export function unsaved(table: ReadingTable, row: Partial<TaskRow>) {
  const draft = typedDraft<Entry>(table, row)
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
