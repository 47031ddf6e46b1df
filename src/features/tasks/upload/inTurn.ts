/** A queue for packets: an older result must never reach the server after a newer one. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve()

  /** Starts the work once that before it has ended. The work must not reject. */
  return <T>(work: () => Promise<T>): Promise<T> => {
    const turn = last.then(work)
    last = turn
    return turn
  }
}
