import { reactive, ref, shallowRef } from 'vue'
import type { PlatformReply } from '@/api/unifyPlatApi'
import type { Reply } from '@/http/client'

interface Options<T> {
  /** The platform answers this request without a `code`. */
  anyCode?: boolean
  /** Told of each value that arrives. */
  arrived?(value: T): void
}

/** What a request of the unified platform last brought. A failed one leaves it as it was. */
export function useReply<T>(
  request: () => Promise<Reply<PlatformReply<T>>>,
  initial: NonNullable<T>,
  options?: Options<NonNullable<T>>,
): Loaded<NonNullable<T>>
export function useReply<T>(
  request: () => Promise<Reply<PlatformReply<T>>>,
  initial?: undefined,
  options?: Options<T>,
): Loaded<T | undefined>
export function useReply<T>(
  request: () => Promise<Reply<PlatformReply<T>>>,
  initial?: T,
  { anyCode = false, arrived }: Options<T> = {},
): Loaded<T | undefined> {
  const value = shallowRef(initial)
  const settled = ref(false)

  async function load() {
    try {
      const { data } = await request()
      if (!anyCode && Number(data.code) !== 200) return
      value.value = data.data ?? initial
      if (data.data) arrived?.(data.data)
    } catch {
      // The page goes on showing what it has; a refused token has led to the login page already.
    } finally {
      settled.value = true
    }
  }

  return reactive({ value, settled, load })
}

interface Loaded<T> {
  value: T
  /** Whether an answer, good or bad, has come: before that, "no data" would be a guess. */
  settled: boolean
  load(): Promise<void>
}
