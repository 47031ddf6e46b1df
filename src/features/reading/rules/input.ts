import { number } from '@/common/stored'
import type { TaskRow } from '../row'
import { zeroedOrChanged } from './meter'

/**
 * Takes no decimals. The point stays, else the digits that follow it would make 12.7 a 127; so does one that
 * stands first, since the digits before it may still come.
 */
export const wholePart = (typed: string) => {
  const point = typed.indexOf('.')
  return point > 0 ? typed.slice(0, point + 1) : typed
}

/** Keeps the digits and drops the zeros in front. A lone 0 is a reading only where the meter can stand there. */
export const digitsOnly = (typed: string, row: TaskRow) => {
  const digits = typed.replace(/\D/g, '').replace(/^0+(?=\d)/, '')
  const standsAtZero = number(row.preTo) === 0 || zeroedOrChanged(row)
  return digits === '0' && !standsAtZero ? '' : digits
}

/** Drops the point and the signs that a number keyboard offers beside the digits: 12.5 becomes 125. */
export const withoutSigns = (typed: string) => typed.replace(/[."'<>%;()&*+]/g, '')

/** The typed text as a number, or nothing as long as it is none. */
export function typedNumber(typed: string): number | undefined {
  const value = typed.trim() === '' ? NaN : Number(typed)
  return Number.isFinite(value) ? value : undefined
}

/** The memo without the signs that the server can't take. */
export const withoutMemoSigns = (memo: string) => memo.replace(/[."'<>%;()&+]/g, '')

export const withoutSlashes = (memo: string) => memo.replace(/[\\/]/g, '')
