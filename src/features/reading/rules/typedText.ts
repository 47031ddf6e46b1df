import { number } from '@/common/stored'
import { wholePart } from '@/common/util/texts'
import type { TaskRow } from '../row'
import { zeroedOrChanged } from './rowTests'

export { wholePart }

/** Drops the zeros in front, too. A lone 0 is a reading only where the meter can stand there. */
export const withoutZeros = (typed: string, row: TaskRow) => {
  const whole = wholePart(typed).replace(/^0+(?=\d)/, '')
  const standsAtZero = number(row.preTo) === 0 || zeroedOrChanged(row)
  return whole === '0' && !standsAtZero ? '' : whole
}

/** The typed text as a number, or nothing as long as it is none. */
export function typedNumber(typed: string): number | undefined {
  const value = typed.trim() === '' ? NaN : Number(typed)
  return Number.isFinite(value) ? value : undefined
}

/** The memo without the signs that the server can't take. */
export const withoutMemoSigns = (memo: string) => memo.replace(/[."'<>%;()&+]/g, '')

export const withoutSlashes = (memo: string) => memo.replace(/[\\/]/g, '')
