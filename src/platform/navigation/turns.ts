import { addressOf, type Place } from './address'

// Moves one after the other, and what becomes of those that wait when the user goes elsewhere.

let lastMove: Promise<unknown> = Promise.resolve()
const opening = new Map<string, Promise<unknown>>()

let loading = new AbortController()

/** The user goes elsewhere. On a bad network the page that he opened before could hold him up for minutes. */
export function giveUpLoading(): void {
  loading.abort()
  loading = new AbortController()
}

/** One move at a time, in the order in which they were asked for. */
export function inTurn<T>(move: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const { signal } = loading
  const done = lastMove.then(() => move(signal))
  lastMove = done.catch(() => undefined)
  return done
}

/** A second tap on a button whose page is still loading gets what the first one got. */
export function openOnce<T>(place: Place, start: (opened: () => void) => Promise<T>): Promise<T> {
  const address = addressOf(place)
  const earlier = opening.get(address) as Promise<T> | undefined
  if (earlier) return earlier
  const result = start(() => opening.delete(address))
  opening.set(address, result)
  return result
}
