import { expect, it } from 'vitest'
import { pageFile, pages } from './pages'

it('lists each page once, and every page that is built among them', () => {
  expect(new Set(pages.map(({ path }) => path)).size).toBe(pages.length)
  const built = Object.keys(import.meta.glob('./pages/**/*.vue'))
  const reachable = pages.filter(({ path }) => pageFile(path)).map(({ path }) => `.${path}.vue`)
  expect(reachable.toSorted()).toEqual(built.toSorted())
})
