const texts = {
  unknown: 'No such page',
  tab: 'A tab page is shown by a tab switch or a relaunch',
  'not a tab': 'Not a tab page',
  'not loaded': "The page's file could not be loaded",
  left: 'The user went elsewhere while the page was loading',
}

export class NavigationError extends Error {
  readonly reason: keyof typeof texts

  constructor(reason: keyof typeof texts, path: string, cause?: unknown) {
    super(`${texts[reason]}: ${path}`, { cause })
    this.name = 'NavigationError'
    this.reason = reason
  }
}
