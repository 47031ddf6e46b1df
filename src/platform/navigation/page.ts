import { inject, isRef, onBeforeUnmount, onMounted, watch } from 'vue'
import type { Component, InjectionKey, Ref } from 'vue'
import { addressOf, placeOf } from './address'
import type { Place } from './address'
import { browserHistory } from './browserHistory'

/** Something that lies open over a page. `isOpen` must be reactive. */
export interface OverPage {
  isOpen(): boolean
  close(): void
}

/** One page that is alive: the one on the screen, one below it, or a tab that waits. */
export interface Page extends Place {
  id: number
  /** How many pages lie below it. */
  depth: number
  tab: boolean
  component: Component
  /** On the screen, and the app in the foreground. */
  shown: Ref<boolean>
  over: OverPage[]
  backKey: (() => void)[]
  /** Hands the result to the page that opened this one. */
  answer?: (result: unknown) => void
}

export const pageKey: InjectionKey<Page> = Symbol('page')

function thisPage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('Only a page or a component in it can ask for this')
  return page
}

/** The path of the page, whatever covers it. */
export const usePath = (): string => thisPage().path

/** The query of the page, every value as the text that the opener gave. */
export function useQuery<T extends string = string>(): Partial<Record<T, string>> {
  return thisPage().query as Partial<Record<T, string>>
}

/**
 * For a page that goes on to another record by itself: the values with which it comes back after a reload. A
 * phone also ends an app in the background, for instance while its camera is open.
 */
export function useQueryChange(): (values: Record<string, string>) => void {
  const page = thisPage()
  return (values) => {
    // The browser's address belongs to another page as soon as this one is covered or left.
    const shown = addressOf(placeOf(browserHistory.address()))
    if (browserHistory.depth() !== page.depth || shown !== addressOf(page)) return
    Object.assign(page.query, values)
    browserHistory.replace(addressOf(page))
  }
}

/** Runs at first and at every return to the page, also when the app comes to the foreground. */
export function onPageShow(run: () => void): void {
  const { shown } = thisPage()
  onMounted(() => shown.value && run())
  // After rendering: a hidden page has no sizes yet.
  watch(shown, (now) => now && run(), { flush: 'post' })
}

/** Runs once for each time that the page was shown: when it is covered, left, or the app hidden. */
export function onPageHide(run: () => void): void {
  const { shown } = thisPage()
  watch(shown, (now) => !now && run(), { flush: 'sync' })
  onBeforeUnmount(() => shown.value && run())
}

/**
 * For what moves on from the page after long work: it waits while another page covers this one, and for ever if this
 * one is left.
 */
export function useReturn(): () => Promise<void> {
  const { shown } = thisPage()
  return () =>
    new Promise((resolve) => {
      const stop = watch(shown, (now) => {
        if (!now) return
        stop()
        resolve()
      })
      if (!shown.value) return
      stop()
      resolve()
    })
}

/** Told when the user leaves the page by the back key, which had nothing to put away. */
export function onBackKey(run: () => void): void {
  thisPage().backKey.push(run)
}

/** The back key puts away what is open over the page before it leaves the page itself. */
export function closeOnBackKey(open: Ref<boolean> | OverPage): void {
  const { over } = thisPage()
  const entry = isRef(open)
    ? { isOpen: () => open.value, close: () => void (open.value = false) }
    : open
  over.push(entry)
  onBeforeUnmount(() => void over.splice(over.indexOf(entry), 1))
}
