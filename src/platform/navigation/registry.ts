import { markRaw, type Component } from 'vue'
import { NavigationError } from './NavigationError'

export interface Registry {
  pages: readonly { path: string; title: string; tab: boolean }[]
  /** What loads the page's file, or undefined while the page has none. */
  file(path: string): (() => Promise<Component>) | undefined
  entryPage: string
  /** Where the way back from a page ends, if not there. */
  homeOf?(path: string): string | undefined
  /** Both tell the user, whose tap would otherwise do nothing; the caller is told as well. */
  missing?(path: string): void
  loadFailed?(path: string): void
}

let registry: Registry = { pages: [], file: () => undefined, entryPage: '/' }
export const register = (pages: Registry): void => void (registry = pages)
export const entryPage = (): string => registry.entryPage
export const homeOf = (path: string): string => registry.homeOf?.(path) ?? registry.entryPage

export const entryOf = (path: string) => registry.pages.find((page) => page.path === path)

const aborted = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener('abort', reject, { once: true }))

export async function load(path: string, signal?: AbortSignal): Promise<Component> {
  const file = entryOf(path) && registry.file(path)
  if (!file) throw new NavigationError('unknown', path)
  try {
    signal?.throwIfAborted()
    return markRaw(await (signal ? Promise.race([file(), aborted(signal)]) : file()))
  } catch (cause) {
    if (signal?.aborted) throw new NavigationError('left', path)
    registry.loadFailed?.(path)
    throw new NavigationError('not loaded', path, cause)
  }
}

/** Whether the path can be opened: listed, and its page built. */
export const isRegistered = (path: string): boolean =>
  entryOf(path) !== undefined && registry.file(path) !== undefined

export function tellMissing(path: string): void {
  if (!isRegistered(path)) registry.missing?.(path)
}

/** Fetches the file of a page that will probably be opened next, so that it comes at once. */
export function preload(path: string): void {
  registry
    .file(path)?.()
    .catch(() => {
      // Opening the page tries again and tells.
    })
}
