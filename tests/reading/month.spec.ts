import type { Page, Route } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { dialog, downloadBooks, reading, screen, startDownload, tap } from '../steps'

const BOOK = { sheetNo: '019999', sheetName: '月初片区', first: 100000, size: 8 }
/** Ordinary meters, which all stood at 500. */
const values = { preTo: '500', userState: '01:正常', changewater: '0', totalstate: '0', isphoto: 0 }
const customer = (place: number) => `0102${BOOK.first + place}`

/** Reads the first customers of the book, each meter `more` cubic metres above its last reading. */
async function read(page: Page, count: number, more: number) {
  const query = `clientId=${customer(1)}&sheetNo=${BOOK.sheetNo}`
  await page.goto(`/#/pages/data/copyMeterDetail?${query}`)
  for (let place = 1; place <= count; place++) {
    await expect(reading(page)).toContainText(customer(place))
    const previous = await reading(page).locator('.previous dd').innerText()
    const field = reading(page).getByLabel('本期行至')
    await field.fill(String(parseInt(previous) + more + place))
    await field.press('Enter')
  }
}

/** On the upload page, as often as it takes to see all these outcomes. */
async function upload(page: Page, ...outcomes: string[]) {
  await page.goto('/#/pages/data/dataUpload')
  for (const outcome of outcomes) {
    await tap(screen(page, '上传抄表'), '上传抄表')
    await tap(dialog(page, '是否上传已抄表数据'), '确定')
    await expect(page.getByText(outcome, { exact: true })).toBeVisible()
  }
}

interface Packet {
  body: { param: { clientId: string; copyId: number; preTo: string; thisTo: string }[] }
}

test('a month that begins with unsent readings bills every cubic metre once', async ({
  page,
  servers,
}) => {
  test.slow()
  await page.request.post('/demo/books', { data: { ...BOOK, values } })
  await openApp(page)
  await page.evaluate(() => localStorage.setItem('velmora.isAutoCopyMeter', '"2"'))
  await downloadBooks(page, BOOK.sheetName)

  // The new period's tasks are on their way while the reader still reads by the old ones.
  await page.request.post('/demo/period')
  await page.goto('/')
  let arrive = () => {}
  const readMeanwhile = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(
    '**/copy/getCopyData',
    async (route) => {
      const response = await route.fetch()
      await readMeanwhile
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  const asked = page.waitForRequest('**/copy/getCopyData')
  await startDownload(page, BOOK.sheetName)
  await asked
  await read(page, 3, 10)
  await expect.poll(() => sql(page, 'select sum(finished) from tb_task')).toEqual([[3]])
  arrive()
  await expect(page.getByText('有已抄表未上传的抄表数据不能下载')).toBeVisible()

  // The server takes them, but nobody learns of it.
  const loseReply = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  await page.route('**/hv/uploadCopyData', loseReply, { times: 1 })
  await upload(page, '网络异常，请检查网络后重试', '上传成功')
  await downloadBooks(page, BOOK.sheetName)
  await read(page, BOOK.size, 20)
  await expect.poll(() => sql(page, 'select sum(finished) from tb_task')).toEqual([[BOOK.size]])
  await upload(page, '上传成功')

  const packets = (await servers.received('hv/uploadCopyData')) as Packet[]
  const tasks = new Map(packets.flatMap(({ body }) => body.param.map((one) => [one.copyId, one])))
  const meters = new Map<string, { last: number; billed: number }>()
  for (const { clientId, preTo, thisTo } of tasks.values()) {
    const { billed = 0 } = meters.get(clientId) ?? {}
    meters.set(clientId, { last: Number(thisTo), billed: billed + Number(thisTo) - Number(preTo) })
  }
  expect(meters.size).toBe(BOOK.size)
  for (const { last, billed } of meters.values()) expect(500 + billed).toBe(last)
  expect(await sql(page, 'select sum(byyl) from tb_task')).toEqual([[8 * 20 + 36]])
})
