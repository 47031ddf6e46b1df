import { coded, nameOf } from '@/common/coded'
import { text } from '@/common/stored'

export interface DictionaryEntry {
  /** The kind of dictionary. */
  pan: string
  /** The entry's code. */
  pam: string
  /** The entry's name. */
  pav: string
  xm?: string
}

/** Code and name of a dictionary's entry. */
export type Coded = Pick<DictionaryEntry, 'pam' | 'pav'>

/** The entry that a code, a name or "code:name" stands for. */
export function findEntry<E extends Coded>(value: unknown, entries: readonly E[]): E | undefined {
  const wanted = text(value)
  if (!wanted) return undefined
  // An integer column gives the code "05" back as 5.
  const number = /^\d+$/.test(wanted) ? Number(wanted) : undefined
  return (
    entries.find(({ pam }) => text(pam) === wanted) ??
    entries.find(({ pam }) => text(pam) && Number(pam) === number) ??
    entries.find(({ pav }) => pav === wanted) ??
    entries.find(({ pam, pav }) => coded(pam, pav) === wanted)
  )
}

/** A code or a name becomes "code:name"; what no entry knows stays as it is. */
export function spellOut(value: unknown, entries: readonly Coded[]): string {
  const entry = findEntry(value, entries)
  return entry ? coded(entry.pam, entry.pav) : text(value)
}

/** The name alone, whichever form the value has. */
export function spellName(value: unknown, entries: readonly Coded[]): string {
  return nameOf(spellOut(value, entries))
}

/** What there is to choose: shown by its text, stored by its value. */
export interface Option {
  text: string
  value: string
}

/** Options after an entry for no choice, which by itself would pass for a list that has come. */
export const afterNone = (none: string, options: readonly Option[]): Option[] =>
  options.length ? [{ text: none, value: '' }, ...options] : []

/** The entries as a picker's column takes them. `none` stands before them for no choice. */
export function optionsOf(entries: readonly Coded[], none?: string): Option[] {
  const options = entries.map(({ pam, pav }) => ({ text: text(pav), value: text(pam) }))
  return none === undefined ? options : afterNone(none, options)
}
