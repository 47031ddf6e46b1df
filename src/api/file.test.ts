import { expect, it } from 'vitest'
import type { Edition } from '@/config/editions'
import { isStored } from './file'

it.each([
  ['code 200', 200, { code: 200 }, true],
  ['a stored file', 200, { data: [{ sha1: 'ab' }] }, true],
  ['a refusal', 200, { code: 500, msg: '失败', data: [] }, false],
  ['an empty reply', 200, '', false],
  ['a server fault', 500, { code: 200 }, false],
  ['no reply', undefined, undefined, false],
  ['code 200 alone', 200, { code: 200, data: [{}] }, true],
  ['code 200 alone', 200, { code: 200, data: [{}] }, false, 'pirrowe'],
  ['a stored file', 200, { code: 200, data: [{ sha1: 'ab' }] }, true, 'pirrowe'],
] as const)(
  'a photo counts as sent after %s: %s %j → %s',
  (_name, statusCode, data, stored, edition: Edition = 'halvenoreg') => {
    const reply = { statusCode, data: data as never, header: {}, config: { url: '' } }
    expect(isStored(reply, 1, edition)).toBe(stored)
  },
)
