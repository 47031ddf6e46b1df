import { toDate, type DateValue } from './dates'

const two = (part: number) => String(part).padStart(2, '0')

/** Zero-filled texts from the first number to the last. */
function range(first: number, last: number, step = 1): string[] {
  const texts = []
  for (let next = first; next <= last; next += step) texts.push(two(next))
  return texts
}

/** The days of a month, which counts from 1: "01" to "28" … "31". */
export const initDays = (year: number, month: number): string[] =>
  range(1, new Date(year, month, 0).getDate())

const modes = {
  date: ['years', 'months', 'days'],
  yearMonth: ['years', 'months'],
  dateTime: ['years', 'months', 'days', 'hours', 'minutes', 'seconds'],
  time: ['hours', 'minutes', 'seconds'],
} as const

const order = modes.dateTime
type Column = (typeof order)[number]
export type PickerMode = keyof typeof modes
export type Picker = Partial<Record<Column, string[]>> & { defaultVal?: number[] }

/**
 * The columns of a date or time picker. `value` is the present choice: year, month, day, hour,
 * minute and second; `withValue` adds where its parts stand in their columns. Other programs use it; nothing here does.
 */
export function initPicker(
  start: DateValue,
  end: DateValue,
  mode: PickerMode | undefined,
  minuteStep: number | undefined,
  value: readonly string[],
  withValue?: boolean,
): Picker
export function initPicker(
  start: DateValue,
  end: DateValue,
  mode: string | undefined,
  minuteStep: number | undefined,
  value: readonly string[],
  withValue?: boolean,
): Picker | undefined
export function initPicker(
  start: DateValue,
  end: DateValue,
  mode: string = 'date',
  minuteStep: number | undefined,
  value: readonly string[],
  withValue = false,
): Picker | undefined {
  if (!Object.hasOwn(modes, mode)) return undefined
  const [from, to] = [toDate(start).getFullYear(), toDate(end).getFullYear()].sort((a, b) => a - b)
  // Without its position the month of the value counts from 0.
  const month = Number(value[1]) + (withValue ? 0 : 1)
  const all: Record<Column, string[]> = {
    years: range(from, to),
    months: range(1, 12),
    days: initDays(from, month),
    hours: range(0, 23),
    minutes: minuteStep ? range(0, 59, minuteStep) : ['00'],
    seconds: range(0, 59),
  }
  const shown = modes[mode as PickerMode]
  const picker: Picker = Object.fromEntries(shown.map((column) => [column, all[column]]))
  if (withValue)
    picker.defaultVal = shown.map((column) => all[column].indexOf(value[order.indexOf(column)]))
  return picker
}
