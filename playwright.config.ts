import { defineConfig } from '@playwright/test'
import { needChromium } from './scripts/chromium.mjs'

/** With `LATE` every step waits longer, but none may wait for ever. */
const patience = process.env.LATE ? 3 : 1

export default defineConfig({
  testDir: 'tests',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: '75%',
  forbidOnly: Boolean(process.env.CI),
  timeout: patience * 90_000,
  globalTimeout: patience * 10 * 60_000,
  expect: { timeout: patience * 10_000 },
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
    actionTimeout: patience * 10_000,
    navigationTimeout: 20_000,
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: needChromium(), timeout: 20_000 },
  },
})
