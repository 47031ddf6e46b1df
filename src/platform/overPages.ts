import { createApp, shallowRef, type Component } from 'vue'
import { closeOnAnyBackKey, onRelaunch } from './navigation'

const close = shallowRef<() => void>()

onRelaunch(() => close.value?.())
closeOnAnyBackKey({ isOpen: () => close.value !== undefined, close: () => close.value?.() })

/** The second of two quick taps must not press what has come to the same place. */
function cover(place: string) {
  const cover = document.body.appendChild(document.createElement('div'))
  cover.style.cssText = `position: fixed; z-index: 1000; ${place}`
  setTimeout(() => cover.remove(), 300)
}

type End<T> = (result?: T | Promise<T | undefined>) => void

/** Shows a view over every page until it calls `end`. The back key and the next such view end it without a result. */
export function showOver<T>(
  view: Component,
  props: (end: End<T>) => Record<string, unknown>,
): Promise<T | undefined> {
  close.value?.()
  const cursor = document.activeElement as HTMLElement | null
  cursor?.blur() // the phone's keyboard would cover the view
  return new Promise((resolve) => {
    const host = document.body.appendChild(document.createElement('div'))
    let finger: PointerEvent | undefined
    host.addEventListener('pointerdown', (event) => (finger = event))
    const end: End<T> = (result) => {
      close.value = undefined
      shown.unmount()
      host.remove()
      // Only there: a digit that a quick thumb types after a photo would be missing in the figure.
      if (finger) cover(`left: ${finger.x - 40}px; top: ${finger.y - 40}px; padding: 40px`)
      cursor?.focus({ preventScroll: true })
      resolve(result)
    }
    const shown = createApp(view, props(end))
    close.value = () => end()
    shown.mount(host)
    cover('inset: 0')
  })
}
