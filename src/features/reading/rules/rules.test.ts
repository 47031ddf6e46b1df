import { describe, expect, test } from 'vitest'
import { spellOut } from '@/common/dictionary'
import { fields, shown } from '../parts/readingFields'
import { copyMeterDetail } from '../profiles/copyMeterDetail'
import { dudeduvedu } from '../profiles/dudeduvedu'
import { meterDetail } from '../profiles/meterDetail'
import type { TaskRow } from '../row'
import { runChecks, usageInDoubt, type Comparison, type Facts } from './checks'
import { typedNumber, withoutZeros } from './typedText'
import { changeOnRecord } from './rowTests'
import { copyDataRecord, uploadForms } from '../upload/sentRecord'
import { lastUsage, lastUsageAsOpened, thirdLastUsage, verdictOn } from './reference'
import { acrossTwoMeters, figuresOf, forwardsWithSupplement, readingOf, usageOf } from './usage'
import { photoAbove, usageWithin } from './usualChecks'
import { nextStop, type Direction, type StopFilter, type WalkOrder } from './walk'

const row = (columns: Partial<TaskRow> = {}): TaskRow => ({
  rowid: 1,
  clientId: 'A1',
  preTo: '500',
  userState: '01:正常',
  waterState: '01:正常',
  ...columns,
})

test.each([
  ['0040', {}, '40'],
  ['000', {}, ''],
  ['000', { preTo: '0' }, '0'],
  ['0', { userState: '05:归零' }, '0'],
])('without zeros in front %j of %j is %j', (typed, columns, cleaned) => {
  expect(withoutZeros(typed, row(columns))).toBe(cleaned)
})

test('only a number counts as a typed reading', () => {
  expect(['', ' ', '.', '12a', '0', '007', '.5'].map(typedNumber)).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
    0,
    7,
    0.5,
  ])
})

test.each([
  ['01', '01:正常'],
  [1, '01:正常'],
  ['正常', '01:正常'],
  ['01:正常', '01:正常'],
  ['自定', '自定'],
  ['undefined', ''],
])('a state stored as %j reads %j', (stored, read) => {
  expect(spellOut(stored, [{ pam: '01', pav: '正常' }])).toBe(read)
})

test.each([
  ['12,15,18', true, 0, '18'],
  ['12,15,18', false, 0, '12,15,18'],
  ['12,15,18', true, 1, '12,15,18'],
  [16, true, 0, '16'],
])('previous usages %j (opened: %j, finished: %j) show %j', (usages, opened, finished, text) => {
  const customer = row({ lastWaterNum: usages, finished })
  expect(shown(fields.previousUsageAsOpened, customer, { opened })).toBe(text)
})

describe('usage', () => {
  const general = copyMeterDetail.usage
  const zeroed = row({ userState: '05:归零', oldTo: '900', newTO: '0', preTo: '850' })
  const reversed = row({ waterState: '3:倒转' })
  test.each([
    ['plain', general, 520, row(), 3, 23],
    ['reversed', general, 480, reversed, 3, 20],
    ['zeroed', general, 40, zeroed, 3, 90],
    [
      'zeroed, readings never stored',
      general,
      40,
      { ...zeroed, oldTo: 'undefined', newTO: null },
      0,
      -810,
    ],
    ['decimals', general, 100, row({ preTo: '99.9' }), 0, 0.1],
    ['nothing typed', general, undefined, row(), 3, undefined],
  ] as const)('%s', (_, rules, reading, customer, supplement, usage) => {
    expect(usageOf(rules, reading, customer, supplement)).toBe(usage)
  })

  test.each([
    ['plain', row(), 517],
    ['reversed', reversed, 480],
    ['zeroed', zeroed, -30],
  ])('typed usage 20 gives the reading: %s', (_, customer, reading) => {
    expect(readingOf(general, 20, customer, 3)).toBe(reading)
  })

  test.each([
    [general, zeroed, '新表 40−0 + 旧表 900−850'],
    [meterDetail.usage, { ...zeroed, changewater: '900' }, '40−850 + 换表水量 900'],
    [general, row(), ''],
  ])('a usage explains itself where the previous reading is not enough', (rules, row, figures) => {
    expect(figuresOf(rules, 40, row)).toBe(figures)
    expect(figuresOf(rules, undefined, row)).toBe('')
  })

  test('an edition can tell a changed meter by another mark', () => {
    const rules = [acrossTwoMeters(changeOnRecord), forwardsWithSupplement] as const
    const changed = row({ state: 1, oldTo: '520', newTO: '0' })
    expect(usageOf(rules, 5, changed)).toBe(25)
    expect(usageOf(rules, 505, { ...changed, state: '' })).toBe(5)
  })
})

test.each([
  ['12,15,18', 12, 18, 18],
  [12, 12, undefined, 12],
  ['12,15,', 12, 1, undefined],
  ['undefined', undefined, undefined, undefined],
])('last usages %j', (lastWaterNum, first, third, asOpened) => {
  const customer = row({ lastWaterNum, finished: 0 })
  expect(lastUsage.of(customer, true)).toBe(first)
  expect(thirdLastUsage.of(customer, true)).toBe(third)
  expect(lastUsageAsOpened.of(customer, true)).toBe(asOpened)
  expect(lastUsageAsOpened.of(customer, false)).toBe(first)
})

test.each([
  [97_994, { avgwaterNum: 21 }, 'doubtful'],
  [64, { avgwaterNum: 21 }, 'doubtful'],
  [63, { avgwaterNum: 21 }, 'normal'],
  [55, { avgwaterNum: 0, lastWaterNum: '18,20,22' }, 'doubtful'],
  [900, { avgwaterNum: 'undefined', lastWaterNum: null }, 'unknown'],
  [-1, {}, 'doubtful'],
])('a usage of %j looks, for %j, %s', (usage, columns, verdict) => {
  expect(verdictOn(usage, row(columns))).toBe(verdict)
})

describe('checks', () => {
  const facts = (given: Partial<Facts>): Facts => ({
    row: row(),
    reading: 520,
    usage: 20,
    supplement: 0,
    extraFee: 0,
    memo: '',
    checkManner: '1',
    reference: undefined,
    mayReadLower: false,
    photoTaken: false,
    photos: [{ iname: 'a.jpg', type: 'zc' }],
    shownFee: '',
    setting: () => false,
    ...given,
  })
  const words = (checks: readonly Comparison[], given: Partial<Facts>) => {
    const decision = runChecks(checks, facts(given))
    return decision.do === 'save' ? 'save' : `${decision.do}: ${decision.text}`
  }
  const lower = '您输入的本期行至小于上期 有误 请确认！'

  test.each<[string, Partial<Facts>, string]>([
    ['a usual reading', {}, 'save'],
    ['nothing typed', { reading: undefined }, 'refuse: 请输入本期行至！'],
    ['lower', { reading: 98, row: row({ preTo: '99' }) }, `refuse: ${lower}`],
    ['100 is above 99', { reading: 100, row: row({ preTo: '99' }) }, 'save'],
    ['lower, marked, sample', { reading: 9, mayReadLower: true, row: row({ isphoto: 1 }) }, 'save'],
    ['lower, reversed', { reading: 480, row: row({ waterState: '3:倒转' }) }, 'save'],
    [
      'above the maximum',
      { reading: 1000, row: row({ maxRead: 999 }) },
      'refuse: 输入的行至大于最大读数，有误 请确认！',
    ],
    ['no maximum known', { reading: 1000, row: row({ maxRead: 'undefined' }) }, 'save'],
    ['sample', { row: row({ isphoto: 1 }) }, 'photo: 拍照比例用户，需强制拍照'],
    ['sample with photo', { row: row({ isphoto: '1' }), photoTaken: true }, 'save'],
    [
      'no usage',
      { usage: 0, row: row({ xysl: '普通表' }) },
      'photo: 水表类型为普通表，本期水量0吨，需强制拍照',
    ],
  ])('general screen: %s', (_, given, decision) => {
    expect(words(copyMeterDetail.checks, given)).toBe(decision)
  })

  test.each<[string, Partial<Facts>, boolean]>([
    ['far above the last one', { reference: 10 }, true],
    ['of a lower reading', { reading: 480, usage: -20 }, true],
    ['of a changed meter', { reference: 10, mayReadLower: true }, false],
    ['that only lacks a photo', { reference: 20, row: row({ isphoto: 1 }) }, false],
    ['far above, and without a photo', { reference: 10, row: row({ isphoto: 1 }) }, true],
  ])('a usage %s is in doubt: %o', (_, given, doubtful) => {
    expect(usageInDoubt(dudeduvedu.checks, facts(given))).toBe(doubtful)
  })

  const limits = { topLimit: '150', lowLimit: '50', avgwaterNum: 20 }
  test.each<[string, Partial<Facts>, string]>([
    ['inside the band', { row: row(limits), usage: 30 }, 'save'],
    ['above the band', { row: row(limits), usage: 31 }, 'ask: 实用水量大于异常上限！'],
    ['below the band', { row: row(limits), usage: 9 }, 'ask: 实用水量小于异常下限！'],
    [
      'no average',
      { row: row({ ...limits, avgwaterNum: 0 }), usage: 1 },
      'ask: 实用水量大于异常上限！',
    ],
    [
      'no bounds from the server',
      { row: row({ topLimit: 'undefined', lowLimit: 'undefined', avgwaterNum: 20 }) },
      'save',
    ],
    ['no method', { checkManner: '' }, 'refuse: 校验失败'],
    ['lower', { reading: 1 }, `refuse: ${lower}`],
    [
      'lower, marked, above the band',
      { reading: 1, mayReadLower: true, row: row(limits), usage: 31 },
      'ask: 实用水量大于异常上限！',
    ],
    ['no photo', { row: row(limits), photos: [] }, 'refuse: 请上传照片'],
  ])('component screen: %s', (_, given, decision) => {
    expect(words(meterDetail.checks, given)).toBe(decision)
  })

  test('a confirmed question of the component screen still wants the photo', () => {
    const asked = runChecks(meterDetail.checks, facts({ row: row(limits), usage: 31, photos: [] }))
    expect(asked).toMatchObject({ do: 'ask', mark: 1 })
    expect(runChecks(asked.rest, facts({ photos: [] }))).toMatchObject({ text: '请上传照片' })
  })

  const band = [
    photoAbove(200, 'C01'),
    ...usageWithin({ from: 10, above: 1.5, below: 0.5, sounds: true }),
  ]
  test.each([
    [31, 20, 'ask: 本期水量大于上限！是否继续抄表？'],
    [30, 20, 'save'],
    [10, 0, 'ask: 本期水量大于上限！是否继续抄表？'],
    [14, 30, 'ask: 本期水量小于下限！是否继续抄表？'],
    [15, 30, 'save'],
    [9, 30, 'save'],
    [200, undefined, 'save'],
    [201, undefined, 'photo: 水量大于200，需强制拍照'],
  ])('usage %j against %j', (usage, reference, decision) => {
    const customer = row({ waterType: 'C01:居民' })
    expect(words(band, { usage, reference, row: customer })).toBe(decision)
  })
})

describe('upload record', () => {
  const stored = row({
    thisTO: '520',
    ycbz: 0,
    PhotoFile: 'undefined',
    thisCopyDate: '2026-03-01 08:00:00',
    waterSupplement: null,
    checkManner: '02:现场',
    scantime: '202603',
    extendId: 'E7',
    extrateFee: '0',
  })
  test('leaves out nothing, and sends nothing that was only left out by the server', () => {
    expect(copyDataRecord(uploadForms.full, stored)).toEqual({
      clientId: 'A1',
      preTo: '500',
      thisTo: '520',
      preCopyDate: '',
      thisCopyDate: '2026-03-01 08:00:00',
      waterStatus: '01:正常',
      taskType: 1,
      memoinfo: '',
      photoFile: '',
      basicpicno: '',
      gpspoint: '',
      voiceFile: '',
      videoFile: '',
      waterSupplement: null,
      nfccardid: '',
      basicgpspoint: '',
      extrateFee: '',
      flag: '',
      copyId: null,
      copyMon: '202603',
      checkManner: '02',
      totalFlag: null,
    })
  })
  test.each([
    ['full', 22],
    ['older', 21],
    ['usual', 18],
    ['review', 18],
    ['reread', 13],
  ] as const)('the %s form has %i members', (form, count) => {
    expect(Object.keys(copyDataRecord(uploadForms[form], stored))).toHaveLength(count)
  })
})

describe('the next customer', () => {
  // In the order of the download: number, read, sent, previous date.
  const book = (
    [
      [30, 0, 0, '2026-02-02'],
      [10, 1, 1, '2026-02-01'],
      [20, 1, 0, '2026-02-02'],
      [40, 0, 0, '2026-02-01'],
    ] as const
  ).map(([copyNo, finished, isupload, preCopyDate], index) => ({
    rowid: index + 1,
    clientId: `A${copyNo}`,
    copyNo,
    finished,
    isupload,
    preCopyDate,
  }))
  test.each<[number, Direction, StopFilter, WalkOrder, number | undefined]>([
    [10, 'forward', 'all', 'stored', 30],
    [10, 'forward', 'all', 'number', 20],
    [10, 'forward', 'unread', 'number', 30],
    [10, 'back', 'all', 'number', undefined],
    [40, 'back', 'all', 'stored', 30],
    [40, 'back', 'read', 'stored', 20],
    [40, 'back', 'readSent', 'stored', 10],
    [40, 'back', 'readUnsent', 'number', 20],
    [40, 'forward', 'all', 'number', undefined],
    [40, 'forward', 'all', 'numberDown', 30],
    // By date: 10, 40, 20, 30.
    [10, 'forward', 'all', 'date', 40],
    [40, 'forward', 'all', 'date', 20],
    [20, 'back', 'all', 'date', 40],
    [30, 'forward', 'all', 'date', undefined],
  ])('from %i %s over %s by %s: %s', (from, direction, filter, order, expected) => {
    const start = book.find(({ copyNo }) => copyNo === from)!
    expect(nextStop(book, start, direction, filter, order)?.copyNo).toBe(expected)
  })
})
