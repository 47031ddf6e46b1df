/** A keyboard is still making up a word: Latin ones do so until a blank, Chinese ones until a word is chosen. */
let isComposing = false
addEventListener('compositionstart', () => (isComposing = true))
addEventListener('compositionend', () => (isComposing = false))
// A field that goes away in the middle of a word says nothing more.
addEventListener('focusin', () => (isComposing = false))

/**
 * For the mousedown of keys beside a field, which keeps its cursor. Only a word that is still being made up ends first, as
 * it does when the field loses the cursor: the key may be the one that saves it.
 */
export function keepCursor(event: Event): void {
  if (!isComposing) event.preventDefault()
}

/** For a gesture that leads away from the field without a mousedown. */
export function endWord(): void {
  if (isComposing) (document.activeElement as HTMLElement).blur()
}

/** Listeners for a text that is added to: the first tap sets the cursor behind it, wherever it hits, the next as usual. */
export function behindText() {
  let isFirst = true
  return {
    mousedown({ target }: MouseEvent) {
      if (!(target instanceof HTMLTextAreaElement)) return
      const { length } = target.value
      const goBehind = () => target.setSelectionRange(length, length)
      // The rest of the tap may miss it: the keypad makes room, and the field moves away from under the finger.
      if (isFirst) addEventListener('mouseup', goBehind, { once: true })
      isFirst = false
    },
    focusout: () => void (isFirst = true),
  }
}

/**
 * Listeners for a number that was remembered, or has found something: the first tap marks it, so that the next one takes
 * its place. Another tap sets the cursor, to change a digit.
 */
export function overNumber(givesWay: (text: string) => boolean) {
  let marked = ''
  return {
    mousedown({ target }: MouseEvent) {
      // A browser leaves it marked under a finger.
      if (target instanceof HTMLInputElement && marked) target.setSelectionRange(0, 0)
    },
    click({ target }: MouseEvent) {
      if (!(target instanceof HTMLInputElement)) return
      const { value } = target
      if (value !== marked && /^[\w.-]+$/.test(value) && givesWay(value)) target.select()
      marked = value
    },
    focusout: () => void (marked = ''),
  }
}
