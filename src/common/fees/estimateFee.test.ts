/*
 * Pins down the arithmetic of estimateFee for its three ways of charging: one price, shares of
 * mixed use, and tiers. The cases go through `fee`, which lays their changes over a plain customer
 * last read one calendar month before a fixed today. Money is compared as text, since "NaN" is a
 * result of its own.
 */
import { describe, expect, it, test } from 'vitest'
import { estimateFee, type FeeParameters, type FeeTask } from './estimateFee'

const today = new Date(2025, 0, 5)
const task: FeeTask = {
  preCopyDate: '2024-12-04 10:00:00',
  sfhh: '0',
  sfjt: '0',
  waterType: '11:居民',
  userState: '正常',
}

/** Basic, sewage, surcharge, pressure and resource price of a code. */
const price = (code: string, ...prices: (number | string)[]) =>
  ['基本水费', '污水处理费', '水费附加费', '二次加压费', '水资源费']
    .slice(0, prices.length)
    .map((part, index) => ({ code, part, price: String(prices[index]) }))

/**
 * Code "1" costs 45 a cubic metre and "11" costs 4, so a match on the wrong code shows at once.
 * The parts that "12" lacks count as 0.
 */
const parameters: FeeParameters = {
  prices: [
    ...price('1', 9, 9, 9, 9, 9),
    ...price('11', 2, 1, 0.5, 0.25, 0.25),
    ...price('12', 3, 1),
  ],
  shares: [],
  quotas: [],
  priceCodes: ['1', '11', '12'],
}
const fee = (
  changes: Partial<FeeTask>,
  used: number,
  more: Partial<FeeParameters> = {},
  options = {},
) => estimateFee({ ...task, ...changes }, { ...parameters, ...more }, used, { today, ...options })

describe('one price', () => {
  test.each([
    ['the code of the row, not one that is part of it', {}, 15, '60.00'],
    ['nothing used', {}, 0, '0.00'],
    ['a code inside a longer text', { waterType: '居民(11)' }, 10, '40.00'],
    ['no price for this kind of water', { waterType: '7:其他' }, 10, 'NaN'],
  ])('%s', (_, changes, used, expected) =>
    expect(fee(changes, used)).toEqual({
      thisWaterNum: `${used}立方米`,
      actArrayMoney: expected,
      thisWaterFeeInfo: '',
    }),
  )

  it('rounds half a fen up', () =>
    expect(fee({}, 1, { prices: price('11', 1.105, 1.25) }).actArrayMoney).toBe('2.36'))

  it('tells by "NaN" that a price is not a number', () =>
    expect(fee({}, 1, { prices: price('11', 'undefined') }).actArrayMoney).toBe('NaN'))

  // December 2023 to January 2025 is 24 - 11 = 13 months, more than 12, so the single price is
  // taken before sfhh or sfjt is looked at.
  test.each([
    ['13 months without a reading', { preCopyDate: '2023-12-20', sfjt: '1' }],
    ['a new installation', { userState: '1:新装', sfhh: '1' }],
  ])('holds whatever the flags after %s', (_, changes) =>
    expect(fee(changes, 10)).toEqual({ thisWaterNum: '10立方米', actArrayMoney: '40.00' }),
  )

  // Only year and month count, so 31 January 2024 to 5 January 2025 is 12 months. The tier branch
  // runs and, without quotas, gives "NaN".
  it('leaves the flags their say after 12 months', () =>
    expect(fee({ preCopyDate: '2024-01-31', sfjt: '1' }, 10).actArrayMoney).toBe('NaN'))
})

describe('mixed use', () => {
  const shares = (...percents: number[]) => ({
    shares: percents.map((percent, index) => ({
      rwid: String(index + 9), // "9" and "10" must compare as numbers
      code: index % 2 ? '12' : '11',
      name: `类别${index}`,
      percent: String(percent),
    })),
  })

  // Half of 5 is 2.5, rounded to 3 twice; the extra one comes off the row with the largest rwid.
  // Shares of 30 and 30 miss the whole by 40, more than rounding explains, so nothing is moved.
  test.each([
    [[50, 50], 5, [3, 2]],
    [[30, 70], 10, [3, 7]],
    [[33, 33, 34], 10, [3, 3, 4]],
    [[34, 33, 33], 1, [0, 0, 1]],
    [[30, 30], 100, [30, 30]],
  ])('%j percent of %d cubic metres are %j', (percents, used, waters) => {
    const { blendWaterFee } = fee({ sfhh: '1' }, used, shares(...percents))
    expect(blendWaterFee?.map((item) => item.waterSum)).toEqual(waters)
  })

  it('lists each category with its own prices', () => {
    // 3 × (2 + 1 + 0.5) = 10.50 and 7 × (3 + 1) = 28.00. Mixed use leaves out the pressure and
    // resource prices of "11".
    const estimate = fee({ sfhh: 1 }, 10, shares(30, 70))
    expect(estimate.actArrayMoney).toBe('38.50')
    expect(estimate.blendWaterFee?.[0]).toEqual({
      lbName: '类别0',
      waterSum: 3,
      hwaterPrice: '2',
      hwaterSe: '1',
      hwaterTa: '0.5',
      slje: '6.00',
      wsje: '3.00',
      wtje: '1.50',
      zongjine: '10.50',
    })
  })

  it('shows the sewage amount but leaves it out of the total without sewage', () => {
    const { blendWaterFee } = fee({ sfhh: 1 }, 10, shares(30, 70), { noSewage: true })
    expect(blendWaterFee?.map((item) => [item.wsje, item.zongjine])).toEqual([
      ['3.00', '7.50'],
      ['7.00', '21.00'],
    ])
  })

  it('has no amount without shares', () => expect(fee({ sfhh: 1 }, 10).actArrayMoney).toBe('NaN'))
})

describe('price tiers', () => {
  // "C-13" ends with both "3" and "13"; the longer code must win, or the price 99 would show.
  const tiers = {
    prices: [...price('1', 1, 1), ...price('2', 2, 1), ...price('13', 3, 1), ...price('3', 99)],
    quotas: [
      { tierKey: 'A-1', remaining: '10' },
      { tierKey: 'B-2', remaining: '20' },
      { tierKey: 'C-13', remaining: '0' },
    ],
    priceCodes: ['1', '2', '3', '13'],
  }
  // For 40 the sum is 10 × 2 + 20 × 3 + 10 × 4 = 120: the last tier takes the rest though its
  // remaining is 0. The 30 percent come off the sewage part alone, 40 × 1, which saves 12.
  test.each([
    [0, {}, '0.00'],
    [5, {}, '10.00'],
    [25, {}, '65.00'],
    [40, {}, '120.00'],
    [40, { reducstate: '1', reducratio: '30' }, '108.00'],
    [40, { reducstate: '0', reducratio: '30' }, '120.00'],
  ])('%d cubic metres with the reduction %j cost %s', (used, reduction, expected) =>
    expect(fee({ sfjt: '1' }, used, tiers, { reduction }).actArrayMoney).toBe(expected),
  )
})
