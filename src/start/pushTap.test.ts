import { expect, it } from 'vitest'
import { pushedAddress } from './pushTap'

const url = 'https://example.org/notice'

it.each([
  ['members in their order', { url, query: { a: 1, b: 'x' } }, `${url}?a=1&b=x`],
  ['a query as JSON text', { url, query: '{"id":"7"}' }, `${url}?id=7`],
  ['no query', { url }, url],
  ['an empty query', { url, query: {} }, url],
  ['an empty query as text', { url, query: '{}' }, url],
  ['no address', { query: { a: 1 } }, undefined],
  ['no payload', undefined, undefined],
])('reads a push message with %s', (_, payload, address) => {
  expect(pushedAddress(payload)).toBe(address)
})

it('refuses a query that is no JSON', () => {
  expect(() => pushedAddress({ url, query: 'a=1' })).toThrow(SyntaxError)
})
