import type { Page, Route } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { dialog, downloadBooks, reading, screen, startDownload, takePhone, tap } from '../steps'

/** Ordinary meters, which all stood at 500. The fifth is the main meter of the fourth, and waits for its reading. */
const values = { preTo: '500', userState: '01:正常', changewater: '0', isphoto: 0 }
const BOOK = { sheetNo: '019998', sheetName: '两月片区', first: 200000, size: 6, values }
const NEXT_BOOK = { sheetNo: '019997', sheetName: '下一片区', first: 300000, size: 2, values }
const customer = (place: number) => `0102${BOOK.first + place}`

interface Reading {
  clientId: string
  copyMon: string
  preTo: string
  thisTo: string
}

/** The readings that the server took, in order: it names those that it didn't. */
function noteTaken(page: Page): Reading[] {
  const taken: Reading[] = []
  page.on('response', async (response) => {
    if (!response.url().includes('hv/uploadCopyData')) return
    const { code, data = [] } = await response.json()
    const refused = data.map((each: string | { hh: string }) =>
      typeof each === 'string' ? each : each.hh,
    )
    const { param } = response.request().postDataJSON() as { param: Reading[] }
    if (code === 200) taken.push(...param.filter(({ clientId }) => !refused.includes(clientId)))
  })
  return taken
}

async function upload(page: Page, outcome: string) {
  // Another page of the same name would cover the one that is there.
  if (!page.url().endsWith('dataUpload')) await page.goto('/#/pages/data/dataUpload')
  await tap(screen(page, '上传抄表'), '上传抄表')
  await tap(dialog(page, '是否上传已抄表数据'), '确定')
  await expect(page.getByText(outcome).first()).toBeVisible()
  const told = dialog(page, outcome)
  if (await told.isVisible()) await tap(told, '确定')
}

test('each reading of two months reaches the server once, for its own month', async ({
  page,
  servers,
}) => {
  test.slow()
  for (const data of [BOOK, NEXT_BOOK]) await page.request.post('/demo/books', { data })
  await openApp(page)
  const taken = noteTaken(page)
  const read: string[] = []
  let month = ''

  /** By the screen that is opened for a customer of the book. */
  async function readMeter(place: number, meter: number) {
    const query = `clientId=${customer(place)}&sheetNo=${BOOK.sheetNo}`
    await page.goto(`/#/pages/data/copyMeterDetail?${query}`)
    await expect(reading(page)).toContainText(customer(place))
    const field = reading(page).getByLabel('本期行至')
    await field.fill(String(meter))
    await field.press('Enter')
    const saved = 'select thisTO from tb_task where clientId = ? and scantime = ? and finished = 1'
    await expect.poll(() => sql(page, saved, customer(place), month)).toEqual([[String(meter)]])
    read.push(`${month} ${customer(place)} ${meter}`)
  }
  const periodOnPhone = async () =>
    String((await sql(page, 'select max(scantime) from tb_task'))[0])

  await downloadBooks(page, BOOK.sheetName)
  month = await periodOnPhone()
  await readMeter(1, 511)
  await readMeter(5, 551)
  const busy = { code: 500, msg: '系统繁忙，请稍后重试' }
  await servers.fail('hv/uploadCopyData', busy, busy, busy)
  await upload(page, '系统繁忙')
  await upload(page, `总表户号未上传,户号:'${customer(5)}'`)

  // Within the month a main meter that waits holds up no other book.
  await downloadBooks(page, NEXT_BOOK.sheetName)
  await readMeter(2, 521)
  await readMeter(4, 541)
  const closed = { refuse: [customer(2)], hh: true }
  await servers.fail('hv/uploadCopyData', closed)
  await upload(page, `户号:'${customer(2)}'`)

  // A colleague reads one of his customers. The server wants that from himself.
  await takePhone(page, 1002)
  await readMeter(3, 531)
  await takePhone(page, 1001)
  await servers.fail('hv/uploadCopyData', closed, { refuse: [customer(3)] })
  await upload(page, `户号:'${customer(2)}'`)

  // The next month doesn't come beside what was refused, nor beside what he reads while it is on its way.
  await page.request.post('/demo/period')
  await startDownload(page, BOOK.sheetName)
  await tap(dialog(page, '有已抄表未上传的抄表数据不能下载'), '抄表上传')
  const refused = page.getByRole('listitem').filter({ hasText: customer(2) })
  await expect(refused).toContainText('上期')
  await tap(refused, '重新上传')
  await expect(refused).toBeHidden()

  let arrive = () => {}
  const readMeanwhile = new Promise<void>((resolve) => (arrive = resolve))
  const hold = async (route: Route) => {
    const response = await route.fetch()
    await readMeanwhile
    await route.fulfill({ response })
  }
  await page.route('**/copy/getCopyData', hold, { times: 1 })
  const asked = page.waitForRequest('**/copy/getCopyData')
  await startDownload(page, BOOK.sheetName)
  await asked
  await readMeter(6, 561)
  arrive()
  await expect(page.getByText('有已抄表未上传的抄表数据不能下载')).toBeVisible()
  await servers.fail('hv/uploadCopyData', { refuse: [customer(3)] })
  await upload(page, '上传成功')

  await downloadBooks(page, BOOK.sheetName)
  month = await periodOnPhone()
  for (const place of [1, 2, 3, 4, 5, 6]) await readMeter(place, 600 + place)
  await upload(page, `总表户号未上传,户号:'${customer(5)}'`)
  await upload(page, '上传成功')

  const told = taken.map(({ copyMon, clientId, thisTo }) => `${copyMon} ${clientId} ${thisTo}`)
  expect(told.toSorted()).toEqual(read.toSorted())
  for (const place of [1, 2, 3, 4, 5, 6]) {
    const [first, second] = taken
      .filter(({ clientId }) => clientId === customer(place))
      .toSorted((a, b) => a.copyMon.localeCompare(b.copyMon))
    expect([first.preTo, second.preTo]).toEqual(['500', first.thisTo])
  }
})
