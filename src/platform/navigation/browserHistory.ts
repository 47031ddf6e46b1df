interface Entry {
  /** How many entries of the app lie below. The entry keeps it over a reload. */
  depth: number
  /** It only takes the back key for what lies open over the lowest page. */
  guard?: boolean
}

const entry = () => history.state as Entry | null
const depth = () => entry()?.depth ?? 0

let travelling: (() => void) | undefined

/**
 * The browser's history as the stack needs it: each entry holds one page's address behind "#".
 * The system's back key moves in it, so it must always mirror the stack.
 */
export const browserHistory = {
  depth,

  /** False for an address that was typed: the browser made that entry. */
  isOurs: () => entry() !== null,

  address: () => location.hash.slice(1),

  isGuard: () => entry()?.guard === true,

  guard(): void {
    history.pushState({ depth: depth(), guard: true } satisfies Entry, '', location.hash)
  },

  async unguard(): Promise<void> {
    if (browserHistory.isGuard()) await browserHistory.travel(-1)
  },

  /** To the entry of the lowest page. */
  async toLowest(): Promise<void> {
    await browserHistory.unguard()
    await browserHistory.travel(-depth())
  },

  /** Only a new entry makes the browser forget those that lie forward. */
  async cutForward(): Promise<void> {
    browserHistory.guard()
    await browserHistory.unguard()
  },

  /** A page that is opened from under a guard takes its place. */
  add(address: string): void {
    const next: Entry = { depth: depth() + 1 }
    if (browserHistory.isGuard()) history.replaceState(next, '', `#${address}`)
    else history.pushState(next, '', `#${address}`)
  },

  replace(address: string, to = depth()): void {
    history.replaceState({ depth: to } satisfies Entry, '', `#${address}`)
  },

  /** Moves over the entries without telling the listener; settles when the browser is there. */
  async travel(steps: number): Promise<void> {
    if (!steps) return
    await new Promise<void>((arrived) => {
      travelling = arrived
      go(steps)
      // A browser that has dropped the entries says nothing at all.
      setTimeout(arrived, 1000)
    })
    travelling = undefined
  },

  /** The user moved: back key, gesture, or an address typed by hand. */
  onMove(run: () => void): void {
    addEventListener('popstate', () => {
      const wasOurMove = Boolean(travelling)
      travelling?.()
      // An address that is typed on the way ends the journey there.
      if (!wasOurMove || !browserHistory.isOurs()) run()
    })
  },
}

/** Framed pages have entries of their own between ours, which a plain step back would stop at. */
function go(steps: number): void {
  const index = window.navigation?.currentEntry?.index ?? -1
  const target = index < 0 ? undefined : window.navigation.entries()[index + steps]
  if (!target) return history.go(steps)
  const { committed, finished } = window.navigation.traverseTo(target.key)
  Promise.all([committed, finished]).catch(() => {}) // the entry on which we end up tells enough
}
