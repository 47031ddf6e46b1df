import { draftOf } from '@/common/drafts'
import { text } from '@/common/stored'
import type { ReadingTable, TaskRow } from './row'
import type { Entry } from './state'

const typed = [
  'thisTO',
  'usedWater',
  'memoInfo',
  'waterSupplement',
  'extrateFee',
  'checkManner',
] as const satisfies (keyof Entry)[]

/** What a reader has typed for a task and not saved waits for him to come back. A new period is another task. */
export function unsaved(table: ReadingTable, { copyId }: TaskRow) {
  const draft = text(copyId) ? draftOf<Entry>(`${table} ${copyId}`) : undefined
  return {
    entry: () => draft?.answers(),

    /** Keeps what differs from the entry that the customer came with. */
    keep(entry: Entry, cameWith: Entry): void {
      const changed = typed.filter((part) => entry[part] !== cameWith[part])
      draft?.keep(Object.fromEntries(changed.map((part) => [part, entry[part]])))
    },

    forget: (): void => draft?.forget(),
  }
}
