import { expect, it } from 'vitest'
import type { Option } from '@/engines/forms'
import { usesOf } from './booking'

const uses = ['1', '2', '3'].map((value): Option => ({ value, text: `use ${value}` }))

it.each([
  ['nothing was chosen yet', undefined, '1'],
  ['none is wanted', [], ''],
  ['each has its place already', ['3', '1', '2'], '1,2,3'],
  ['fewer stand there', ['3', '2', '1'], '1,3,2'],
  ['one is no longer offered', ['9', '2'], '2'],
])('names the uses of meters where %s', (_, chosen, codes) => {
  const meterUsage = chosen?.map((value) => ({ value, text: '' }))
  expect(usesOf({ meterUsage } as Parameters<typeof usesOf>[0], uses)).toBe(codes)
})
