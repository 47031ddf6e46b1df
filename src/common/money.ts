import { number } from './stored'

// Sums are reckoned in whole fen: in yuan, 0.1 + 0.2 isn't 0.3.

/** Halves go up: 0.285 yuan are 29 fen, though 0.285 * 100 is a hair less than 28.5. */
export const fen = (yuan: unknown): number =>
  Math.round(Number((number(yuan) * 100).toPrecision(15)))

/** 1650 -> "16.50" */
export const inYuan = (amount: number): string => (amount / 100).toFixed(2)
