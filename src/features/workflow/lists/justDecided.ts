import { text } from '@/common/stored'

const decided = new Set<string>()

/** Takes a bill off the lists that still show it, before they have been asked for anew. */
export const leaveLists = (billno: string): void => void decided.add(billno)

/** For lists of bills that wait. What they load is true again. */
export const hasLeft = (billno: unknown): boolean => decided.has(text(billno))
export const listsAreNew = (): void => decided.clear()
