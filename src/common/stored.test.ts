import { expect, test } from 'vitest'
import { coded, codeOf, nameOf } from './coded'
import { flag, isSet, number, text } from './stored'

test.each([undefined, null, '', 'undefined', 'null'])('%o is no value', (value) => {
  expect([isSet(value), text(value), number(value), flag(value)]).toEqual([false, '', 0, false])
  expect([codeOf(value), nameOf(value), coded(value, value)]).toEqual(['', '', ''])
})

test.each([
  [0, '0', 0],
  ['007', '007', 7],
  [' 12.5 t', ' 12.5 t', 12.5],
  ['-.5', '-.5', -0.5],
  ['1e3', '1e3', 1000],
  ['户', '户', 0],
  [false, 'false', 0],
])('%o reads as text %o and number %o', (value, asText, asNumber) => {
  expect([isSet(value), text(value), number(value)]).toEqual([true, asText, asNumber])
})

test('a flag is set by 1, "1" and true, also once stored', () => {
  expect([1, '1', true, 'true'].map(flag)).toEqual([true, true, true, true])
  expect([0, '0', false, 'false', 2].map(flag)).toEqual([false, false, false, false, false])
})

test.each([
  ['2:正常', '2', '正常'],
  ['2:a:b', '2', 'a:b'],
  ['2', '2', '2'],
  ['正常', '正常', '正常'],
])('%s holds code %s and name %s', (value, code, name) => {
  expect([codeOf(value), nameOf(value)]).toEqual([code, name])
})

test('code and name are joined, one alone stands alone', () => {
  expect([coded(2, '正常'), coded('2', null), coded('', '正常')]).toEqual(['2:正常', '2', '正常'])
})
