import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import {
  formateDate,
  initDays,
  initPicker,
  isNumber,
  isSameDay,
  isSpecial,
  pointInsideCircle,
  showTime,
  showTimeYMD,
  showTimeYMD1,
  showTimeYMDHMS,
} from '.'

describe('date texts', () => {
  beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 0, 5, 9, 5, 7) }))
  afterEach(() => void vi.useRealTimers())

  test.each([
    [showTime, '2024-01-05 09:05:07'],
    [showTimeYMD, '20240105'],
    [showTimeYMD1, '2024-01-05'],
    [showTimeYMDHMS, '20240105957'],
  ])('%o gives %s', (show, expected) => expect(show()).toBe(expected))

  test.each([
    ['Y-M-D h:min:s', '2024-01-05 09:05:07'],
    ['Y-M-D', '2024-01-05'],
    ['h:min:s', '09:05:07'],
    ['h', '09'],
    ['min', '05'],
    ['Y', undefined],
    ['toString', undefined],
  ])('the format %s gives %s', (format, expected) =>
    expect(formateDate(new Date(), format)).toBe(expected),
  )

  test.each([
    ['2024-01-05', true],
    ['2024-01-05 23:59:59', true],
    ['2024-01-04 23:59:59', false],
    [new Date(2024, 0, 6), false],
  ])('%s is today: %s', (value, expected) => expect(isSameDay(value)).toBe(expected))
})

describe('pickers', () => {
  it('knows the length of a month', () => {
    expect(initDays(2024, 2)).toHaveLength(29)
    expect(initDays(2023, 2).at(-1)).toBe('28')
  })

  const value = ['2024', '02', '05', '09', '30', '07']

  it('counts years upwards whichever end comes first', () => {
    const picker = initPicker('2025-03-01', '2023-01-01', 'dateTime', 15, value, true)
    expect(picker.years).toEqual(['2023', '2024', '2025'])
    expect(picker.days).toHaveLength(28)
    expect(picker.minutes).toEqual(['00', '15', '30', '45'])
    expect(picker.defaultVal).toEqual([1, 1, 4, 9, 2, 7])
  })

  test.each([
    ['date', ['years', 'months', 'days'], [0, 1, 4]],
    ['yearMonth', ['years', 'months'], [0, 1]],
    ['time', ['hours', 'minutes', 'seconds'], [9, -1, 7]],
  ])('%s has the columns %j', (mode, columns, positions) => {
    const { defaultVal, ...shown } =
      initPicker('2024-01-01', '2024-12-31', mode, undefined, value, true) ?? {}
    expect(Object.keys(shown)).toEqual(columns)
    expect(defaultVal).toEqual(positions)
  })

  it('has no columns for an unknown mode', () =>
    expect(initPicker('2024-01-01', '2024-12-31', 'week', 1, value)).toBeUndefined())
})

test.each([
  ['0', true],
  ['12', true],
  ['3.50', true],
  ['-1', true],
  ['-0.5', true],
  ['-2.0', true],
  ['-0', false],
  ['-0.0', false],
  ['-.5', false],
  ['1.', false],
  ['', false],
])('isNumber("%s") is %s', (value, expected) => expect(isNumber(value)).toBe(expected))

test('isSpecial finds each forbidden sign and nothing else', () => {
  const free = [...` @()~!#$%^&*-_+=[]{}|\\;:'",./<>?`].filter((sign) => !isSpecial(`A${sign}1`))
  expect(free).toEqual([])
  expect(isSpecial('A12水表`')).toBe(false)
})

test.each([
  [[0, 0], 5, true],
  [[0, 0], 4.99, false],
  [[3, 4], 0, false],
] as const)('%j lies inside a radius of %d: %s', (point, radius, expected) =>
  expect(pointInsideCircle(point, [3, 4], radius)).toBe(expected),
)
