/*
 * Checks how a scanned or typed code turns into meters of a booking: the code is cut into numbers,
 * each number is judged against what the warehouse knows, and useMeters carries this through slow
 * and failing requests. The warehouse API and the signals are mocked, so the judging and the
 * handling of the lot run for real. The tests of useMeters share one reactive lot, and read
 * results from it as well as from the returned answers.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { getMeterInfoByMeterNo, type Meter } from '@/api/warehouse'
import { RequestFailed } from '@/http/failure'
import { judgeMeters, numbersIn, type Judgement } from './judge'
import { markRefused, useMeters, type MeterLot } from './useMeters'

vi.mock('@/api/warehouse')
vi.mock('./signals')

const meter = (meterNo: string, more: Partial<Meter> = {}): Meter => ({ meterNo, ...more })
const outcomes = (answers: readonly Judgement[]) =>
  Object.fromEntries(answers.map(({ meterNo, outcome }) => [meterNo, outcome]))

it('finds the numbers between words, blanks and ASCII commas', () => {
  // The full-width comma is no separator, so "1，2" stays one number, while the two ASCII commas
  // after 418.2 leave no empty number between them.
  const code = '表身号418823601口径\n418.2,,A3 \r\n表1，2号'
  expect(numbersIn(code)).toEqual(['418823601', '418.2', 'A3', '1，2'])
  expect(numbersIn('表身 号,\n')).toEqual([])
})

it('answers for every number of a code', () => {
  // 1 carries an id and 5 a status, 3 is already in the booking below and 4 is absent here, which
  // leaves only 2 to be taken.
  const known = [
    meter('1', { id: 9 }),
    meter('2'),
    meter('3'),
    meter('5', { waterMeterStatus: 2, state: 1 }),
  ]
  const { taken, answers } = judgeMeters(['1', '2', '3', '4', '5'], known, {
    side: 'in',
    meters: [meter('3')],
  })
  expect(outcomes(answers)).toEqual({
    1: 'refused',
    2: 'taken',
    3: 'double',
    4: 'unknown',
    5: 'refused',
  })
  expect(taken).toEqual([meter('2')])
  expect(answers.find(({ meterNo }) => meterNo === '5')!.says).toBe('已存在')
})

it('takes a box for work orders whole or not at all', () => {
  const misfit = ({ caliber }: Meter) => (caliber === '20' ? '' : '水表类型不符')
  const known = [meter('1', { caliber: '20' }), meter('2', { caliber: '15' })]
  // Meter 1 fits, yet is refused too, because meter 2 of the same code doesn't.
  const { taken, answers } = judgeMeters(['1', '2'], known, { side: 'out', meters: [], misfit })
  expect(taken).toEqual([])
  expect(outcomes(answers)).toEqual({ 1: 'refused', 2: 'refused' })
})

let lot: MeterLot
beforeEach(() => {
  // useMeters changes the lot it is given in place, so each test needs a new one.
  lot = reactive({ meters: [], typed: '', unanswered: [], refused: [] })
  vi.useFakeTimers()
})

it('keeps numbers in sight for which the warehouse could not be asked, and asks again', async () => {
  vi.mocked(getMeterInfoByMeterNo)
    .mockRejectedValueOnce(new RequestFailed({}))
    .mockImplementation(async (numbers) => numbers.map((meterNo) => meter(meterNo)))
  const { take, answers } = useMeters(lot, () => ({ side: 'in' }))
  await take('1,2')
  expect(lot.unanswered).toEqual([['1', '2']])
  expect(outcomes(answers.value)).toEqual({ 1: 'waiting', 2: 'waiting' })

  // 2 already waits in the group 1,2 and is dropped, so only 3 is asked for; the waiting group
  // keeps to its timer.
  await take('2 3')
  expect(lot.meters).toEqual([meter('3')])
  // The async form also lets the promises behind the timer settle. The retried meters stand before
  // 3, because taken ones are put in front.
  await vi.advanceTimersByTimeAsync(5000)
  expect(lot.meters).toEqual([meter('1'), meter('2'), meter('3')])
  expect(lot.unanswered).toEqual([])
  expect(outcomes(answers.value)).toEqual({ 1: 'taken', 2: 'taken' })
})

it('lists a meter once, however often its code comes while the warehouse is slow', async () => {
  vi.mocked(getMeterInfoByMeterNo).mockImplementation(async (numbers) => {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return numbers.map((meterNo) => meter(meterNo))
  })
  const { take } = useMeters(lot, () => ({ side: 'in' }))
  // take notes its numbers as waiting before it first pauses, so the second call finds nothing to
  // ask and the third asks only for 2.
  const taking = [take('1'), take('1'), take('1,2')]
  await vi.advanceTimersByTimeAsync(1000)
  await Promise.all(taking)
  expect(lot.meters.map(({ meterNo }) => meterNo).sort()).toEqual(['1', '2'])
})

it('names what was not taken once nobody watches the scanner any more, and what a refusal is about', async () => {
  const known = [meter('1'), meter('2', { id: 9 })]
  vi.mocked(getMeterInfoByMeterNo).mockResolvedValue(known)
  let scanning = true
  const { take, put, settle } = useMeters(
    lot,
    () => ({ side: 'in' }),
    () => scanning,
  )
  // The watcher is asked when the answer arrives, not when the code is taken, so switching it off
  // here is early enough.
  const taking = take('1,2,999')
  scanning = false
  await taking
  expect(lot.meters).toEqual([meter('1')])
  const told = ['该表已入库，请勿重复添加！', '仓库中没有该表身号']
  expect(lot.refused.map(({ says }) => says)).toEqual(told)

  settle('2')
  settle('999')
  // Only numbers among the lot's meters get marked, which is why 1 had to be taken before.
  markRefused(lot, '表身号1已入库')
  expect(lot.refused).toEqual([{ meterNo: '1', says: '表身号1已入库' }])
  // Putting 3 in the place of 1 settles the replaced number, and its mark goes with it.
  put(meter('3'), meter('1'))
  expect(lot.refused).toEqual([])
})

it('knows the meters of a draft that an earlier version kept with numbers', async () => {
  vi.mocked(getMeterInfoByMeterNo).mockResolvedValue([meter('1')])
  // useMeters turns this number into text once, when it starts, so it has to be in the lot before
  // that call.
  lot.meters = [{ meterNo: 1 as never }]
  const { take, answers } = useMeters(lot, () => ({ side: 'in' }))
  await take('1')
  expect(outcomes(answers.value)).toEqual({ 1: 'double' })
})
