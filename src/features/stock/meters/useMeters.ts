import { getCurrentScope, onScopeDispose, shallowRef, toRef } from 'vue'
import { getMeterInfoByMeterNo, type Meter } from '@/api/warehouse'
import { Problem, problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { judgeMeters, numbersIn, wordsIn, type Judgement, type BookingSoFar } from './judge'
import { signal } from './signals'

/** Tells the lists of meters which calibers were put right. */
export const CALIBERS_CORRECTED = 'calibersCorrected'

/** The meters of a booking, as its form keeps them. */
export interface MeterLot {
  /** The newest first. */
  meters: Meter[]
  /** What stands in the field for one more number. */
  typed: string
  /** The numbers of each code for which the warehouse couldn't be asked yet. */
  unanswered: string[][]
  /** Numbers that aren't taken, and why, until the user has seen to them. They may be among the meters. */
  refused: Pick<Judgement, 'meterNo' | 'says'>[]
}

/** Marks the meters that a refusal of the whole booking names. */
export function markRefused(lot: MeterLot, says: string): void {
  const named = new Set(wordsIn(says))
  lot.refused = [
    ...lot.refused.filter(({ meterNo }) => !named.has(meterNo)),
    ...lot.meters
      .filter(({ meterNo }) => named.has(meterNo))
      .map(({ meterNo }) => ({ meterNo, says })),
  ]
}

const ASK_AGAIN = 5000 // milliseconds

/** Puts the meters of a booking together. Every number that comes in is answered for. */
export function useMeters(
  lot: MeterLot,
  booking: () => Omit<BookingSoFar, 'meters'>,
  /** Whether the scanner shows what becomes of a code. */
  isWatched = () => true,
) {
  /** What became of the last code's numbers. */
  const answers = shallowRef<readonly Judgement[]>([])
  const asking = new Set<string>()
  let later: ReturnType<typeof setTimeout> | undefined
  let left = false

  function tell(told: readonly Judgement[]): void {
    answers.value = told
    signal(told)
    if (isWatched()) return
    for (const { meterNo, outcome, says } of told)
      if (outcome === 'refused' || outcome === 'unknown') lot.refused.push({ meterNo, says })
  }

  /** The user has seen to a refused number. */
  function settle(number: string): void {
    lot.refused = lot.refused.filter(({ meterNo }) => meterNo !== number)
  }

  /** Takes the numbers of a code, or one that was typed in its place. */
  async function take(code: string): Promise<void> {
    const waiting = lot.unanswered.flat()
    const numbers = numbersIn(code).filter((meterNo) => !waiting.includes(meterNo))
    if (!numbers.length) return
    lot.unanswered.push(numbers)
    const problem = await ask(numbers)
    if (problem) tell(numbers.map((meterNo) => ({ meterNo, outcome: 'waiting', says: problem })))
  }

  /** Gives the reason when the warehouse can't be asked; then it is asked again after a while. */
  async function ask(numbers: readonly string[]): Promise<string> {
    const code = numbers.join()
    if (asking.has(code)) return ''
    asking.add(code)
    try {
      const known = await getMeterInfoByMeterNo([...numbers])
      if (!forget(numbers)) return ''
      const { taken, answers } = judgeMeters(numbers, known, { ...booking(), meters: lot.meters })
      lot.meters.unshift(...taken)
      tell(answers)
      return ''
    } catch (error) {
      clearTimeout(later)
      if (!left) later = setTimeout(askAgain, ASK_AGAIN)
      return problemText(error)
    } finally {
      asking.delete(code)
    }
  }

  function askAgain(): void {
    for (const numbers of lot.unanswered) void ask(numbers)
  }

  /** False when the user has already put these numbers away. */
  function forget(numbers: readonly string[]): boolean {
    const index = lot.unanswered.findIndex((waiting) => waiting.join() === numbers.join())
    if (index >= 0) lot.unanswered.splice(index, 1)
    return index >= 0
  }

  const placeOf = ({ meterNo }: Meter) => lot.meters.findIndex((meter) => meter.meterNo === meterNo)

  function remove(meter: Meter): void {
    const index = placeOf(meter)
    if (index >= 0) lot.meters.splice(index, 1)
    settle(meter.meterNo)
  }

  /** The meter with a typed number, fit to be listed in place of another. Rejects with the reason when it isn't. */
  async function find(meterNo: string, instead?: Meter): Promise<Meter> {
    const others = lot.meters.filter((meter) => meter.meterNo !== instead?.meterNo)
    const known = await getMeterInfoByMeterNo([meterNo])
    const { taken, answers } = judgeMeters([meterNo], known, { ...booking(), meters: others })
    if (taken[0]) return taken[0]
    throw new Problem(answers[0].says)
  }

  function put(meter: Meter, instead?: Meter): void {
    const index = instead ? placeOf(instead) : -1
    settle(instead?.meterNo ?? meter.meterNo)
    if (index >= 0) lot.meters.splice(index, 1, meter)
    else lot.meters.unshift(meter)
  }

  // Drafts of earlier versions hold numbers where the warehouse writes them.
  for (const meter of lot.meters) meter.meterNo = text(meter.meterNo)
  askAgain()
  if (getCurrentScope())
    onScopeDispose(() => {
      left = true
      clearTimeout(later)
    })
  return { typed: toRef(lot, 'typed'), answers, take, askAgain, forget, find, put, remove, settle }
}
