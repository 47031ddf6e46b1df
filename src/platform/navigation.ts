import { ref, shallowReactive, watch, type Component } from 'vue'
import { inForeground, onForeground } from './foreground'
import { addressOf, placeOf, type PageQuery, type Place } from './navigation/address'
import { browserHistory } from './navigation/browserHistory'
import { NavigationError } from './navigation/NavigationError'
import { livePages, topPage } from './navigation/PageStack'
import type { OverPage, Page } from './navigation/page'
import {
  entryOf,
  entryPage,
  homeOf,
  isRegistered,
  load,
  preload,
  register,
  tellMissing,
  type Registry,
} from './navigation/registry'
import { pagesAfter, type Way } from './navigation/stack'
import { giveUpLoading, inTurn, openOnce } from './navigation/turns'

export { NavigationError }
export type { PageQuery }
export { PageStack } from './navigation/PageStack'
export {
  closeOnBackKey,
  onBackKey,
  onPageHide,
  onPageShow,
  usePath,
  useQuery,
  useQueryChange,
  useReturn,
} from './navigation/page'

type Kind = Exclude<Way, 'back'>

const openedHooks: ((path: string) => void)[] = []
const relaunchHooks: (() => void)[] = []
const overAnyPage = shallowReactive<OverPage[]>([])

let lastId = 0

const nowhere: Place = { path: '', query: {} }
/** All pages are on their way out. */
let relaunching = false
/** The page on the screen gives way to one whose address was typed. */
let leaving = false

/** Everything that can fail comes first, so that the current page stays when it does. */
async function prepare(kind: Kind, place: Place, signal?: AbortSignal): Promise<Page> {
  const tab = entryOf(place.path)?.tab ?? false
  if (tab && (kind === 'open' || kind === 'redirect')) throw new NavigationError('tab', place.path)
  if (!tab && kind === 'tab') throw new NavigationError('not a tab', place.path)
  tellMissing(place.path)
  return newPage(place, await load(place.path, signal))
}

function newPage(place: Place, component: Component): Page {
  const tab = entryOf(place.path)?.tab ?? false
  return {
    ...place,
    id: ++lastId,
    depth: 0,
    tab,
    component,
    shown: ref(false),
    over: shallowReactive([]),
    backKey: [],
  }
}

function show(next: Page, way: Way, result?: unknown): void {
  leaving = false
  const left = topPage.value
  const before = livePages.value
  if (left && left !== next) left.shown.value = false
  livePages.value = pagesAfter(before, next, way, left)
  topPage.value = next
  next.shown.value = inForeground()
  document.title = entryOf(next.path)?.title ?? ''

  // The result is for the page that is on the screen now: the one that opened the lowest that left.
  const gone = before.filter((page) => !livePages.value.includes(page))
  gone.sort((a, b) => a.depth - b.depth)
  gone.forEach((page, i) => page.answer?.(i === 0 ? result : undefined))
}

async function open(place: Place, signal?: AbortSignal, answer?: Page['answer']): Promise<void> {
  const page = await prepare('open', place, signal)
  browserHistory.add(addressOf(place))
  showOpened(page, browserHistory.depth(), answer)
}

function showOpened(page: Page, depth: number, answer?: Page['answer']): void {
  show(Object.assign(page, { depth, answer }), 'open')
  for (const run of openedHooks) run(page.path)
}

async function redirect(place: Place, signal: AbortSignal): Promise<void> {
  const page = await prepare('redirect', place, signal)
  await browserHistory.unguard()
  browserHistory.replace(addressOf(place))
  // The new page answers in the place of the one that it replaces.
  const left = topPage.value
  page.answer = left?.answer
  if (left) left.answer = undefined
  show(Object.assign(page, { depth: browserHistory.depth() }), 'redirect')
}

/** Relaunch and tab switch: the page comes to the bottom of the stack. */
async function toBottom(
  kind: 'relaunch' | 'tab',
  place: Place,
  signal?: AbortSignal,
): Promise<void> {
  const fresh = await prepare(kind, place, signal)
  const waiting = livePages.value.find((page) => page.tab && page.path === place.path)
  await browserHistory.toLowest()
  browserHistory.replace(addressOf(place), 0)
  if (kind === 'relaunch') {
    await browserHistory.cutForward() // the forward key would lead to pages of whoever was here before
    relaunching = false
  }
  show((kind === 'tab' && waiting) || fresh, kind)
}

async function back(steps: number, result?: unknown): Promise<void> {
  const depth = browserHistory.depth()
  if (depth > 0) {
    await browserHistory.travel(-Math.min(steps, depth))
    await showCurrentEntry(result)
  } else if (topPage.value && !topPage.value.tab) {
    // Opened by its address or by a relaunch: nothing lies below, yet the arrow must lead somewhere.
    const home = placeOf(homeOf(topPage.value.path))
    await toBottom(entryOf(home.path)?.tab ? 'tab' : 'relaunch', home)
  }
}

/** Shows the page of the browser's entry; after a reload those below the top are made anew. */
async function showCurrentEntry(result?: unknown): Promise<void> {
  const depth = browserHistory.depth()
  const place = placeOf(browserHistory.address())
  const alive = livePages.value.find((page) =>
    page.tab
      ? depth === 0 && page.path === place.path
      : page.depth === depth && addressOf(page) === addressOf(place),
  )
  if (alive && alive === topPage.value) return
  try {
    const page = alive ?? Object.assign(newPage(place, await load(place.path)), { depth })
    show(page, 'back', result)
  } catch (error) {
    if (topPage.value) await browserHistory.travel(topPage.value.depth - depth)
    throw error
  }
}

/** What lies open over the page on the screen, the uppermost last. */
const openOver = () =>
  [...(topPage.value?.over ?? []), ...overAnyPage].filter(({ isOpen }) => isOpen())

async function followUser(): Promise<void> {
  const top = topPage.value
  // The forward key led onto the guard above the lowest page, whose address may be that of another tab.
  if (browserHistory.isGuard()) return guardLowestPage()
  if (!browserHistory.isOurs()) {
    leaving = true
    // What is asked belongs to the page that is left, and would cover the other.
    for (const over of overAnyPage) if (over.isOpen()) over.close()
    return openTyped().finally(() => (leaving = false))
  }
  const depth = browserHistory.depth()
  const left = guarded && !browserHistory.isGuard()
  const uppermost = openOver().at(-1)
  if (top && uppermost && (depth < top.depth || left)) {
    uppermost.close()
    await browserHistory.travel(top.depth - depth)
  } else {
    if (top && depth < top.depth) for (const run of top.backKey) run()
    await showCurrentEntry()
  }
  await guardLowestPage()
}

let guarded = false

/** Below the lowest page there is nothing to go back to: the key would leave the app, whatever lies open. */
async function guardLowestPage(): Promise<void> {
  guarded = browserHistory.depth() === 0 && openOver().length > 0
  if (!guarded) await browserHistory.unguard()
  else if (!browserHistory.isGuard()) browserHistory.guard()
}

/** An address typed by hand got an entry of its own, above the page on the screen. */
async function openTyped(): Promise<void> {
  const place = placeOf(browserHistory.address())
  const isTab = entryOf(place.path)?.tab
  if (isTab || guarded) {
    await browserHistory.travel(-1)
    return isTab ? toBottom('tab', place) : open(place)
  }
  // The page takes over the typed entry: a step back first, as above, could run into the next address that is typed.
  const depth = (topPage.value?.depth ?? 0) + 1
  browserHistory.replace(addressOf(place), depth)
  try {
    showOpened(await prepare('open', place), depth)
  } catch (error) {
    await browserHistory.travel(-1)
    throw error
  }
}

/** For what can lie over every page: the back key closes it before anything of the page itself. */
export function closeOnAnyBackKey(over: OverPage): void {
  overAnyPage.push(over)
  // What opens last lies uppermost.
  const toTop = () => overAnyPage.push(...overAnyPage.splice(overAnyPage.indexOf(over), 1))
  watch(over.isOpen, (now) => now && toTop(), { flush: 'sync' })
}

/** Told at once when a relaunch is asked for, before the pages go. */
export function onRelaunch(run: () => void): void {
  relaunchHooks.push(run)
}

/** Shows the page that the address names, else the entry page, and follows the user from then on. */
export async function startNavigation(pages: Registry): Promise<void> {
  register(pages)
  browserHistory.onMove(() => {
    giveUpLoading()
    inTurn(followUser).catch(console.error)
  })
  onForeground((now) => {
    if (topPage.value) topPage.value.shown.value = now
  })
  await inTurn(async () => {
    try {
      if (!browserHistory.isOurs()) browserHistory.replace(browserHistory.address(), 0)
      await showCurrentEntry()
    } catch {
      await toBottom('relaunch', placeOf(entryPage()))
    }
    await guardLowestPage()
  })
  // What was opened on a higher page may still lie there when the user comes to the lowest.
  watch([topPage, () => openOver().length > 0], () => inTurn(guardLowestPage))
}

/** Moves between pages. A path that isn't registered fails, and the current page stays. */
export const navigation = {
  open(address: string, query?: PageQuery): Promise<void> {
    const place = placeOf(address, query)
    return openOnce(place, (opened) => inTurn((signal) => open(place, signal)).finally(opened))
  },

  /** Settles when the opened page leaves, with what it gave to `back`. */
  openForResult<T>(address: string, query?: PageQuery): Promise<T | undefined> {
    const place = placeOf(address, query)
    return openOnce(
      place,
      (opened) =>
        new Promise<T | undefined>((resolve, reject) => {
          const answer = (result: unknown) => resolve(result as T | undefined)
          inTurn((signal) => open(place, signal, answer))
            .catch(reject)
            .finally(opened)
        }),
    )
  },

  redirect: (address: string, query?: PageQuery): Promise<void> =>
    inTurn((signal) => redirect(placeOf(address, query), signal)),

  relaunch(address: string, query?: PageQuery): Promise<void> {
    giveUpLoading()
    relaunching = true
    for (const run of relaunchHooks) run()
    return inTurn(() =>
      toBottom('relaunch', placeOf(address, query)).finally(() => (relaunching = false)),
    )
  },

  switchTab(address: string): Promise<void> {
    giveUpLoading()
    return inTurn((signal) => toBottom('tab', placeOf(address), signal))
  },

  back(steps = 1, result?: unknown): Promise<void> {
    giveUpLoading()
    return inTurn(() => back(steps, result))
  },

  /** Told after each successful `open`. */
  afterOpen: (hook: (path: string) => void): void => void openedHooks.push(hook),

  isRegistered,
  preload,

  /**
   * The page on the screen. It stays the same object until the user leaves the page: whatever takes long compares the
   * two, and moves and asks nobody who went on.
   */
  current(): Place {
    const page = topPage.value ?? nowhere
    return relaunching || leaving ? nowhere : page
  },
}
