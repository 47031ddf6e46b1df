import { expect, test } from 'vitest'
import { countedDown } from './countdown'
import { isBelow } from './reports'

test.each([
  ['1时0分0秒', 1, '0时59分59秒'],
  ['2分0秒', 1, '1分59秒'],
  ['0时0分1秒', 1, '0时0分0秒'],
  ['0时0分1秒', 2, '已超时'],
  ['10秒', 1, '9秒'],
  ['0秒', 1, '已超时'],
  ['已超时', 5, '已超时'],
  ['2时0分3秒', 3700, '0时58分23秒'],
  ['01时05分10秒', 0, '01时05分10秒'],
  ['01时05分10秒', 10, '01时05分0秒'],
  ['01时05分10秒', 11, '01时4分59秒'],
  ['01时05分10秒', 311, '0时59分59秒'],
  ['05分03秒', 3, '05分0秒'],
])('%s reads %i seconds later %s', (text, passed, later) => {
  expect(countedDown(text, passed)).toBe(later)
})

test.each([
  ['119.9', 120, true],
  ['120', '120.5', false],
  ['', 120, false],
  ['表停', 120, false],
])('a reading of %s after %s is too low: %s', (now, before, low) => {
  expect(isBelow(now, before)).toBe(low)
})
