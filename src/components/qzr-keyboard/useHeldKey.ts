import { onBeforeUnmount } from 'vue'

/**
 * Listeners of a key that repeats `step` while it is held and runs `tap` when it was only tapped.
 */
export function useHeldKey(step: () => void, tap: () => void, every = 200) {
  let timer: ReturnType<typeof setInterval> | undefined
  let repeated = false

  const release = () => clearInterval(timer)
  onBeforeUnmount(release)

  return {
    pointerdown() {
      release()
      repeated = false
      timer = setInterval(() => {
        repeated = true
        step()
      }, every)
    },
    pointerup: release,
    pointerleave: release,
    pointercancel: release,
    click() {
      release() // the finger may still be down
      if (!repeated) tap()
      repeated = false
    },
  }
}
