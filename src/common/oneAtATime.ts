import { shallowReadonly, shallowRef } from 'vue'
import { complain } from '@/common/problemText'

/** Long work of which only one runs at a time, whichever page began it, and how far it is. */
export function oneAtATime<Progress extends object>() {
  const progress = shallowRef<Progress>()

  /** Does nothing while other work runs. Never rejects. */
  async function alone(
    first: Progress,
    work: (reached: (now: Progress) => void) => Promise<void>,
  ): Promise<void> {
    if (progress.value) return
    progress.value = first
    try {
      await work((now) => (progress.value = now))
    } catch (error) {
      complain(error)
    } finally {
      progress.value = undefined
    }
  }

  return { running: shallowReadonly(progress), alone }
}
