/*
 * Sends the requests of the wire tables to the demo servers and expects that none is refused. Each
 * table is one test case, and those of business and workflow run a second time with encryption on.
 * Two more tests check that no api module lacks a table and that both sides hold the same login
 * key.
 */
import { expect, it } from 'vitest'
import { signedInApp } from './app.fake'
import { loginKey } from './cipher'

/**
 * Without the eager option the values are functions, so a module loads only when its test calls
 * for it.
 */
const wires = import.meta.glob<Table>('./*/*.wire.ts', { import: 'default' })
const modules = import.meta.glob<object>(['../src/api/*.ts', '!**/*.test.ts'])

const { encrypting } = signedInApp()

const files = Object.keys(wires)
const ofBusiness = files.filter((file) => /^\.\/(business|workflow)\//.test(file))

it.each([
  ...files.map((file) => [file, 'as it is'] as const),
  ...ofBusiness.map((file) => [file, 'sealed'] as const),
])('%s: is taken in the form in which the app sends it, %s', async (file, form) => {
  if (form === 'sealed') await encrypting()
  const refused: unknown[] = []
  // One after another, never in parallel, because later requests may need what earlier ones left
  // on the server. Complaints are gathered so that a failure shows them all.
  for (const [name, send] of requestsIn(await wires[file]())) {
    // A rejection becomes its text; an accepted reply gives undefined.
    const complaint = await send().then(refusal, String)
    if (complaint) refused.push([name, complaint])
  }
  expect(refused).toEqual([])
})

type Table = { [name: string]: (() => Promise<unknown>) | Table }

/**
 * Flattens nested tables in the order written, keeping the inner name only: inBound.stage is
 * reported as "stage".
 */
const requestsIn = (table: Table): [string, () => Promise<unknown>][] =>
  Object.entries(table).flatMap(([name, entry]) =>
    typeof entry === 'function' ? [[name, entry]] : requestsIn(entry),
  )

/** Some modules hand on the envelope, some the whole reply, some only what it carries. */
function refusal(reply: unknown): unknown {
  // Object() turns null and undefined into an empty object, so a reply without these fields counts
  // as accepted. The code may be the text "200", but statusCode must be a number.
  const { code = 200, statusCode = 200, refused = [] } = Object(reply)
  if (Number(code) !== 200 || statusCode !== 200 || refused.length) return reply
}

it('leaves out no module', async () => {
  const wired = Object.keys(wires).map((file) => file.replace(/.*\/(.*)\.wire\.ts/, '$1'))
  const left: string[] = []
  for (const [file, load] of Object.entries(modules)) {
    const name = file.replace(/.*\/(.*)\.ts/, '$1')
    // A module that exports only types has no keys at run time and needs no table.
    if (!wired.includes(name) && Object.keys(await load()).length) left.push(name)
  }
  expect(left).toEqual([])
})

it('shares the key of the login packet with the app', async () => {
  const { settings } = await import('@/config/settings')
  expect(loginKey).toBe(settings.loginKey)
})
