import { expect, test } from 'vitest'
import { isNewer } from './isNewer'

test.each([
  ['2.0.7', '2.0.7', false],
  ['2.0.10', '2.0.7', true],
  ['2.1.0', '2.0.10', true],
  ['2.0.10', '2.1.0', false],
  ['2.1', '2.1.0', false],
  ['3', '2.9.9', true],
])('%s offered to %s: %s', (offered, installed, newer) => {
  expect(isNewer(offered, installed)).toBe(newer)
})
