import type { Page } from 'playwright-core'
import { downloadCodes, signIn } from '../tests/steps'
import { median, onBuiltPage, type Bench } from './measure'

const BILLS = 1000
const FIELDS = 80
const APP = '/?on=isShowAgency'

/** A survey has as many fields as the largest form of a utility, of every kind in turn. */
const widen = (page: Page) =>
  page.route('**/getTaskDetail', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const [step] = reply.data
    if (step.stepname === '现场查勘') {
      const kinds = ['text', 'number', 'date', 'select', 'dbleselect', 'textarea', 'phone', 'photo']
      const start = { isrd: '0', ishidden: '0', isblank: '1', datarule: 'caliber' }
      step.data = Array.from({ length: FIELDS }, (_, at) => ({
        ...{ ...start, columncode: `c${at}`, columnname: `第${at}栏` },
        columntype: kinds[at % kinds.length],
      }))
    }
    await route.fulfill({ response, json: reply })
  })

/** Milliseconds from a tap until so many elements are painted on the page that it opens. */
const timeTo = (page: Page, button: string, wanted: string, count: number) =>
  page.evaluate(
    async ([button, wanted, count]) => {
      const frame = () => new Promise(requestAnimationFrame)
      const buttons = [...document.querySelectorAll<HTMLElement>('button')]
      const tapped = performance.now()
      buttons.find(({ textContent }) => textContent.trim() === button)!.click()
      const isThere = () => document.querySelectorAll(wanted).length >= count
      while (!isThere() && performance.now() < tapped + 10_000) await frame()
      await frame()
      return performance.now() - tapped
    },
    [button, wanted, count] as const,
  )

/** The usual time of several openings. */
async function opening(page: Page, ...what: [button: string, wanted: string, count: number]) {
  const took: number[] = []
  for (let time = 0; time < 7; time++) {
    took.push(await timeTo(page, ...what))
    await page.getByRole('button', { name: '返回' }).last().click()
    await page.locator(what[1]).first().waitFor({ state: 'detached' })
    // A form takes a tap that comes sooner for a second one of the same.
    await page.waitForTimeout(1000)
  }
  return median(took)
}

/** Somebody who works without a network all day has many bills, some with long forms. */
const bills: Bench = () =>
  onBuiltPage('/demo/health', async (page) => {
    await page.request.post('/demo/bills', { data: { count: BILLS - 35, handler: '1001' } })
    await widen(page)
    await signIn(page)
    await downloadCodes(page)
    await page.goto(`${APP}#/pages/data/datalist`)
    await page.getByRole('tab', { name: `待办(${BILLS})` }).waitFor({ timeout: 300_000 })

    await page.goto(`${APP}&again#/pages/newPages/business/index`)
    await page.getByRole('button', { name: '待办任务' }).first().waitFor()
    const list = await opening(page, '待办任务', '.row-card', 5)
    await timeTo(page, '待办任务', '.row-card', 5)
    await page.locator('.row-card').filter({ hasText: '现场查勘' }).first().click()
    await page.getByText('流程记录').waitFor()
    const form = await opening(page, '处理', '.form-field', FIELDS)
    return [
      { name: 'A list of 1,000 bills on the phone', value: list, unit: 'ms', atMost: 200 },
      { name: 'A form of 80 fields', value: form, unit: 'ms', atMost: 200 },
    ]
  })

export default bills
