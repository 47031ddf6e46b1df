// All checks in the order of their price; the first one that fails ends the run: `npm test`.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { needChromium } from './chromium.mjs'
import { installDependencies } from './dependencies.mjs'

const minute = 60_000
const reports = { unit: '.cache/unit.json', journeys: '.cache/journeys.json' }
/** The limits end what hangs. A busy machine takes several times as long as a quiet one, and fails no run by it. */
const steps = [
  { name: 'Types', command: 'vue-tsc --build', limit: 5 * minute },
  { name: 'Lint', command: 'eslint .', limit: 5 * minute },
  { name: 'Format', command: 'prettier --check --log-level warn .', limit: 5 * minute },
  {
    name: 'Unit tests',
    command: `vitest run --reporter=default --reporter=json --outputFile.json=${reports.unit}`,
    limit: 10 * minute,
  },
  { name: 'Build', command: 'vite build --mode test --logLevel warn', limit: 5 * minute },
  // As long as playwright.config.ts gives it.
  { name: 'Journeys', command: 'playwright test', limit: 10 * minute },
]

installDependencies()
process.env.CHROMIUM = needChromium()
for (const report of Object.values(reports)) rmSync(report, { force: true })

const failed = steps.find((step) => !passes(step))
if (Object.values(reports).some(existsSync)) console.log(`\n${closingLine()}`)
if (failed) {
  console.error(`${failed.name} failed`)
  process.exit(1)
}

function passes({ name, command, limit }) {
  const began = Date.now()
  console.log(`\n== ${name}`)
  const [tool, ...words] = command.split(' ')
  const { status, signal } = spawnSync('npx', ['--no-install', tool, ...words], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    timeout: limit,
  })
  if (signal) console.error(`${name} took longer than ${limit / minute} minutes`)
  console.log(`${name}: ${((Date.now() - began) / 1000).toFixed(1)} s`)
  return status === 0
}

function closingLine() {
  const unit = read(reports.unit)
  const journeys = read(reports.journeys)?.stats
  const sum = (...counts) => counts.reduce((total, count) => total + (count ?? 0), 0)
  const passed = sum(unit?.numPassedTests, journeys?.expected, journeys?.flaky)
  const failed = sum(unit?.numFailedTests, journeys?.unexpected)
  const skipped = sum(unit?.numPendingTests, unit?.numTodoTests, journeys?.skipped)
  const again = journeys?.flaky ? ` (${journeys.flaky} only at the second try)` : ''
  return `${passed} passed${again}, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`
}

function read(report) {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    return undefined
  }
}
