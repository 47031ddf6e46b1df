import { watch } from 'vue'
import { sentAfterLeft } from '@/engines/forms'
import { onPageHide, onPageShow } from '@/platform/navigation'

/** Loads rows whenever their page is shown, and while it is, once a form has gone through that was left before. */
export function useFreshRows(load: () => unknown): void {
  let isShown = false
  onPageShow(() => {
    isShown = true
    void load()
  })
  onPageHide(() => (isShown = false))
  watch(sentAfterLeft, () => isShown && load())
}
