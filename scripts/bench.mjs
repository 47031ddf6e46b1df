// Measures what must stay quick and small, each figure against its limit: `npm run bench`.
// `npm run bench firstPage` runs that file of bench/ alone.
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { resolve } from 'node:path'
import { installDependencies } from './dependencies.mjs'

const [only = ''] = process.argv.slice(2)

installDependencies()
const build = ['--no-install', 'vite', 'build', '--mode', 'test', '--logLevel', 'warn']
const { status } = spawnSync('npx', build, {
  stdio: 'inherit',
  shell: process.platform === 'win32',
  timeout: 120_000,
})
if (status !== 0) process.exit(1)

const { runnerImport } = await import('vite')
const files = readdirSync('bench').filter(
  (file) => file.endsWith('.bench.ts') && file.includes(only),
)
let missed = 0
for (const file of files.sort()) {
  const { module } = await runnerImport(`./bench/${file}`, {
    resolve: { alias: { '@': resolve('src') } },
  })
  for (const measure of await module.default()) print(measure)
}
process.exit(missed ? 1 : 0)

function print({ name, value, unit, atMost }) {
  const holds = atMost === undefined || value <= atMost
  if (!holds) missed++
  const limit = atMost === undefined ? '' : `at most ${atMost} ${unit}`
  const verdict = atMost === undefined ? '' : holds ? 'pass' : 'FAIL'
  const figure = `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`
  console.log(`${name.padEnd(44)}${figure.padStart(10)}   ${limit.padEnd(18)}${verdict}`.trimEnd())
}
