const clocks = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

/**
 * What has just come to a place takes no tap for so many ms: the finger meant what stood here before. Not by `animate`:
 * Chromium may bring back the styles of an earlier lock with it, and what was `inert` then would take no tap any more.
 */
export function settle(element: HTMLElement, ms: number): void {
  clearTimeout(clocks.get(element))
  element.style.pointerEvents = 'none'
  clocks.set(
    element,
    setTimeout(() => (element.style.pointerEvents = ''), ms),
  )
}
