import type { Page } from 'playwright-core'
import { downloadBooks, signIn } from '../tests/steps'
import { median, onBuiltPage, slowDown, type Bench } from './measure'

const SMALL = '河东新村' // 400 customers
const LARGE = '五千户'
/** The rows of the tab on the screen; those of the books lie beneath. */
const LIST = '.van-swipe-item:not([inert]) .row-list:has(.row-card)'

/** Milliseconds from the tap on a book until its first customers are painted. */
const timeToOpen = (page: Page, book: string) =>
  page.evaluate(
    (name) =>
      new Promise<number>((painted) => {
        const cards = [...document.querySelectorAll<HTMLElement>('.summary-card')]
        const card = cards.find(({ textContent }) => textContent.includes(name))!
        const tapped = performance.now()
        card.click()
        requestAnimationFrame(function look() {
          const waits = !document.querySelector('.row-card') && performance.now() < tapped + 10_000
          if (waits) return requestAnimationFrame(look)
          requestAnimationFrame(() => painted(performance.now() - tapped))
        })
      }),
    book,
  )

async function back(page: Page) {
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.locator('.row-card').first().waitFor({ state: 'detached' })
}

/** The usual time of several openings, each after a new start of the app if so wished. */
async function opening(page: Page, book: string, { restart = false } = {}): Promise<number> {
  const took: number[] = []
  for (let time = 0; time < 7; time++) {
    if (restart) {
      await page.reload()
      await page.locator('.summary-card').first().waitFor()
      await page.waitForTimeout(500) // until the reader has found his book
    }
    took.push(await timeToOpen(page, book))
    await back(page)
  }
  return median(took)
}

/** Pulls the list down as far as it goes, frame by frame, and tells how many rows the page ever held. */
const scrollToEnd = (page: Page) =>
  page.evaluate(
    (selector) =>
      new Promise<{ took: number; rows: number }>((arrived) => {
        const list = document.querySelector(selector)!
        const started = performance.now()
        let rows = 0
        requestAnimationFrame(function pull() {
          rows = Math.max(rows, list.querySelectorAll('.row-card').length)
          const atEnd = list.scrollTop + list.clientHeight >= list.scrollHeight - 1
          const took = performance.now() - started
          if ((atEnd && list.textContent.includes('没有更多了')) || took > 20_000)
            return arrived({ took, rows })
          list.scrollTop = list.scrollHeight
          requestAnimationFrame(pull)
        })
      }),
    LIST,
  )

/** Scrolls as fast as a thumb flings, on a processor slowed four times, and tells how many frames came late. */
async function lateFrames(page: Page): Promise<number> {
  await slowDown(page)
  const share = await page.evaluate((list) => {
    const speed = 12 // pixels a millisecond: fifteen screens a second
    const frames: number[] = []
    let last = performance.now()
    return new Promise<number>((told) =>
      requestAnimationFrame(function pull(now) {
        frames.push(now - last)
        document.querySelector(list)!.scrollTop += speed * Math.min(now - last, 50)
        last = now
        if (frames.length < 600) return requestAnimationFrame(pull)
        told(frames.filter((took) => took > 50).length / frames.length)
      }),
    )
  }, LIST)
  await slowDown(page, 1)
  return 100 * share
}

/** A reader opens a book on the street and looks for a customer far down in it. */
const lists: Bench = () =>
  onBuiltPage('/demo/health', async (page) => {
    const book = { sheetNo: '019999', sheetName: LARGE, size: 5000, first: 100_000 }
    await page.request.post('/demo/books', { data: book })
    await signIn(page)
    await downloadBooks(page, SMALL, LARGE)
    await page.goto('/#/pages/data/copyMeterInformation')
    await page.locator('.summary-card').first().waitFor()

    const first = await opening(page, LARGE, { restart: true })
    const small = await opening(page, SMALL)
    const large = await opening(page, LARGE)
    await timeToOpen(page, LARGE)
    const late = await lateFrames(page)
    const end = await scrollToEnd(page)
    return [
      {
        name: 'First customers of a book of 5,000',
        value: first,
        unit: 'ms',
        atMost: 100,
      },
      { name: 'The same when opened again', value: large, unit: 'ms', atMost: 100 },
      { name: 'The same of a book of 400', value: small, unit: 'ms', atMost: 100 },
      {
        name: 'Frames over 50 ms while it scrolls fast',
        value: late,
        unit: '%',
        atMost: 1,
      },
      { name: 'Scroll through 5,000 customers', value: end.took, unit: 'ms', atMost: 3000 },
      { name: 'Rows in the page meanwhile', value: end.rows, unit: 'rows', atMost: 60 },
    ]
  })

export default lists
