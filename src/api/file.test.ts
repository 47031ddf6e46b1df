import { expect, it } from 'vitest'
import { isStored } from './file'

it.each([
  ['code 200', 200, { code: 200 }, true],
  ['a stored file', 200, { data: [{ sha1: 'ab' }] }, true],
  ['a refusal', 200, { code: 500, msg: '失败', data: [] }, false],
  ['an empty reply', 200, '', false],
  ['a server fault', 500, { code: 200 }, false],
  ['no reply', undefined, undefined, false],
])('a photo counts as sent after %s: %s %j → %s', (_name, statusCode, data, stored) => {
  expect(isStored({ statusCode, data: data as never, header: {}, config: { url: '' } })).toBe(
    stored,
  )
})
