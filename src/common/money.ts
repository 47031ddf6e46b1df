import { number } from './stored'

// Sums are reckoned in whole fen: in yuan, 0.1 + 0.2 isn't 0.3.

/** Halves go up: 0.285 yuan are 29 fen, though 0.285 * 100 is a hair less than 28.5. */
const wholeFen = (yuan: number): number => Math.round(Number((yuan * 100).toFixed(6)))

export const fen = (yuan: unknown): number => wholeFen(number(yuan))

/** 1650 -> "16.50" */
export const inYuan = (amount: number): string => (amount / 100).toFixed(2)

/** 70.695 -> "70.70". What couldn't be reckoned reads "NaN". */
export const roundedYuan = (yuan: number): string => inYuan(wholeFen(yuan))
