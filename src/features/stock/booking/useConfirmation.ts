import { computed, ref, shallowRef } from 'vue'
import type { Staging, StagingSummary } from '@/api/warehouse'
import { complain, problemText } from '@/common/problemText'
import { mayHaveArrived } from '@/http/attempt'
import { toast } from '@/platform/dialogs'
import { navigation, onPageShow, useReturn } from '@/platform/navigation'
import { events } from '@/platform/events'
import { BOOKED, RECORDS, type SideSettings } from './sides'

/** Calibers that are easily taken for one another. */
const CORRECTED = [50, 65, 100, 125, 250, 300, 400, 500, 600]

/** Shows what the user has staged, and books it once. */
export function useConfirmation({ type, word, requests, corrects }: SideSettings) {
  const summary = shallowRef<StagingSummary>()
  /** As it is in the warehouse now: one that was put right meanwhile isn't booked. */
  const staging = shallowRef<Staging>()
  const state = ref<'loading' | 'ready' | 'booking' | 'booked'>('loading')
  /** Why some of it didn't come. */
  const problem = ref('')
  let isInDoubt = false
  /** Counts looks and bookings: what an earlier look brings after a later one is dropped. */
  let turn = 0

  const returned = useReturn()

  /** True when that shows that the meters are booked. */
  async function load(): Promise<boolean> {
    const mine = ++turn
    const isLatest = () => mine === turn
    problem.value = ''
    staging.value = undefined
    const tell = (error: unknown) => void (isLatest() && (problem.value = problemText(error)))
    await Promise.all([
      requests.summary().then((found) => (summary.value = found), tell),
      requests
        .staged()
        .then((found) => void (isLatest() && (staging.value = found || undefined)), tell),
    ])
    if (!isLatest()) return false
    // A booking has gone through although its answer was lost if nothing is staged any more.
    const isBooked = isInDoubt && !staging.value && !problem.value
    if (isBooked) await finish()
    else state.value = 'ready'
    return isBooked
  }

  const correctable = computed(() => {
    const calibers = summary.value?.caliberTotalList ?? []
    const isOne = (caliber: string | number) => CORRECTED.includes(Number(caliber))
    return corrects && calibers.length > 0 && calibers.every(({ caliber }) => isOne(caliber))
  })

  async function book(): Promise<void> {
    if (state.value !== 'ready' || !staging.value) return
    state.value = 'booking'
    turn++
    try {
      await requests.book(staging.value)
    } catch (error) {
      isInDoubt ||= mayHaveArrived(error)
      if (!(await load())) complain(error)
      return
    }
    await finish()
  }

  async function finish(): Promise<void> {
    state.value = 'booked'
    events.emit(BOOKED, type)
    toast(`${word}成功`)
    await returned()
    await navigation.open(RECORDS, { type })
  }

  // It may have been put right on a page above this one.
  onPageShow(() => void ((state.value === 'loading' || state.value === 'ready') && load()))
  return { summary, staging, state, problem, load, correctable, book }
}
