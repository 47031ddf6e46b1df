import { loadings } from './dialogs/state'

let running = 0
let lastEnd = -Infinity

/** Counts work that a reload would break off. */
export function counted<T>(work: Promise<T>): Promise<T> {
  running++
  const end = () => {
    running--
    lastEnd = performance.now()
  }
  work.then(end, end)
  return work
}

/** Nothing is being stored, sent or loaded, and no next step has followed the last one. */
export const isAtRest = (): boolean =>
  !running && !loadings.length && performance.now() - lastEnd > 1000
