import { expect, it } from 'vitest'
import { ownMenus } from './features/portal/menus/ownMenus'
import { pageFile, pages } from './pages'

it('lists each page once, and every page that is built among them', () => {
  expect(new Set(pages.map(({ path }) => path)).size).toBe(pages.length)
  const built = Object.keys(import.meta.glob('./pages/**/*.vue'))
  const reachable = pages.filter(({ path }) => pageFile(path)).map(({ path }) => `.${path}.vue`)
  expect(reachable.toSorted()).toEqual(built.toSorted())
})

it('has every page that the code names', () => {
  const sources = import.meta.glob<string>(['./**/*.{ts,vue}', '!./**/*.test.ts'], {
    eager: true,
    query: '?raw',
    import: 'default',
  })
  const unknown = Object.entries(sources).flatMap(([file, source]) =>
    // Some names are only the beginning of a path.
    [...source.matchAll(/['`](\/pages\/[\w/]*)/g)]
      .filter(([, named]) => !pages.some(({ path }) => path.startsWith(named)))
      .map(([, named]) => `${file}: ${named}`),
  )
  expect(unknown).toEqual([])
})

it('has every page that the app offers where no platform does', () => {
  const named = (menus = ownMenus(() => true)) =>
    menus.flatMap(({ menus }) => menus.map(({ menuUrl }) => menuUrl.split('?')[0]))
  expect(named().filter((path) => !pageFile(path))).toEqual([])
  expect(named(ownMenus(() => false))).toHaveLength(14)
})
