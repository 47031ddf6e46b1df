const KEYS = 'button, [role=button], [role=checkbox], [role=switch]'
/** A finger that goes farther swipes. */
const SLIP = 48

/**
 * A key that the browser won't click although a finger is on it. It takes half a second's rest for the wish to see a menu,
 * and a slip, as in a glove or while walking, for the wish to scroll: whoever presses so would have to press again.
 *
 * Vant's popups need `:lock-scroll="false"`: their lock hides that a finger slips, and nothing scrolls under them anyway.
 */
let held: HTMLElement | null = null
let down = new PointerEvent('pointerdown')
let hasSlipped = false
const keyOf = ({ target }: Event) => (target as Element).closest<HTMLElement>(KEYS)

/**
 * Whether a finger that goes sideways, or up and down, moves what is here. What lies over a page doesn't scroll with it;
 * where two fingers have made the screen larger, all of it moves.
 */
function scrolls(place: Element | null, sideways: boolean): boolean {
  if (!place) return visualViewport!.scale > 1
  const { overflowX, overflowY, position } = getComputedStyle(place)
  const isLarger = sideways
    ? place.scrollWidth > place.clientWidth
    : place.scrollHeight > place.clientHeight
  if (isLarger && /auto|scroll/.test(sideways ? overflowX : overflowY)) return true
  return scrolls(position === 'fixed' ? null : place.parentElement, sideways)
}

addEventListener('pointerdown', (event) => {
  down = event
  held = null
  hasSlipped = false
})
addEventListener('contextmenu', (event) => {
  // A key that is there to be held says so itself.
  if (event.defaultPrevented || down.pointerType !== 'touch') return
  held = keyOf(event)
  if (held) event.preventDefault()
})
/** Until the browser takes the finger, the app may turn or drag something with it. */
function letGo({ cancelable }: Event) {
  // Older browsers leave a move cancelable after that, too, where nothing scrolls.
  if (cancelable && !hasSlipped) held = null
}
addEventListener('touchmove', letGo, true)
addEventListener('pointercancel', (event) => {
  held = keyOf(event)
  hasSlipped = true
})
addEventListener('touchend', ({ changedTouches: [{ clientX, clientY }] }) => {
  if (!held?.contains(document.elementFromPoint(clientX, clientY))) return
  const [x, y] = [Math.abs(clientX - down.clientX), Math.abs(clientY - down.clientY)]
  if (Math.hypot(x, y) > SLIP || (hasSlipped && scrolls(held, x > 2 * y))) return
  // As with any tap, the cursor leaves its field first, unless the key keeps it there.
  if (held.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true })))
    held.focus()
  held.click()
  held = null
})
