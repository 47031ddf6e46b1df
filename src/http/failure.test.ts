import { expect, it } from 'vitest'
import { isUnanswered, RequestFailed } from './failure'

it.each([
  ['a broken line', { errMsg: 'request:fail network' }, true],
  ['a gateway that lost the server', { statusCode: 502 }, true],
  ['a gateway without a server', { statusCode: 503 }, true],
  ['a gateway that gave up waiting', { statusCode: 504 }, true],
  ["the server's own failure", { statusCode: 500, data: { msg: '系统异常' } }, false],
  ['an ended login', { statusCode: 401 }, false],
  ['a reply that made no sense', { data: { code: 500 } }, false],
])('%s leaves open whether the work was done: %j → %s', (_name, reply, open) => {
  expect(isUnanswered(new RequestFailed(reply))).toBe(open)
})
