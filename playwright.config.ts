import { defineConfig } from '@playwright/test'
import { needChromium } from './scripts/chromium.mjs'

/** Long enough for a machine that does other things, too; with `LATE` every step takes longer still. */
const patience = process.env.LATE ? 2 : 1

export default defineConfig({
  testDir: 'tests',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: '75%',
  forbidOnly: Boolean(process.env.CI),
  timeout: patience * 3 * 60_000,
  retries: 1, // told at the end of `npm test`: such a journey, or what it tries, has a race
  globalTimeout: (process.env.LATE ? 3 : 1) * 10 * 60_000,
  expect: { timeout: patience * 30_000 },
  reporter: [['list'], ['json', { outputFile: '.cache/journeys.json' }]],
  use: {
    viewport: { width: 412, height: 915 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    // Keeping the whole app on the phone costs each test seconds: only those without a network allow it.
    serviceWorkers: 'block',
    permissions: ['geolocation'],
    geolocation: { latitude: 31.2304, longitude: 121.4737 },
    actionTimeout: patience * 30_000,
    navigationTimeout: 40_000,
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: needChromium(), timeout: 20_000 },
  },
})
