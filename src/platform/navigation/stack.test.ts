import { expect, it } from 'vitest'
import { pagesAfter, type Way } from './stack'

const page = (name: string, depth: number, tab = false) => ({ name, depth, tab })
const home = page('home', 0, true)
const work = page('work', 0, true)
const list = page('list', 1)
const details = page('details', 2)
const form = page('form', 3)
const login = page('login', 0)

it.each<[Way, typeof home, (typeof home)[], string]>([
  ['open', form, [home, work, list, details], 'home work list details form'],
  ['open', list, [home, details], 'home list'],
  ['back', list, [home, work, list, details], 'home work list'],
  ['back', home, [home, work, list, details], 'home work'],
  ['redirect', page('other', 2), [home, list, details], 'home list other'],
  ['redirect', login, [work, home], 'work login'],
  ['tab', work, [home, work, list, details], 'home work'],
  ['tab', work, [login], 'work'],
  ['relaunch', login, [home, work, list], 'login'],
])('%s %j keeps the right pages alive', (way, next, before, after) => {
  const alive = pagesAfter(before, next, way, before.at(-1))
  expect(alive.map(({ name }) => name).join(' ')).toBe(after)
})
