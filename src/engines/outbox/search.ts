/**
 * What became of a packet. `left`: its rows stay on the phone, and smaller packets wouldn't help. `unheard`: it isn't the
 * first time that nobody answers, and a single row may be the reason.
 */
export type Outcome = 'taken' | 'wrong' | 'left' | 'unheard'

/** After so many packets in a row that went wrong the server refuses everything, or is in trouble itself. */
const WRONG = 24
/** Once it has taken some, it is worth while to find out which ones it doesn't. */
const WRONG_BESIDE_TAKEN = 100
const MOST = 400

/** In even parts of so many rows at most. */
export function split<R>(rows: readonly R[], most: number): R[][] {
  const count = Math.ceil(rows.length / most)
  const start = (part: number) => Math.floor((part * rows.length) / count)
  return Array.from({ length: count }, (_, part) => rows.slice(start(part), start(part + 1)))
}

/**
 * Finds the rows that a server takes: gives packet after packet, and is told what became of each. One that went wrong
 * goes again in quarters. A large one frees many good rows where the bad ones lie together, a small one where they are
 * everywhere, and good rows stand beside good ones: so these take turns. One that was unheard goes again row by row, for
 * each further silence may take a minute: the first at once, to hear whether anybody answers, the others after all else.
 * False if it gives up.
 */
export function* search<R>(packets: readonly R[][]): Generator<R[], boolean, Outcome> {
  const line = [...packets]
  const places = new Map(packets.flat().map((row, place) => [row, place]))
  const taken = new Set<number>()
  const isBesideTaken = (packet: R[]) =>
    taken.has(places.get(packet[0])! - 1) || taken.has(places.get(packet.at(-1)!)! + 1)
  let wrong = 0
  for (let count = 0; line.length && count < MOST; count++) {
    if (wrong >= (taken.size ? WRONG_BESIDE_TAKEN : WRONG)) return false
    if (wrong) line.sort((a, b) => b.length - a.length)
    const turns = [0, line.length - 1, Math.max(0, line.findLastIndex(isBesideTaken))]
    const [packet] = line.splice(turns[wrong % turns.length], 1)
    const outcome = yield packet
    const inParts = (most: number) => (packet.length > 1 ? split(packet, most) : [])
    if (outcome === 'taken') {
      for (const row of packet) taken.add(places.get(row)!)
      wrong = 0
    }
    if (outcome === 'wrong') {
      line.push(...inParts(Math.ceil(packet.length / 4)))
      wrong++
    }
    if (outcome === 'unheard') {
      const rows = inParts(1)
      line.unshift(...rows.slice(0, 1))
      line.push(...rows.slice(1))
    }
  }
  return !line.length
}
