import { typedDraft } from '@/common/tasks'
import type { TaskRow } from '../row'
import type { Kit } from './kit'
import type { Entry } from './readingState'

/** What a reader types or chooses. */
export const typedParts = [
  'thisTO',
  'usedWater',
  'memoInfo',
  'waterSupplement',
  'extrateFee',
  'checkManner',
] as const satisfies (keyof Entry)[]

const only = (parts: (typeof typedParts)[number][], entry: Partial<Entry>): Partial<Entry> =>
  Object.fromEntries(parts.map((part) => [part, entry[part]]))

interface Draft extends Entry {
  /** The path of the page on which it was typed. */
  page: string
}

/** What a reader has typed for a task and not saved waits for him to come back. */
export function unsaved(
  { table, services }: Pick<Kit, 'table' | 'services'>,
  row: Partial<TaskRow>,
) {
  const draft = typedDraft<Draft>(table, row)
  const { path: page } = services.screen
  return {
    entry(): Partial<Entry> {
      const answers = draft.answers() ?? {}
      return only(
        typedParts.filter((part) => part in answers),
        answers,
      )
    },

    /** Keeps what differs from the entry that the customer came with. */
    keep(entry: Entry, cameWith: Entry): void {
      const changed = typedParts.filter((part) => entry[part] !== cameWith[part])
      draft.keep(changed.length ? { ...only(changed, entry), page } : {})
    },

    /** A reading that was taken back stands in the field again, to be put right. */
    keepSaved: (thisTO: string): void => draft.keep({ thisTO, page }),

    forget: (): void => draft.forget(),
  }
}
