import { storedText } from '@/platform/storage'
import type { DictionaryKind } from './dictionaryKinds'
import { spellName, type DictionaryEntry } from './entries'

/** Reads the downloaded list of entries that a storage key holds as JSON text. */
function dictionaryIn<Kind extends string>(key: string) {
  let read = ''
  let entries: readonly DictionaryEntry[] = []

  /** Every entry in the server's order; none before the first download. */
  function all(): readonly DictionaryEntry[] {
    const stored = storedText(key)
    if (stored !== read) {
      entries = listIn(stored)
      read = stored
    }
    return entries
  }

  const kind = (pan: Kind) => all().filter((entry) => entry.pan === pan)

  return {
    all,
    /** The entries of a kind such as "waterstatus". */
    kind,
    /** What a code of a kind is called; one that nobody knows stands for itself. */
    name: (pan: Kind, code: unknown) => spellName(code, kind(pan)),
    /** The entries under a caption such as "用水状态". */
    caption: (xm: string) => all().filter((entry) => entry.xm === xm),
  }
}

function listIn(stored: string): DictionaryEntry[] {
  try {
    const list: unknown = JSON.parse(stored)
    return Array.isArray(list) ? (list as DictionaryEntry[]) : []
  } catch {
    return []
  }
}

/** The business server's coded values. */
export const dictionary = dictionaryIn<DictionaryKind>('misDictionary')
/** Those of the workflow engine's forms, which name their kinds themselves. */
export const workflowDictionary = dictionaryIn<string>('dictionary')
