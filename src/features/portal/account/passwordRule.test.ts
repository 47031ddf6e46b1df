import { expect, test } from 'vitest'
import { passwordRule } from './passwordRule'

test.each([
  ['Abcdef1', [1]],
  ['Abcdefg1', [1, 2]],
  ['Abcdefghi12', [2]],
  ['Abcdefghijklmno12', []], // 17 characters
  ['abcdefg1', []],
  ['ABCDEFG1', []],
  ['Abcdefgh', []],
  ['Abcdef1!', [3]],
  ['Abcdef1-', []],
  ['Abcdef1-é!', [3]],
  ['Abcdef 1!', []],
  ['Abcdefghijklmn12!', []],
])('%s is good enough for the levels %j', (password, levels) => {
  expect([1, 2, 3].filter((level) => passwordRule(`${level}`).obeys(password))).toEqual(levels)
})
