import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { dialog, fillLogin, openFromWorkbench, signIn } from '../steps'

const atTheSite = { latitude: 32.0542, longitude: 118.796 }
const elsewhere = { latitude: 32.0601, longitude: 118.799 }

const offlineBills = (page: Page) => page.getByRole('switch', { name: '待办任务是否离线' })

test('clocks in at the site and out elsewhere, each user for himself', async ({
  page,
  context,
  servers,
}) => {
  const sent = () => servers.received('AppManage/checkWork')
  await context.setGeolocation(atTheSite)
  await page.clock.install()
  await signIn(page)
  await servers.fail('AppManage/checkWork', { code: 500, msg: '考勤系统维护中' })
  await openFromWorkbench(page, '签到')
  await expect(page.getByText('当前位置:Halvenor水务')).toBeVisible()
  await page.getByRole('button', { name: '上班打卡' }).click()
  await expect(page.getByText('考勤系统维护中')).toBeVisible()
  await page.getByRole('button', { name: '上班打卡' }).click()
  await expect(page.getByText('30秒内请勿重复操作')).toBeVisible()

  await page.clock.fastForward('00:31')
  await page.getByRole('button', { name: '上班打卡' }).click()
  await expect(page.getByText('打卡成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '下班打卡' })).toBeVisible()

  await context.setGeolocation(elsewhere)
  await page.goto('/#/pages/user/user')
  await page.getByRole('button', { name: '退出' }).waitFor()
  await page.goBack()
  await expect(page.getByText('当前位置:河东街道')).toBeVisible()
  await page.clock.fastForward('00:31')
  await page.getByRole('button', { name: '下班打卡' }).click()
  await expect(page.getByText('打卡成功')).toBeVisible()
  await expect(page.getByRole('button', { name: /打卡/ })).toBeHidden()
  expect((await sent()).map(({ body }: { body: object }) => body)).toEqual([
    expect.objectContaining({ signType: '签到', address: '', userNo: '1001' }),
    expect.objectContaining({ signType: '签退', address: expect.stringContaining('河东街道') }),
  ])

  await page.goto('/#/pages/user/login')
  await fillLogin(page, { account: '1002' })
  await openFromWorkbench(page, '签到')
  await expect(page.getByRole('button', { name: '上班打卡' })).toBeVisible()
})

test('who got no answer in the morning says so later, and can clock out in the evening', async ({
  page,
  context,
  servers,
}) => {
  const sent = async () =>
    (await servers.received('AppManage/checkWork')).map(
      ({ body }: { body: { signType: string; userNo: string } }) => body.userNo + body.signType,
    )
  const clock = (name: RegExp) => page.getByRole('button', { name })
  await context.setGeolocation(atTheSite)
  await page.clock.install({ time: '2027-03-01T08:57:00+08:00' })
  await signIn(page)
  await openFromWorkbench(page, '签到')
  await expect(page.getByText('当前位置:Halvenor水务')).toBeVisible()
  await servers.fail('AppManage/checkWork', { gateway: 502 })
  await clock(/上班打卡/).click()
  await expect(page.getByText('服务器暂时无法访问')).toBeVisible()

  // A colleague isn't held up by it.
  await page.goto('/#/pages/user/login')
  await fillLogin(page, { account: '1002' })
  await openFromWorkbench(page, '签到')
  await expect(page.getByText('当前位置:Halvenor水务')).toBeVisible()
  await clock(/上班打卡/).click()
  await expect(page.getByText('打卡成功')).toBeVisible()

  await page.goto('/#/pages/user/login')
  await fillLogin(page)
  await openFromWorkbench(page, '签到')
  await expect(page.getByText('当前位置:Halvenor水务')).toBeVisible()
  await page.clock.fastForward('01:00')
  const question = dialog(page, '08:57的签到结果不明，可能已成功。是否按已签到处理？')
  // The server has it, and its refusal of another one doesn't count as clocked in.
  await servers.fail('AppManage/checkWork', { code: 500, msg: '今日已签到，请勿重复' })
  await clock(/上班打卡/).click()
  await expect(question).toBeVisible()
  await clock(/重新签到/).click()
  await expect(page.getByText('今日已签到，请勿重复')).toBeVisible()

  await page.clock.fastForward('09:00:00')
  await clock(/上班打卡/).click()
  await expect(question).toBeVisible()
  await page.goBack()
  await expect(question).toBeHidden()
  await clock(/上班打卡/).click()
  await clock(/^是$/).click()
  await expect(page.getByText('08:57', { exact: true })).toBeVisible()
  await clock(/下班打卡/).click()
  await expect(page.getByText('打卡成功')).toBeVisible()
  expect(await sent()).toEqual(['1001签到', '1002签到', '1001签退'])
})

test('a tap too many after the question about a clock-in ends no day', async ({
  page,
  context,
  servers,
}) => {
  const clock = (name: RegExp) => page.getByRole('button', { name })
  await context.setGeolocation(atTheSite)
  await page.clock.install({ time: '2027-03-01T08:57:00+08:00' })
  await signIn(page)
  await openFromWorkbench(page, '签到')
  await expect(page.getByText('当前位置:Halvenor水务')).toBeVisible()
  await servers.fail('AppManage/checkWork', { gateway: 502 })
  await clock(/上班打卡/).click()
  await expect(page.getByText('服务器暂时无法访问')).toBeVisible()
  await page.clock.fastForward('03:50:00')
  await clock(/上班打卡/).click()
  await clock(/^是$/).click()
  await expect(clock(/下班打卡/)).toBeVisible()
  await page.reload()
  await clock(/下班打卡/).click()
  await expect(page.getByText('30秒内请勿重复操作')).toBeVisible()
  await page.clock.fastForward('00:31')
  await clock(/下班打卡/).click()
  await expect(page.getByText('打卡成功')).toBeVisible()
})

test('a new password must be strong, ends the login and stays nowhere on the phone', async ({
  page,
}) => {
  const log: string[] = []
  page.on('console', (message) => log.push(message.text()))
  const change = page.getByRole('button', { name: '确认修改' })

  await signIn(page)
  await openFromWorkbench(page, '修改密码')
  await change.click()
  await expect(page.getByText('请输入当前密码！')).toBeVisible()
  await page.getByPlaceholder('输入当前密码').fill('654321')
  await page.getByPlaceholder('输入新密码').fill('weakpassword')
  await change.click()
  await expect(page.getByRole('alert')).toHaveText('请输入8-16位大小写字母加数字')
  await page.getByPlaceholder('输入新密码').fill('Qingshi2027')
  await page.getByPlaceholder('确认新密码').fill('Qingshi2028')
  await change.click()
  await expect(page.getByText('两次输入密码不一致！')).toBeVisible()
  await page.getByPlaceholder('确认新密码').fill('Qingshi2027')
  await change.click()
  await expect(page.getByText('原密码不正确')).toBeVisible()
  await page.getByPlaceholder('输入当前密码').fill('123456')
  await change.click()
  await expect(page.getByText('修改成功！')).toBeVisible()

  await fillLogin(page)
  await expect(page.getByText('用户名或密码错误')).toBeVisible()
  await fillLogin(page, { password: 'Qingshi2027' })
  await expect(page.getByRole('heading', { name: '服务入口' })).toBeVisible()
  const kept = await page.evaluate(() => JSON.stringify(Object.entries(localStorage)))
  expect(kept + log.join()).not.toContain('Qingshi')
})

test('settings stay, and bills are kept offline only after a confirmed restart', async ({
  page,
}) => {
  const tables = () => sql(page, `select name from sqlite_master where name = 'pht_record_billno'`)
  const jump = page.getByRole('switch', { name: '抄表保存自动跳转' })

  await page.goto('/?edition=imbrel#/pages/user/systemSetting')
  await jump.click()
  await offlineBills(page).click()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(page.getByText('离线失败!')).toBeVisible()
  await expect(offlineBills(page)).not.toBeChecked()
  expect(await tables()).toEqual([])

  await offlineBills(page).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByPlaceholder('账号').waitFor() // the app has started afresh, without a login
  await expect.poll(tables).toEqual([['pht_record_billno']])

  await page.goto('/?edition=imbrel#/pages/user/systemSetting')
  await expect(jump).toBeChecked()
  await expect(offlineBills(page)).toBeChecked()
  await page.getByRole('button', { name: '删除本地缓存照片' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('没有要删除的数据')).toBeVisible()
})
