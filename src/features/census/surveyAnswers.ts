import { dictionary, findEntry, optionsOf, type Option } from '@/common/dictionary'
import { text } from '@/common/stored'

/** What there is to choose under a caption; "全部" is only for searches. */
export const entries = (caption: string): Option[] => {
  const options = optionsOf(dictionary.caption(caption)).filter(({ text }) => text !== '全部')
  // Several kinds of the dictionary may share a caption.
  return [...new Map(options.map((option) => [option.value, option])).values()]
}

/** What a code means; one that the phone doesn't know stands for itself. */
export const meaning = (caption: string, code: unknown): string =>
  text(findEntry(code, dictionary.caption(caption))?.pav) || text(code)

/** The entry of a code, if there is one. */
export function entry(caption: string, code: string): Option | undefined {
  const found = findEntry(code, dictionary.caption(caption))
  return found && optionsOf([found])[0]
}

/** What a row holds keeps its code, known to the phone or not. Where it holds nothing, the usual answer stands. */
export function answer(caption: string, stored: unknown, usual = ''): Option | undefined {
  const value = text(stored)
  return value ? { text: meaning(caption, value), value } : entry(caption, usual)
}

export const answers = (caption: string, stored: unknown, usual: string): Option[] =>
  (text(stored) || usual).split(',').flatMap((code) => answer(caption, stored && code, code) ?? [])
