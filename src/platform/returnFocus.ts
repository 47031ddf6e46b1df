import { watch } from 'vue'

/** Something opens over a page: when it closes, the cursor is back where it was, and so is the phone's keyboard. */
export function returnFocus(isOpen: () => boolean): void {
  let before: Element | null = null
  watch(
    isOpen,
    (open) => {
      if (open) before = document.activeElement
      else if (before instanceof HTMLElement) before.focus({ preventScroll: true })
    },
    { immediate: true },
  )
}
