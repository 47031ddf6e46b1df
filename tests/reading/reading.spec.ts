import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { dialog, figureIn, goOffline, key, photograph, reading, row, screen, tap } from '../steps'

test.use({ serviceWorkers: 'allow' })

/** A reader with the phone in her hand. She remembers what the screen showed when a reading was saved. */
class Reader {
  readonly seen: Record<string, string> = {}

  constructor(private readonly page: Page) {}

  private get screen() {
    return reading(this.page)
  }
  private key(name: string) {
    return this.screen.getByRole('button', { name, exact: true })
  }

  async open(clientId: string) {
    await this.page.goto(`/#/pages/data/meterDetail/index?clientId=${clientId}&sheetNo=010204`)
    await expect(this.screen).toContainText(clientId)
  }

  async photograph() {
    await photograph(this.page, () => this.key('拍照').tap())
    await expect(this.key('照片1')).toBeVisible()
    await expect(this.key('拍照')).toHaveText('1')
  }

  async type(reading: number) {
    while (await this.screen.getByLabel('本期行至').inputValue()) await this.key('删除').tap()
    for (const digit of String(reading)) await this.key(digit).tap()
    await this.screen.getByRole('radio', { name: '现场抄见' }).tap()
  }

  save = () => this.key('上传').tap()

  /** Waits until the phone has the reading. */
  async saved(clientId: string) {
    const finished = 'select finished from tb_task where clientId = ?'
    await expect.poll(() => sql(this.page, finished, clientId)).toEqual([[1]])
    await expect(this.screen).toContainText(clientId)
    this.seen[clientId] = await figureIn(this.screen.getByLabel('本期行至'))
  }

  /** Reads a customer whose usage raises no question. */
  async read(clientId: string, reading: number) {
    await this.photograph()
    await this.type(reading)
    await this.save()
    await this.saved(clientId)
  }

  async walk(clientId: string, way: '下一户' | '上一户' = '下一户') {
    await this.key(way).tap()
    await expect(this.screen).toContainText(clientId)
  }

  /** The phone ends the app, as it does with one in the background, and the reader opens it again. */
  async restart(clientId: string) {
    await this.page.reload()
    await expect(this.screen).toContainText(clientId)
  }

  /** The phone's keyboard takes half of the screen until the back key closes it, which leaves the cursor there. */
  async noteAndCloseKeyboard(memo: string) {
    const whole = this.page.viewportSize()!
    await this.screen.getByLabel('抄表备注').fill(memo)
    await this.page.setViewportSize({ ...whole, height: 500 })
    // Two sizes within a frame are one change.
    await this.page.waitForFunction(() => innerHeight === 500)
    await this.page.evaluate(() => new Promise(requestAnimationFrame))
    await expect(this.key('上传')).toBeHidden()
    await this.page.setViewportSize(whole)
    await expect(this.key('上传')).toBeVisible()
  }

  /** Goes on to the phone numbers with the keyboard still open. */
  async noteAndCheckPhones(memo: string) {
    await this.screen.getByLabel('抄表备注').fill(memo)
    await this.key('修改联系电话').tap()
    await this.answer('修改联系电话', '取消')
    await expect(this.screen.getByLabel('抄表备注')).toHaveValue(memo)
  }

  /** What the side menu offers. */
  async choose(entry: string) {
    await tap(this.page, '菜单')
    await this.page.getByRole('button', { name: entry }).tap()
  }

  /** Taps as fast as the browser takes them, whatever lies over the keys. */
  hammer = (...names: string[]) =>
    this.screen.evaluate((screen, names) => {
      const keys = [...screen.querySelectorAll('button')]
      for (const name of names)
        keys.find((key) => (key.ariaLabel ?? key.textContent?.trim()) === name)!.click()
    }, names)

  answer = (question: string, name: string) =>
    dialog(this.page, question).getByRole('button', { name }).tap()

  /** On the upload page. */
  async upload() {
    await this.page.getByRole('button', { name: '上传抄表', exact: true }).tap()
    await this.answer('是否上传已抄表数据', '确定')
    await expect(this.page.getByText('上传成功', { exact: true })).toBeVisible()
  }
}

interface Packet {
  body: { param: { clientId: string; thisTo: string }[] }
}

/** Every reading that the server took, in order. */
const taken = (packets: Packet[]) =>
  packets.flatMap(({ body }) => body.param.map(({ clientId, thisTo }) => [clientId, thisTo]))

const at = (place: number) => `01020033${String(place).padStart(2, '0')}`
let reader: Reader

test.beforeEach(async ({ page }) => {
  reader = new Reader(page)
  await openApp(page, '青石巷片区二册')
})

test('a morning in the book: the server holds what the reader saw', async ({ page, servers }) => {
  test.slow()
  await page.goto('/#/pages/data/copyMeterList?sheetNo=010204')
  await page.getByText(at(1)).first().tap() // the list of all waits beside that of the unread
  await reader.read(at(1), 584)

  await reader.walk(at(2))
  await reader.answer('换表', '知道了')
  await reader.read(at(2), 3) // of the new meter

  await reader.walk(at(3))
  await reader.type(8430)
  await reader.save()
  const slot = reading(page).getByRole('button', { name: '添加照片' })
  await expect(slot).toHaveText('请上传照片')
  await reader.photograph()
  await expect(slot).toBeEmpty()
  await reader.save()
  await reader.saved(at(3))

  await reader.walk(at(4))
  await reader.read(at(4), 7)

  await reader.walk(at(5)) // the main meter can wait
  await reader.noteAndCloseKeyboard('井盖')
  await reader.noteAndCheckPhones('井盖打不开')
  await reader.walk(at(6))
  await reader.photograph()
  await reader.type(521)
  await reader.save()
  await expect(page.getByText('您输入的本期行至小于上期')).toBeVisible()
  await reader.type(722)
  await reader.save()
  await reader.answer('实用水量大于异常上限', '取消')
  await reader.save()
  await reader.answer('实用水量大于异常上限', '确定')
  await reader.saved(at(6))

  await reader.walk(at(7))
  await reader.read(at(7), 501)
  await reader.walk(at(8))
  await reader.read(at(8), 1142)
  await reader.walk(at(9)) // a new customer has no average yet
  await reader.photograph()
  await reader.type(5)
  await reader.save()
  await reader.answer('实用水量大于异常上限', '确定')
  await reader.saved(at(9))
  await reader.walk(at(10))
  await reader.read(at(10), 100013)
  await reader.walk(at(11))
  await reader.read(at(11), 1643)
  await reader.walk(at(12))
  await reader.read(at(12), 794)

  await reader.walk(at(11), '上一户')
  await reader.choose('取消抄表')
  await expect(screen(page, '数据列表')).toBeVisible()
  delete reader.seen[at(11)]

  await page.goto('/#/pages/data/dataUpload')
  await reader.upload()
  const readings = taken(await servers.received('hv/uploadCopyData'))
  expect(readings).toEqual(Object.entries(reader.seen))
  expect(readings).toHaveLength(10)
})

test('a day without a network and with a restart: everything goes out in the evening', async ({
  page,
  context,
  servers,
}) => {
  await goOffline(page)

  const readOffline = async (place: number, reading: number) => {
    await reader.open(at(place))
    await reader.read(at(place), reading)
    await reader.answer('水费通知单', '关闭')
  }
  await readOffline(1, 584)
  await readOffline(8, 1142)
  await reader.walk(at(9))
  await reader.type(12)
  await reader.restart(at(9))
  await readOffline(10, 100013)

  await context.setOffline(false)
  await page.goto('/#/pages/data/dataUpload')
  await page.getByRole('button', { name: '图片上传' }).tap()
  await expect(page.getByText('图片已上传完毕')).toBeVisible()
  await reader.upload()
  expect(await servers.received('file/upload')).toHaveLength(3)
  expect(taken(await servers.received('hv/uploadCopyData'))).toEqual(Object.entries(reader.seen))
})

test('hasty taps during an upload neither lose a reading nor send it twice', async ({
  page,
  servers,
}) => {
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await reader.open(at(1))
  await reader.photograph()
  await reader.type(584)
  await servers.fail('hv/uploadCopyData', { delay: 1500 })

  const sent = page.waitForRequest('**/hv/uploadCopyData')
  await reader.hammer('上传', '上传', '上传', '下一户', '上传', '上传', '上一户')
  await sent
  await reader.hammer('下一户', '上传')
  await reader.answer('水费通知单', '关闭')
  expect(taken(await servers.received('hv/uploadCopyData'))).toEqual([[at(1), '584']])
  const readings = 'select clientId, thisTO, isupload from tb_task where finished = 1'
  expect(await sql(page, readings)).toEqual([[at(1), '584', 1]])
})

test('a keyboard neither answers a question by a second press nor types under what is open', async ({
  page,
  servers,
}) => {
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await reader.open(at(8))
  await reader.photograph()
  await reader.type(9999)
  const field = page.getByLabel('本期行至')
  const question = dialog(page, '实用水量大于异常上限')
  await page.keyboard.press('Enter')
  await expect(question).toBeVisible()
  await page.keyboard.press('Enter')
  await page.keyboard.press('7')
  await question.getByRole('button', { name: '取消' }).tap()
  await expect(question).toBeHidden()
  await expect(field).toHaveValue('9999')

  for (const key of 'Backspace Backspace Backspace Backspace 1 1 4 2'.split(' '))
    await page.keyboard.press(key)
  await servers.fail('hv/uploadCopyData', { delay: 1000 })
  const sent = page.waitForRequest('**/hv/uploadCopyData')
  await page.keyboard.press('Enter')
  await sent
  await page.keyboard.press('5')
  await reader.answer('水费通知单', '关闭')
  await expect(field).toHaveValue('1142')
  expect(taken(await servers.received('hv/uploadCopyData'))).toEqual([[at(8), '1142']])
})

test('rows and keys act however long a finger stays on them, unless it swipes', async ({
  page,
}) => {
  await page.goto('/#/pages/data/copyMeterList?sheetNo=010204')
  const finger = await page.context().newCDPSession(page)
  const hold = async (what: Locator, way = 0) => {
    await what.tap({ trial: true })
    const touches = { enabled: true, configuration: 'mobile' } as const // until the next `tap`
    await finger.send('Emulation.setEmitTouchEventsForMouse', touches)
    const { x, y, width, height } = (await what.boundingBox())!
    const touch = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', by = way) => {
      const point = { x: x + width / 2 - by, y: y + height / 2 }
      const hand = { ...point, button: 'left', buttons: 1, clickCount: 1 } as const
      finger.send('Input.dispatchMouseEvent', { type, ...hand }).catch(() => {}) // it never answers
    }
    touch('mousePressed', 0)
    await page.waitForTimeout(900)
    for (let by = 0; by < way; by += 4) {
      touch('mouseMoved', by)
      await page.waitForTimeout(16)
    }
    touch('mouseReleased')
  }
  await hold(row(page, at(2)), 40)
  await hold(row(page, at(3)))
  await expect(reading(page)).toContainText(at(3))
  await hold(key(reading(page), '5'))
  await hold(key(reading(page), '8'))
  await expect(page.getByLabel('本期行至')).toHaveValue('58')
  await hold(key(reading(page), '下一户'))
  await expect(reading(page)).toContainText(at(4))
})

test('keys act though a finger slips on them, but no row of a list that scrolls', async ({
  page,
}) => {
  await page.goto('/#/pages/data/copyMeterList?sheetNo=010204')
  const finger = await page.context().newCDPSession(page)
  const slip = async (what: Locator, right = 0, down = 20) => {
    await what.tap({ trial: true })
    const { x, y, width, height } = (await what.boundingBox())!
    const start = { x: x + width / 2, y: y + height / 2 }
    const touch = (
      type: 'touchStart' | 'touchMove' | 'touchEnd',
      ...touchPoints: (typeof start)[]
    ) => finger.send('Input.dispatchTouchEvent', { type, touchPoints })
    await touch('touchStart', start)
    await touch('touchMove', { x: start.x + right, y: start.y + down })
    await what.dispatchEvent('touchmove') // older browsers let it be cancelled still
    await touch('touchEnd')
  }
  await slip(row(page, at(2)))
  await row(page, at(3)).tap()
  await expect(reading(page)).toContainText(at(3))
  await reader.photograph()
  await reader.type(99)
  for (const name of ['5', '7', '删除', '8']) await slip(key(reading(page), name))
  await expect(page.getByLabel('本期行至')).toHaveValue('9958')
  await slip(key(reading(page), '修改水表位置'), 20, 0) // the record scrolls, but not to the side
  await slip(key(dialog(page, '修改水表位置'), '取消'), 20, 0)
  await slip(key(page, '菜单'))
  await slip(key(page, '用水性质变更'))
  await expect(page).toHaveURL(/H5EgWorkerOrder/)
  await page.goBack()
  await expect(reading(page)).toBeVisible()
  const zoom = async (scale: number) => {
    await finger.send('Emulation.setPageScaleFactor', { pageScaleFactor: scale })
    await page.waitForFunction((scale) => visualViewport!.scale === scale, scale)
  }
  await zoom(2)
  await slip(key(page, '返回')) // moves the screen
  await zoom(1)
  await slip(key(reading(page), '上传'))
  await slip(key(dialog(page, '实用水量大于异常上限'), '确定'))
  await reader.saved(at(3))
})

test('on a small phone with large type a long reading stands there whole, and so does each way of reading', async ({
  page,
}) => {
  await page.setViewportSize({ width: 277, height: 492 })
  await reader.open(at(12))
  await reader.save()
  await expect(page.getByText('校验失败')).toBeVisible()
  await expect(reading(page).getByRole('radio', { name: '估抄' })).toBeInViewport({ ratio: 1 })
  await reader.type(25239999)
  const field = page.getByLabel('本期行至')
  const [shown, whole] = await field.evaluate((input) => [input.clientWidth, input.scrollWidth])
  expect(whole).toBeLessThanOrEqual(shown)
  expect(shown).toBeGreaterThan(100)
})

test('a long new address stands there whole, and Enter sends it as one line', async ({
  page,
  servers,
}) => {
  await page.setViewportSize({ width: 277, height: 492 })
  await reader.open(at(12))
  await tap(reading(page), '修改地址')
  const field = dialog(page, '修改地址').getByRole('textbox')
  await field.fill('河东街道青石巷片区二期东门10号\n3单元1201室西侧水表井')
  const [shown, whole] = await field.evaluate((box) => [box.clientHeight, box.scrollHeight])
  expect(whole).toBeLessThanOrEqual(shown)
  await field.press('Enter')
  await expect.poll(() => servers.received('updClientInfo')).toHaveLength(1)
  const [{ body }] = await servers.received('updClientInfo')
  expect(body).toMatchObject({ newValue: '河东街道青石巷片区二期东门10号3单元1201室西侧水表井' })
})

test('with the largest type the account number, the name, 上传 and the first keys stay in sight', async ({
  page,
}) => {
  await reader.open(at(12))
  const record = reading(page)
  const account = record.getByText(at(12), { exact: true })
  for (const [width, height] of [
    [240, 427], // 360 × 640 at 150 %
    [206, 435], // 412 × 870 at 200 %
  ]) {
    await page.setViewportSize({ width, height })
    for (const part of [account, record.locator('.name'), key(record, '1'), key(record, '上传')])
      await expect(part).toBeInViewport({ ratio: 1 })
    expect((await account.boundingBox())!.height).toBeLessThan(30) // on one line
  }
})
