import type { Page } from 'playwright-core'
import { downloadBooks, signIn } from '../tests/steps'
import { median, onBuiltPage, type Bench } from './measure'

const SMALL = { sheetNo: '019998', sheetName: '五十户', size: 50, first: 100_000 }
const LARGE = { sheetNo: '019999', sheetName: '五千户', size: 5000, first: 200_000 }
/** Nothing about these customers makes a save stop. */
const values = { isphoto: 0, userState: '01:正常' }

/** Milliseconds from the tap on save until the next customer stands there, his reading still to be typed. */
const timeToNext = (page: Page) =>
  page.evaluate(async () => {
    const screen = [...document.querySelectorAll('.reading-page')].at(-1)!
    const field = screen.querySelector('input')!
    const press = (name: string) =>
      [...screen.querySelectorAll('button')]
        .find((key) => key.textContent?.trim() === name)!
        .click()
    const frame = () => new Promise(requestAnimationFrame)
    const customer = () => /\d{10}/.exec(screen.textContent!)![0]

    const previous = /上期行至\D*(\d+)/.exec(screen.textContent!)![1]
    for (const digit of String(Number(previous) + 7)) {
      press(digit)
      await frame()
    }
    const read = customer()
    const saved = performance.now()
    const next = new Promise<void>((came) => {
      const observer = new MutationObserver(() => {
        if (customer() === read || field.value) return
        observer.disconnect()
        came()
      })
      const changes = { subtree: true, childList: true, characterData: true, attributes: true }
      observer.observe(screen, changes)
    })
    press('保存')
    await next
    return performance.now() - saved
  })

/** Reads customers one after the other, as a reader with auto-advance does. */
async function walk(page: Page, { sheetNo, first }: typeof SMALL, customers: number) {
  const clientId = `0102${first + 1}`
  await page.goto(`/#/pages/data/copyMeterDetail?clientId=${clientId}&sheetNo=${sheetNo}`)
  await page.locator('.reading-page').getByText(clientId).waitFor()
  const took: number[] = []
  for (let count = 0; count < customers; count++) took.push(await timeToNext(page))
  return took
}

/** A plain phone, whose processor is that much slower. */
async function slowDown(page: Page, times: number) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: times })
}

/** Milliseconds from the tap on a customer until his reading can be typed. */
const timeToType = (page: Page) =>
  page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame)
    const tapped = performance.now()
    document.querySelector<HTMLElement>('.van-swipe .row-card')!.click()
    while (!document.activeElement?.matches('.reading-page input')) await frame()
    await frame()
    return performance.now() - tapped
  })

/** Opens customers from their list, the first of them just after the app has started. */
async function openCustomers(page: Page, { sheetNo }: typeof SMALL) {
  await page.goto(`/?list#/pages/data/copyMeterList?sheetNo=${sheetNo}`)
  const took: number[] = []
  for (let time = 0; time < 7; time++) {
    await page.reload()
    await page.locator('.van-swipe .row-card').first().waitFor()
    await page.waitForTimeout(1500) // until the reader has found him
    took.push(await timeToType(page))
    await page.getByRole('button', { name: '返回' }).last().click()
    await page.waitForTimeout(300)
  }
  return took
}

/** From one meter to the next, five hundred times a day. */
const reading: Bench = () =>
  onBuiltPage('/demo/health', async (page) => {
    for (const book of [SMALL, LARGE])
      await page.request.post('/demo/books', { data: { ...book, values } })
    await page.context().grantPermissions(['geolocation'])
    await page.context().setGeolocation({ latitude: 31.2304, longitude: 121.4737 })
    await signIn(page)
    await downloadBooks(page, SMALL.sheetName, LARGE.sheetName)
    await page.evaluate(() => localStorage.setItem('velmora.isAutoCopyMeter', '"2"'))

    await slowDown(page, 4)
    const opened = await openCustomers(page, SMALL)
    await slowDown(page, 1)

    const small = await walk(page, SMALL, 30)
    const large = await walk(page, LARGE, 30)
    const name = 'From a save to the next customer'
    return [
      {
        name: 'From a tap on a customer to typing, plain phone',
        value: median(opened),
        unit: 'ms',
        atMost: 300,
      },
      { name: `${name}, book of 5,000`, value: median(large), unit: 'ms', atMost: 150 },
      { name: `${name}, book of 50`, value: median(small), unit: 'ms', atMost: 150 },
      {
        // The quickest of each: whatever else the machine does makes no difference then.
        name: 'A book of 5,000 takes longer by',
        value: Math.max(0, Math.min(...large) - Math.min(...small)),
        unit: 'ms',
        atMost: 10,
      },
    ]
  })

export default reading
