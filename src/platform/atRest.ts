import { loadings } from './dialogs/state'

const running = { work: 0, requests: 0 }
let lastStep = -Infinity

/** A work has come a step further, or the line has moved. */
export function stepped(): void {
  lastStep = performance.now()
}

function count<T>(kind: keyof typeof running, work: Promise<T>): Promise<T> {
  running[kind]++
  const end = () => {
    running[kind]--
    stepped()
  }
  work.then(end, end)
  return work
}

/** Counts work that a reload would break off. */
export const counted = <T>(work: Promise<T>): Promise<T> => count('work', work)

/** The same for a request: while its line is still, a reload costs no more than a server that never answers. */
export const countedRequest = <T>(answer: Promise<T>): Promise<T> => count('requests', answer)

/** Nothing is being stored, sent or loaded, and no next step has followed the last one. */
export function isAtRest(): boolean {
  const still = performance.now() - lastStep
  if (running.work) return false
  return running.requests ? still > 5000 : !loadings.length && still > 1000
}
