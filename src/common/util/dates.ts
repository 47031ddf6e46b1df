const two = (part: number) => String(part).padStart(2, '0')

const year = (time: Date) => String(time.getFullYear()).padStart(4, '0')
const day = (time: Date) => `${year(time)}-${two(time.getMonth() + 1)}-${two(time.getDate())}`
const clock = (time: Date) =>
  [time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':')

/** "2024-01-05 09:05:07" */
export const showTime = (now = new Date()): string => `${day(now)} ${clock(now)}`

/** "20240105" */
export const showTimeYMD = (now = new Date()): string => day(now).replaceAll('-', '')

/** "2024-01-05" */
export const showTimeYMD1 = (now = new Date()): string => day(now)

/** "20240105957": hour, minute and second as they are, so two times of a day can look the same. */
export const showTimeYMDHMS = (now = new Date()): string =>
  `${showTimeYMD(now)}${now.getHours()}${now.getMinutes()}${now.getSeconds()}`

export type DateValue = Date | string | number

/** A date without a time of day means the phone's midnight, not that of Greenwich. */
export function toDate(value: DateValue): Date {
  // Some servers write their milliseconds as text.
  if (typeof value === 'string' && /^\d{12,}$/.test(value)) return new Date(Number(value))
  const local = typeof value === 'string' && /^\d{4}-\d{1,2}-\d{1,2}( |$)/.test(value)
  return new Date(local ? value.replaceAll('-', '/') : value)
}

const formats = {
  'Y-M-D h:min:s': showTime,
  'Y-M-D': day,
  'h:min:s': clock,
  h: (time: Date) => two(time.getHours()),
  min: (time: Date) => two(time.getMinutes()),
}
export type DateFormat = keyof typeof formats

export function formateDate(value: DateValue, format: DateFormat): string
export function formateDate(value: DateValue, format: string): string | undefined
export function formateDate(value: DateValue, format: string): string | undefined {
  return Object.hasOwn(formats, format) ? formats[format as DateFormat](toDate(value)) : undefined
}

/** Other programs use it; nothing here does. */
export const isSameDay = (value: DateValue): boolean => day(toDate(value)) === day(new Date())
