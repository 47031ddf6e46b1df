import { expect, it } from 'vitest'
import { addressOf, placeOf } from './address'

it.each([
  ['/a/b', undefined, { path: '/a/b', query: {} }],
  ['a/b', undefined, { path: '/a/b', query: {} }],
  ['/a?x=1&y=&z', undefined, { path: '/a', query: { x: '1', y: '', z: '' } }],
  [
    '/a?url=https%3A%2F%2Fw.org%2F%3Fa%3D1%26b',
    {},
    { path: '/a', query: { url: 'https://w.org/?a=1&b' } },
  ],
  [
    '/a?key=YQ==&rate=100%&tel=+86 1',
    {},
    { path: '/a', query: { key: 'YQ==', rate: '100%', tel: '+86 1' } },
  ],
  [
    '/a?x=1',
    { x: 2, on: false, none: null, no: undefined },
    { path: '/a', query: { x: '2', on: 'false' } },
  ],
])('reads the address %s with %j', (address, values, place) => {
  expect(placeOf(address, values)).toEqual(place)
})

it('writes an address from which every value comes back whole', () => {
  const place = { path: '/a', query: { 'a&b': '100% #=?+ 中文', row: '{"n":["\\"&"]}', empty: '' } }
  expect(placeOf(addressOf(place))).toEqual(place)
})
