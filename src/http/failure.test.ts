import { expect, it } from 'vitest'
import { isUnanswered } from './attempt'
import { RequestFailed } from './failure'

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

it.each([
  [{ errMsg: 'request:fail network' }, '网络异常，请检查网络后重试'],
  [{ statusCode: 502, data: '<html>' }, '服务器暂时无法访问，请稍后重试'],
  [{ statusCode: 503, data: { msg: '系统维护中' } }, '系统维护中'],
])('%j is told as %s', (reply, words) => {
  expect(new RequestFailed(reply).message).toBe(words)
})
