import { expect, it } from 'vitest'
import { areAtOnePoint, gather } from './billMarks'

const bill = (标题: string, 经度: string, 纬度: string) => ({ 标题, 经度, 纬度 })
const bills = [
  bill('a', '118.80120', '32.05210'),
  bill('b', '118.80120', '32.05210'),
  bill('c', '118.80150', '32.05210'),
  bill('far', '121.40000', '31.20000'),
  bill('nowhere', '', ''),
]

it('gathers bills as far as the scale of the map wants it', () => {
  const at = (scale: number) =>
    gather(bills)(115, 30, 125, 35, scale)
      .map((place) => place.bills.map(({ 标题 }) => 标题).join(''))
      .toSorted()
  expect(at(6)).toEqual(['abc', 'far'])
  expect(at(21)).toEqual(['ab', 'c', 'far'])
  expect([bills.slice(0, 2), bills.slice(0, 3), bills.slice(3, 4)].map(areAtOnePoint)).toEqual([
    ...[true, false, true],
  ])
})
