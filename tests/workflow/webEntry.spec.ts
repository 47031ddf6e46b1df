import { expect, test } from '../fixtures'
import { dialog, key, row, screen, signIn, tap, tapTwice } from '../steps'

test('an address with a code opens the web edition, and leads to the work', async ({
  page,
  servers,
}) => {
  await page.goto('/?code=web-1001&state=a#/pages/webfolder/homeH5')
  await expect(page.getByText('你好，陈立国')).toBeVisible()
  await expect(page.getByText('还有35个任务需要你去完成！')).toBeVisible()
  await expect(page.getByRole('img', { name: /本月|20\d\d-\d+ \d+/ })).toBeVisible()
  await page.getByRole('tab', { name: '未完成' }).click()
  await expect(page.locator('ol li').first()).toContainText('陈立国')
  await page.getByRole('button', { name: '去完成' }).click()
  await expect(page.getByRole('tab', { name: '今日待办' })).toContainText('35')

  // What is to be given to somebody is given by its main key, and returned only from the menu.
  await row(page, '派工').tap()
  await tap(screen(page, '工单详情'), '派发')
  await expect(screen(page, '单据转发')).toBeVisible()
  await tap(screen(page, '单据转发'), '返回')
  await expect(key(screen(page, '工单详情'), '退回')).toBeHidden()
  await tap(screen(page, '工单详情'), '菜单')
  await tap(dialog(page), '退回')
  await tapTwice(page, '确认退回')
  await expect(page.getByText('已退回!')).toBeVisible()
  expect(await servers.received('dealBill')).toMatchObject([{ body: { dealresult: '2' } }])
})

test('who has no login of the app finds back to his web pages, also from its login page', async ({
  page,
}) => {
  const open = async (address: string) => {
    await page.goto('about:blank')
    await page.goto(address)
  }
  await page.goto('/?code=web-1001&state=a#/pages/webfolder/homeH5')
  await expect(page.getByText('你好，陈立国')).toBeVisible()
  await open('/#/pages/webfolder/workList')
  await tap(screen(page, '工单列表'), '返回')
  await expect(page.getByText('你好，陈立国')).toBeVisible()
  await open('/')
  await expect(page.getByPlaceholder('账号')).toBeVisible()
  await open('/#/pages/webfolder/workList')
  await expect(page.getByRole('tab', { name: '今日待办' })).toContainText('35')
})

/** The messenger's own script, as the settings name it. It arrives after the page. */
const messengerScript = `window.dd = {
  env: { platform: 'android' },
  ready: (run) => setTimeout(run, 100),
  biz: { navigation: { setTitle: ({ title }) => tellTitle(title) } },
  runtime: { permission: { requestAuthCode: ({ onSuccess }) => onSuccess({ code: 'ding-1001' }) } },
}`

test('the messenger names its user to the work list, and its bar the page', async ({ page }) => {
  const titles: string[] = []
  await page.exposeFunction('tellTitle', (title: string) => titles.push(title))
  await page.route('https://messenger.example/**', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: messengerScript }),
  )
  await page.goto('/?on=ddlogin#/pages/webfolder/workList')
  await expect(page.getByRole('tab', { name: '今日待办' })).toContainText('35')
  expect(titles).toEqual(['首页'])
  await page.locator('.row-card').first().tap()
  await expect.poll(() => titles.at(-1)).toBe('工单详情')
})

test('an address for somebody else shows nothing to who has signed in', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await page.goto('/?on=webUrlLink&userNo=1002&ltdNo=101#/pages/webfolder/workList')
  await expect(page.getByText('本机已登录工号1001')).toBeVisible()
  expect(await servers.received('getSelfUserTask')).toEqual([])
})

test('an address for another company loads nothing, and changes nobody', async ({
  page,
  servers,
}) => {
  await signIn(page)
  for (const named of ['userNo=1001&ltdNo=99', 'ltdNo=99']) {
    await page.goto('about:blank')
    await page.goto(`/?on=webUrlLink&${named}#/pages/webfolder/workList`)
    await expect(page.getByText('本机已登录公司101')).toBeVisible()
  }
  expect(await servers.received('getSelfUserTask')).toEqual([])
  expect(await page.evaluate(() => localStorage.getItem('velmora.ltdno'))).toBe('"101"')
})
