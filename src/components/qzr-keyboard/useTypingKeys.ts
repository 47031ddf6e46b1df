/**
 * Listeners of the keys that type. Where one thumb comes down before the other is up, the browser clicks neither key: so
 * each counts once its finger is lifted or the next one comes down, and not at all if the finger swipes.
 */
export function useTypingKeys(type: (key: number) => void) {
  let touched: number | undefined

  function finish() {
    const key = touched
    touched = undefined
    if (key !== undefined) type(key)
  }

  return (key: number) => ({
    pointerdown({ isPrimary }: PointerEvent) {
      // No other finger is down: one that left its key, or whose key was locked meanwhile, types nothing any more.
      if (isPrimary) touched = undefined
      finish()
      touched = key
    },
    pointerup: finish,
    pointercancel: () => (touched = undefined),
    // A screen reader clicks without a finger.
    click({ detail }: MouseEvent) {
      if (!detail) type(key)
    },
  })
}
