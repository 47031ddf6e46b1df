import { createApp, shallowRef, type Component } from 'vue'
import { closeOnAnyBackKey, onRelaunch } from './navigation'
import { settle } from './settle'

const close = shallowRef<() => void>()

onRelaunch(() => close.value?.())
closeOnAnyBackKey({ isOpen: () => close.value !== undefined, close: () => close.value?.() })

/** The second of two quick taps must not press what has come to the same place. */
const settleAll = () => settle(document.body, 300)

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
    const end: End<T> = (result) => {
      close.value = undefined
      shown.unmount()
      host.remove()
      settleAll()
      cursor?.focus({ preventScroll: true })
      resolve(result)
    }
    const shown = createApp(view, props(end))
    close.value = () => end()
    shown.mount(host)
    settleAll()
  })
}
