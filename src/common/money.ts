import { number } from './stored'

// Sums are reckoned in whole fen: in yuan, 0.1 + 0.2 isn't 0.3.

export const fen = (yuan: unknown): number => Math.round(number(yuan) * 100)

/** 1650 -> "16.50" */
export const inYuan = (amount: number): string => (amount / 100).toFixed(2)
