/** A value as the database keeps it; the servers take numbers and texts alike. */
export type StoredValue = string | number | null | undefined

/** Values as rows keep them: what a server left out is the text "undefined", what it sent as null is "null". */
export function isSet(value: unknown): boolean {
  return value !== undefined && value !== null && !['', 'undefined', 'null'].includes(String(value))
}

/** The value as text, '' when there is none. */
export function text(value: unknown): string {
  return isSet(value) ? String(value) : ''
}

/** A row as servers take it: what it lacks is null. */
export function withNulls<Row extends object>(row: Row): Row {
  const members = Object.entries(row).map(([name, value]) => [
    name,
    isSet(value) || value === '' ? value : null,
  ])
  return Object.fromEntries(members) as Row
}

/** The number that SQLite would read: the leading digits, 0 when there are none. */
export function number(value: unknown): number {
  if (typeof value === 'number' && Number.isFinite(value)) return value
  const digits = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/i.exec(text(value))
  return digits ? Number(digits[0]) : 0
}

/** A list that servers send as JSON text, or as it is. */
export const listFrom = <Row>(value: unknown): Row[] =>
  Array.isArray(value) ? value : (JSON.parse(text(value) || '[]') as Row[])

/** Servers say yes with 1, "1" or true, which a row keeps as "true". */
export function flag(value: unknown): boolean {
  return ['1', 'true'].includes(text(value))
}
