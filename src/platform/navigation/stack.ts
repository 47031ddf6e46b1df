export type Way = 'open' | 'redirect' | 'relaunch' | 'tab' | 'back'

interface Stacked {
  depth: number
  tab: boolean
}

/**
 * The pages that stay alive once `next` is on the screen, `next` among them.
 * Those that stay keep their order: moving a page's element would reload its frames.
 */
export function pagesAfter<T extends Stacked>(pages: T[], next: T, way: Way, left?: T): T[] {
  const stays = (page: T) => {
    if (page === next) return true
    if (way === 'relaunch' || (way === 'redirect' && page === left)) return false
    return page.tab || (way !== 'tab' && page.depth < next.depth)
  }
  return [...pages.filter(stays), ...(pages.includes(next) ? [] : [next])]
}
