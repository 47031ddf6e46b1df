/** 12.7 becomes 12. A point that stands first stays, since the digits before it may still come. */
export const wholePart = (typed: string) => {
  const point = typed.indexOf('.')
  return point > 0 ? typed.slice(0, point) : typed
}

/** Keeps the digits and drops the zeros in front. */
export const digitsOnly = (typed: string) => typed.replace(/\D/g, '').replace(/^0+/, '')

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
