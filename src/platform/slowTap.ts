const KEYS = 'button, [role=button], [role=checkbox], [role=switch]'
/** A finger that goes farther swipes. */
const SLIP = 48

/**
 * A key that the browser won't click although a finger is on it. It takes half a second's rest for the wish to see a menu,
 * and a slip, as in a glove or while walking, for the wish to scroll: whoever presses so would have to press again.
 */
let held: HTMLElement | null = null
let down: PointerEvent
const keyOf = ({ target }: Event) => (target as Element).closest<HTMLElement>(KEYS)

const scrolls = (place: EventTarget) =>
  place instanceof HTMLElement &&
  /auto|scroll/.test(getComputedStyle(place).overflow) &&
  (place.scrollHeight > place.clientHeight || place.scrollWidth > place.clientWidth)

addEventListener('pointerdown', (event) => {
  down = event
  held = null
})
addEventListener('contextmenu', (event) => {
  // A key that is there to be held says so itself.
  if (event.defaultPrevented || (event as PointerEvent).pointerType !== 'touch') return
  held = keyOf(event)
  if (held) event.preventDefault()
})
// Until the browser takes the finger, the app may turn or drag something with it.
addEventListener('touchmove', ({ cancelable }) => (held = cancelable ? null : held), true)
addEventListener('pointercancel', (event) => {
  held = event.composedPath().some(scrolls) ? null : keyOf(event)
})
addEventListener('touchend', ({ changedTouches: [{ clientX, clientY }] }) => {
  if (!held?.contains(document.elementFromPoint(clientX, clientY))) return
  if (Math.hypot(clientX - down.clientX, clientY - down.clientY) > SLIP) return
  // As with any tap, the cursor leaves its field first, unless the key keeps it there.
  if (held.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true })))
    held.focus()
  held.click()
  held = null
})
