import { expect, test } from '../fixtures'
import { signIn } from '../steps'

test('an address with a code opens the web edition, and leads to the work', async ({ page }) => {
  await page.goto('/?code=web-1001&state=a#/pages/webfolder/homeH5')
  await expect(page.getByText('你好，陈立国')).toBeVisible()
  await expect(page.getByText('还有35个任务需要你去完成！')).toBeVisible()
  await expect(page.getByRole('img', { name: /本月|20\d\d-\d+ \d+/ })).toBeVisible()
  await page.getByRole('tab', { name: '未完成' }).click()
  await expect(page.locator('ol li').first()).toContainText('陈立国')
  await page.getByRole('button', { name: '去完成' }).click()
  await expect(page.getByRole('tab', { name: '今日待办' })).toContainText('35')
})

test('the messenger names its user to the work list', async ({ page }) => {
  const titles: string[] = []
  await page.exposeFunction('tellTitle', (title: string) => titles.push(title))
  await page.addInitScript(() => {
    type Asked = { onSuccess(result: { code: string }): void }
    const { tellTitle } = window as unknown as { tellTitle(title: string): void }
    const dd = {
      env: { platform: 'android' },
      ready: (run: () => void) => setTimeout(run, 100),
      biz: { navigation: { setTitle: ({ title }: { title: string }) => tellTitle(title) } },
      runtime: {
        permission: { requestAuthCode: ({ onSuccess }: Asked) => onSuccess({ code: 'ding-1001' }) },
      },
    }
    Object.assign(window, { dd })
  })
  await page.goto('/?on=ddlogin#/pages/webfolder/workList')
  await expect(page.getByRole('tab', { name: '今日待办' })).toContainText('35')
  expect(titles).toContain('首页')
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
