import type { Page } from 'playwright-core'
import { onBuiltPage, slowDown, type Bench } from './measure'
import { BYTES_PER_SECOND, slowLine } from './slowLine'

/** Milliseconds until the app lies on the phone, and starts without a network. */
const timeToOfflineCopy = (page: Page) =>
  page.evaluate(async () => {
    while (!(await navigator.serviceWorker.getRegistration())?.active)
      await new Promise((go) => setTimeout(go, 100))
    return performance.now()
  })

/** What somebody waits for who opens the app for the first time, out in the field. */
const newPhone: Bench = () =>
  onBuiltPage(
    '/demo/health',
    async (page) => {
      await slowDown(page)
      const line = await slowLine(page.url())
      try {
        await page.goto(line.address, { waitUntil: 'commit' })
        await page.getByPlaceholder('账号').waitFor()
        const login = await page.evaluate(() => performance.now())
        const copy = await timeToOfflineCopy(page)
        const needed = (line.carried() / BYTES_PER_SECOND) * 1000
        return [
          { name: 'Login page on a new phone', value: login / 1000, unit: 's', atMost: 7.5 },
          { name: 'Ready for starts without a network', value: copy / 1000, unit: 's' },
          {
            name: 'The same for each second of its bytes',
            value: copy / needed,
            unit: 's',
            atMost: 1.25,
          },
        ]
      } finally {
        line.close()
      }
    },
    { serviceWorkers: 'allow' },
  )

export default newPhone
