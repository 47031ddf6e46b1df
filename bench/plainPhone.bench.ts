import type { Page } from 'playwright-core'
import { downloadBooks, downloadCodes, signIn } from '../tests/steps'
import { median, onBuiltPage, slowDown, type Bench } from './measure'

/** An address without the app. */
const elsewhere = '/demo/health'

/** Milliseconds from the tap on a customer until his reading can be typed. */
const timeToTyping = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((ready) => {
        const tapped = performance.now()
        document.querySelector<HTMLElement>('.van-swipe-item:not([inert]) .row-card')!.click()
        requestAnimationFrame(function look() {
          const input = document.querySelector<HTMLInputElement>('.reading-page input')
          const isReady = input && !input.disabled && input.offsetParent
          if (!isReady && performance.now() < tapped + 10_000) return requestAnimationFrame(look)
          requestAnimationFrame(() => ready(performance.now() - tapped))
        })
      }),
  )

/** Notes at every start of the app when the home tab's entries can be tapped. */
const noteHome = () => {
  requestAnimationFrame(function look() {
    if (!document.body?.textContent.includes('表册信息')) return requestAnimationFrame(look)
    requestAnimationFrame(() => performance.mark('home'))
  })
}

/** Milliseconds that a start of the app took. */
async function timeToHome(page: Page): Promise<number> {
  await page.reload()
  await page.waitForTimeout(1000) // what asks the page while it starts makes it slower
  const home = await page.waitForFunction(() => performance.getEntriesByName('home')[0]?.startTime)
  return (await home.jsonValue())!
}

async function often(measure: () => Promise<number>): Promise<number> {
  const took: number[] = []
  for (let time = 0; time < 5; time++) took.push(await measure())
  return median(took)
}

/** What a reader waits for on a plain phone: the first customer of his walk, and the app in a cellar. */
const plainPhone: Bench = () =>
  onBuiltPage(
    elsewhere,
    async (page) => {
      await signIn(page)
      await downloadCodes(page)
      await downloadBooks(page, '河东新村')
      await page.evaluate(() => navigator.serviceWorker.ready)
      await slowDown(page)

      const typing = await often(async () => {
        await page.goto(elsewhere)
        await page.goto('/#/pages/data/copyMeterList?sheetNo=010218')
        await page.locator('.row-card').first().waitFor()
        await page.waitForTimeout(1500) // the reader looks for his customer
        return timeToTyping(page)
      })
      await page.addInitScript(noteHome)
      await page.goto('/')
      await page.context().setOffline(true)
      const home = await often(() => timeToHome(page))
      return [
        {
          name: 'From the tap on a customer until he can be typed',
          value: typing,
          unit: 'ms',
          atMost: 300,
        },
        { name: 'Start without a network', value: home, unit: 'ms', atMost: 500 },
      ]
    },
    { serviceWorkers: 'allow' },
  )

export default plainPhone
