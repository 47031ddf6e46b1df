import type { Coded } from '@/common/dictionary'
import { chooseOne } from '@/platform/dialogs'

/** Lets the reader pick an entry of the dictionary with one tap. */
export async function chooseEntry(
  entries: readonly Coded[],
  title?: string,
): Promise<Coded | undefined> {
  const names = entries.map(({ pav }) => pav)
  const chosen = await chooseOne(names, title)
  return chosen === undefined ? undefined : entries[chosen]
}
