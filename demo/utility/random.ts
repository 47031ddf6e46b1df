export interface Random {
  /** From 0 up to, not including, 1. */
  (): number
  between(low: number, high: number): number
  pick<T>(from: readonly T[]): T
}

/** The same seed gives the same numbers, so that everyone sees the same customers. */
export function randomFrom(seed: number): Random {
  let state = seed >>> 0
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const between = (low: number, high: number) => low + Math.floor(next() * (high - low + 1))
  return Object.assign(next, {
    between,
    pick: <T>(from: readonly T[]) => from[between(0, from.length - 1)],
  })
}
