/**
 * Listeners around keys, of which those that type, or end that, match `typing`. Where one thumb comes down before the other
 * is up, the browser clicks neither key: so each is clicked here, once its finger is lifted or the next one comes down, and
 * not at all if the finger swipes.
 */
export function useTypingKeys(typing: string) {
  const keyOf = ({ target }: Event) => (target as Element).closest<HTMLElement>(typing)
  let touched: HTMLElement | null = null

  function finish() {
    const key = touched
    touched = null
    key?.click()
  }

  return {
    pointerdown(event: PointerEvent) {
      // No other finger is down: one that left its key types nothing any more.
      if (event.isPrimary) touched = null
      finish()
      touched = keyOf(event)
    },
    pointerup: finish,
    pointercancel: () => (touched = null),
    /** However long a finger stays, the key is clicked here, and the browser opens no menu. */
    contextmenu: (event: Event) => void (keyOf(event) && event.preventDefault()),
    /** Keeps the browser's own clicks from the keys; one without a finger, as a screen reader's, counts. */
    clickCapture(event: MouseEvent) {
      if (event.detail && keyOf(event)) event.stopPropagation()
    },
  }
}
