import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { downloadBooks, fillLogin, openFromWorkbench, signIn, tap, tapTwice } from '../steps'

test.use({ serviceWorkers: 'allow' })

const home = (page: Page) => page.getByRole('heading', { name: '服务入口' })
const hosted = (page: Page) => page.frameLocator('iframe')

/** All that the app keeps by key on this phone. */
const kept = (page: Page) => page.evaluate(() => JSON.stringify(Object.entries(localStorage)))
const token = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.getItem('velmora.token') ?? '""') as string)

test('signs in only with the right captcha and an account that may work', async ({
  page,
  servers,
}) => {
  await page.goto('/') // a start without a login ends at the login page
  await fillLogin(page, { code: '1234' })
  await expect(page.getByText('验证码不正确！')).toBeVisible()
  expect(await servers.received('qtv/username')).toEqual([])

  const code = page.getByPlaceholder('请输入验证码')
  await code.fill('12345')
  for (const width of [360, 277, 250, 206]) {
    await page.setViewportSize({ width, height: 435 })
    const [shown, whole] = await code.evaluate((field) => [field.clientWidth, field.scrollWidth])
    expect(whole, `on ${width} px`).toBeLessThanOrEqual(shown)
  }

  await fillLogin(page, { account: '1009' })
  await expect(page.getByText('该帐户已被锁定')).toBeVisible()
  await expect(page.getByText('登录中...')).toBeHidden()
  expect(await token(page)).toBe('')

  const log: string[] = []
  page.on('console', (message) => log.push(message.text()))
  await fillLogin(page)
  await expect(home(page)).toBeVisible()
  await expect(page.getByRole('heading', { name: '陈立国' })).toBeVisible()
  expect(await servers.received('userInfo/login')).toHaveLength(1)
  expect((await kept(page)) + log.join()).not.toContain('123456')
})

test('a login that has run out leads to the login page, which says so', async ({
  page,
  servers,
}) => {
  const expired = page.getByText('登录已过期，请重新登录')
  await page.goto('/')
  await page.getByPlaceholder('账号').waitFor()
  await expect(expired, 'nobody was signed in').toBeHidden()

  await fillLogin(page)
  await expect(home(page)).toBeVisible()
  await servers.fail('menus/mobile/workbench', { expired: true })
  await page.getByRole('button', { name: '工作台' }).click()
  await expect(expired).toBeVisible()
  await page.getByRole('button', { name: 'IP设置' }).click()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(expired).toBeVisible()
})

test('who signs in at the business server alone finds his pages, and stays until that server sends him away', async ({
  page,
  servers,
}) => {
  const edition = '/?off=unifyPlat'
  await page.goto(`${edition}#/pages/user/login`)
  await fillLogin(page)
  await expect(home(page)).toBeVisible()
  await expect(page.getByText('加载中...')).toBeHidden()
  await expect(page.getByRole('button', { name: '抄表上传' })).toBeVisible()
  await tap(page, '工作台')
  await expect(page.getByRole('heading', { name: '其他' })).toBeVisible()
  await tap(page, '入库管理')
  await expect(page.getByRole('heading', { name: '入库管理' })).toBeVisible()
  await page.goBack()
  await tap(page, '待办')
  await page.getByText('暂无数据~').filter({ visible: true }).waitFor() // the workbench has such a key, too
  await tap(page, '任务列表')
  await expect(page.getByRole('heading', { name: '任务列表' })).toBeVisible()
  await page.goBack()
  await tap(page, '首页')
  await tap(page, '消息')
  await expect(page.getByText('当前登录方式不支持此功能')).toBeVisible()

  await page.goto(`${edition}#/pages/data/dataExtract`)
  await page.getByRole('button', { name: '展开' }).tap()
  await expect(page.getByRole('checkbox', { name: '青石巷水厂宿舍' })).toBeVisible()
  await servers.fail('copy/getSheetList', { expired: true })
  await page.reload()
  await expect(page.getByText('登录已过期，请重新登录')).toBeVisible()
})

// Where the app lies on the phone, no gateway is asked for it.
test.describe('on a phone without the app', () => {
  test.use({ serviceWorkers: 'block' })

  test('where only a gateway answers, nobody looks for the fault in his network', async ({
    page,
    servers,
  }) => {
    const trouble = page.getByText('服务器暂时无法访问，请稍后重试').filter({ visible: true })
    await servers.fail('menus/mobile/workorder', { gateway: 502 }, { gateway: 502 })
    await signIn(page)
    await tap(page, '待办')
    await expect(trouble).toBeVisible()
    await tap(page, '我的')
    await page.route('/', (route) => route.fulfill({ status: 502 }))
    await page.getByRole('button', { name: '版本检测' }).tap()
    await expect(trouble).toBeVisible()
  })
})

test('a typed server address can be taken back', async ({ page, servers }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const type = async (ip: string, port: string) => {
    await button('IP设置').click()
    await page.getByLabel('IP:').fill(ip)
    await page.getByLabel('端口:').fill(port)
    await button('确定').click()
  }
  await page.goto('/#/pages/user/login')
  await type('wrong.example', '')
  await expect(page.getByText('请完善ip及端口')).toBeVisible()
  await button('取消').click()
  await type('wrong.example ', '80')
  await expect(page.getByText('设置成功')).toBeVisible()
  expect(await kept(page)).toContain('\\"wrong.example\\"')
  await type('', '')
  await expect(page.getByLabel('IP:')).toBeHidden()
  await fillLogin(page)
  await expect(home(page)).toBeVisible()
  expect(await servers.received('userInfo/login')).toHaveLength(1)
})

test('an app that is closed while the next user signs in opens without a login', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await page.goto('/#/pages/user/login')
  await servers.fail('userInfo/login', { hang: true })
  const asked = page.waitForRequest(/userInfo\/login/)
  await fillLogin(page, { account: '1002' })
  await asked
  await page.goto('/')
  await expect(page.getByPlaceholder('账号')).toBeVisible()
  expect(await token(page)).toBe('')
})

test('a login page without its captcha picture brings one, and a reader without a number is told to return', async ({
  page,
  servers,
}) => {
  await servers.fail('v1/verify-code/', { status: 502 })
  await servers.fail('userInfo/login', { code: 1, msg: '忙' })
  await page.goto('/#/pages/user/login')
  await expect(page.getByRole('button', { name: '换一张验证码' })).toHaveText('点击刷新')
  await fillLogin(page)
  await expect(page.getByRole('img', { name: '验证码' })).toBeVisible()
  await tap(page, '登录')
  await expect(page.getByText('重新登录前不能下载和上传')).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: '重新登录' }).click()
  await fillLogin(page)
  await expect(home(page)).toBeVisible()
  await page.reload()
  await expect(home(page)).toBeVisible()
  await expect(page.getByRole('button', { name: '重新登录' })).toBeHidden()
})

test('a server that refuses the record lets nobody in', async ({ page, servers }) => {
  await page.goto('/#/pages/user/login')
  await servers.fail('users/login-user', { status: 500, msg: '服务异常' })
  await fillLogin(page)
  await expect(page.getByText('服务异常')).toBeVisible()
  expect(await servers.received('userInfo/login')).toEqual([])
  expect(await token(page)).toBe('')
})

test('menu entries open pages of the app, web apps with their host, and plain links', async ({
  page,
}) => {
  await openApp(page)
  await openFromWorkbench(page, '消息中心')
  await expect(page.getByRole('button', { name: '全部已读' })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()

  for (const [name, told] of [
    ['热线工单', '881001'],
    ['二供巡检任务', 'mobile'],
    ['管网看板', 'web'],
  ]) {
    await openFromWorkbench(page, name)
    await expect(hosted(page).getByText('陈立国')).toBeVisible()
    await expect(hosted(page).getByText(told, { exact: true })).toBeVisible()
    await hosted(page).getByRole('button', { name: '返回应用' }).click()
    await expect(page.getByRole('heading', { name: '外部应用' })).toBeVisible()
  }
})

test('a phone that starts without a network still leads its reader to the books', async ({
  page,
  context,
}) => {
  await signIn(page)
  await downloadBooks(page, '010204')
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.goto('/')
  await expect(home(page)).toBeVisible()

  await context.setOffline(true)
  await page.reload()
  await expect(page.getByText('内容未更新')).toBeVisible()
  const orders = page.getByRole('button', { name: '抄表工单' })
  await expect(orders).toContainText('12')
  await page.getByRole('button', { name: '表册信息' }).click()
  await expect(page.getByText('010204')).toBeVisible()
  await page.goBack()
  await openFromWorkbench(page, '热线工单')
  await expect(page.getByText('加载失败，请检查网络')).toBeVisible()

  await context.setOffline(false)
  await expect(hosted(page).getByText('陈立国')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '首页' }).click()
  await expect(orders).toContainText('12')
  await expect(page.getByText('内容未更新').filter({ visible: true })).toBeHidden()
})

test('the next user of a phone sees nothing of the menus before', async ({ page, servers }) => {
  await signIn(page)
  for (const name of ['表册信息', '抄表工单'])
    await expect(page.getByRole('button', { name })).toBeVisible()
  await page.getByRole('button', { name: '我的' }).click()
  await page.getByRole('button', { name: '退出登录' }).click()
  for (const menus of ['workbench/mru', 'workorder'])
    await servers.fail(`menus/mobile/${menus}`, { status: 503 })
  await fillLogin(page, { account: '1002' })
  await expect(home(page)).toBeVisible()
  await expect(page.getByText('内容未更新')).toBeVisible()
  for (const name of ['表册信息', '抄表工单'])
    await expect(page.getByRole('button', { name })).toBeHidden()
})

test('a message is read, followed, and its dot goes', async ({ page, servers }) => {
  await openApp(page)
  await tap(page, '消息')
  const panel = page.getByRole('article').filter({ hasText: '6月抄表任务已下发' })
  await panel.getByRole('button', { name: '6月抄表任务已下发' }).click()
  await expect(panel.getByText('河东片区3本表册共367户')).toBeVisible()
  await expect.poll(() => servers.received('message/read')).toHaveLength(1)

  await panel.getByRole('button', { name: '去操作' }).click()
  await expect(hosted(page).getByRole('heading', { name: '抄表任务' })).toBeVisible()
  await expect(hosted(page).getByText('202406')).toBeVisible()
  // The web app moves about inside its frame; one tap still leaves it.
  await hosted(page)
    .locator('body')
    .evaluate(() => ['#a', '#b'].forEach((place) => history.pushState(null, '', place)))
  await tap(page, '返回')

  // 45 messages come in pages of 20.
  await panel.hover()
  await expect(async () => {
    await page.mouse.wheel(0, 1000)
    await expect(page.getByText('抄表工单20240523已完成')).toBeVisible({ timeout: 100 })
  }).toPass({ timeout: 20_000 })

  const read = async () => (await servers.received('message/read')).length
  const before = await read()
  await servers.fail('message/read', { delay: 500 })
  await tapTwice(page, '全部已读')
  await expect(panel).toBeVisible()
  await page.waitForTimeout(1000)
  expect(await read()).toBe(before + 1)
})

test('a scanned stranger gets no token', async ({ page }) => {
  await openApp(page)
  const asked = page.waitForRequest(/stranger\.example/)
  await page.route('https://stranger.example/**', (route) => route.fulfill({ body: 'hello' }))
  const scanned = encodeURIComponent('https://stranger.example/page')
  await page.goto(`/#/pages/webfolder/externalChain?url=${scanned}`)
  expect((await asked).url()).toBe('https://stranger.example/page')
})
