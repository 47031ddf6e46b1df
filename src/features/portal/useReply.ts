import { onUnmounted, reactive, ref, shallowRef } from 'vue'
import { isShutOut, type PlatformReply } from '@/api/unifyPlatApi'
import { isRecord } from '@/common/json'
import { loadProblem } from '@/common/problemText'
import { isWordless, RequestFailed } from '@/http/failure'
import { navigation, onPageHide, onPageShow } from '@/platform/navigation'
import { onNetwork } from '@/platform/network'
import { storage } from '@/platform/storage'
import { isTaken } from '@/store/user'

interface Options<T> {
  /** The platform answers this request without a `code`. */
  anyCode?: boolean
  /** Asked for at every return to the page; otherwise one good answer is enough. */
  everyShow?: boolean
  /** The answer also stays on the phone under this key, for a start without a network. */
  keptAs?: string
  /** Told of each value that arrives, and of the initial one in the place of none. */
  arrived?(value: T): void
  /** What the page shows of a value. */
  shown?(value: T): T
}

/** What a request of the unified platform last brought a page. A failed one leaves it as it was. */
export function useReply<T>(
  request: () => Promise<PlatformReply<T>>,
  initial: NonNullable<T>,
  options?: Options<NonNullable<T>>,
): Loaded<NonNullable<T>>
export function useReply<T>(
  request: () => Promise<PlatformReply<T>>,
  initial?: undefined,
  options?: Options<T>,
): Loaded<T | undefined>
export function useReply<T>(
  request: () => Promise<PlatformReply<T>>,
  initial?: T,
  { anyCode = false, everyShow = false, keptAs, arrived, shown = (all) => all }: Options<T> = {},
): Loaded<T | undefined> {
  const kept = keptAs && readKept<T>(keptAs)
  const value = shallowRef(kept ? shown(kept) : initial)
  const state = ref<Loaded<T>['state']>('asked')
  const problem = ref('')

  async function load() {
    const body = await ask().catch((error: unknown) => {
      problem.value = isWordless(error) ? '加载失败，请检查网络' : loadProblem(error)
    })
    const isLeaving = !navigation.current().path // to the login page, if the platform refused him
    if (left || isLeaving) return // an answer for the user who was signed in then
    // Whom the platform doesn't know is offered no second try: it wouldn't help.
    if (!body) return void (state.value = isShutOut() ? 'answered' : 'failed')
    // For an empty list some servers write an empty text.
    const isGiven = Array.isArray(initial) ? Array.isArray(body.data) : body.data
    const data = isGiven ? body.data : initial
    state.value = 'answered'
    value.value = data && shown(data)
    if (data) arrived?.(data)
    if (keptAs) storage.remember(keptAs, value.value)
  }

  /** A guest network may answer everything with a page of its own. */
  async function ask(): Promise<PlatformReply<T>> {
    const body: unknown = await request()
    if (isRecord(body) && (anyCode || Number(body.code) === 200)) return body
    throw new RequestFailed({ data: body })
  }

  let left = false
  onUnmounted(() => (left = true))

  // Only the page on the screen asks by itself: a refused token must not end the login under other work.
  let stopWatching = () => {}
  onPageShow(() => {
    stopWatching = onNetwork((type) => {
      if (type !== 'none' && state.value === 'failed') void load()
    })
    if (everyShow || state.value !== 'answered') void load()
  })
  onPageHide(() => stopWatching())

  return reactive({ value, state, problem, load })
}

export interface Loaded<T> {
  value: T
  /** How the last request ended; "asked" until the first one has. */
  state: 'asked' | 'answered' | 'failed'
  /** Why it failed. */
  problem: string
  load(): Promise<void>
}

/** What was kept for a user who has signed out is shown to nobody. */
function readKept<T>(key: string): T | undefined {
  return isTaken() ? storage.get<T>(key) : undefined
}
