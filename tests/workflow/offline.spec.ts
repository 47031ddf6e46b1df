import type { Page } from '@playwright/test'
import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import {
  dialog,
  downloadCodes,
  fillLogin,
  goOffline,
  row,
  rows,
  screen,
  signIn,
  tab,
  tap,
  toDosArrive,
} from '../steps'

test.use({ serviceWorkers: 'allow' })

const APP = '/?on=isShowAgency'
const LIST = `${APP}#/pages/data/datalist`

async function changeMeter(page: Page, meterNo: string) {
  await row(page, '申请换表').tap()
  await tap(page, '处理')
  await fillIn(page, { 新表表身号: meterNo, 新表起度: '0' })
  await photographField(page, '换表照片')
  await tap(page, '提交')
  await tap(page, '确定')
  await expect(page.getByText('本地缓存成功')).toBeVisible()
  await expect(screen(page, '任务列表')).toBeVisible()
}

async function comes(page: Page, account: string) {
  await page.goto(`${APP}#/pages/user/login`)
  await fillLogin(page, { account })
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
  await page.goto(LIST)
}

test('bills are decided without a network, and each user has his own', async ({
  page: first,
  context,
  request,
  servers,
}) => {
  test.slow()
  await request.post('/demo/bills', { data: { count: 30, handler: '1001' } })
  await signIn(first)
  await downloadCodes(first)
  await first.goto(LIST)
  await toDosArrive(first, 65)
  await expect(first.getByText('未下载')).toHaveCount(0, { timeout: 150_000 })

  await goOffline(first)
  await tap(first, '请选择查询条件')
  await first.getByLabel('流程查询').tap()
  await dialog(first).getByText('换表申请').tap()
  await tap(first, '搜索')
  await expect(rows(first, '维修')).toHaveCount(0)
  for (const meterNo of ['520119046', '520119047', '520119048']) await changeMeter(first, meterNo)
  await expect(tab(first, '待办(62)')).toBeVisible()
  await first.close()

  const page = await context.newPage()
  await page.goto(LIST)
  await expect(tab(page, '未上传(3)')).toBeVisible()
  await context.setOffline(false)
  await servers.fail('dealBill', { code: 500, msg: '新表表身号 520119046 已被使用' })
  await tap(page, '一键上传')
  await tap(page, '确定')
  const told = dialog(page, '上传终止，请检查数据重新上传')
  await expect(told).toContainText('520119046 已被使用')
  await tap(told, '确定')
  const sent = await servers.received('dealBill')
  const meters = sent.map(({ body }: { body: Record<string, string> }) => body.newmeterno)
  expect(meters).toEqual(['520119047', '520119048'])
  for (const { body } of sent) expect(body.changepic).toMatch(/^\w{24}$/)
  await expect(tab(page, '待办(63)')).toBeVisible()
  await expect(tab(page, '未上传(0)')).toBeVisible()

  // The colleague has his own six, and the two that were handed on to him.
  await comes(page, '1002')
  await expect(tab(page, '待办(8)')).toBeVisible()
  await expect(rows(page, '已被使用')).toHaveCount(0)
  await comes(page, '1001')
  await expect(tab(page, '待办(63)')).toBeVisible()

  await rows(page, '520119046 已被使用').tap()
  await expect(page.locator('.returned')).toContainText('520119046 已被使用')
  await tap(page, '处理')
  await expect(field(page, '新表表身号').getByRole('textbox')).toHaveValue('520119046')
  await fillIn(page, { 新表表身号: '520119049' })
  await tap(page, '提交')
  await tap(page, '确定')
  await expect(page.getByText('提交成功')).toBeVisible()
  await expect(tab(page, '待办(62)')).toBeVisible()
})

test('whoever goes back to working online sends first what waits, and stays where something does', async ({
  page,
  context,
  servers,
}) => {
  const edition = '/?edition=drossard'
  const isOffline = page.getByRole('switch', { name: '待办任务是否离线' })
  const settings = () => page.goto(`${edition}#/pages/user/systemSetting`)
  await signIn(page)
  await downloadCodes(page)
  await page.evaluate(() => localStorage.setItem('velmora.isAgencyCheck', 'true'))
  await page.goto(`${edition}#/pages/data/datalist`)
  await toDosArrive(page, 35)
  await goOffline(page)
  await changeMeter(page, '520119046')
  const colleagues = `select billno from tb_sys_data where userno = '1002'`
  await sql(page, `insert into tb_sys_data (billno, userno, finished) values ('B2', '1002', 1)`)

  await settings()
  await isOffline.tap()
  await expect(dialog(page)).toContainText('将先上传：1个待办、1张照片')
  await tap(page, '确定')
  await expect(tab(page, '未上传(1)')).toHaveAttribute('aria-selected', 'true')
  await expect(row(page, '申请换表')).toBeInViewport()

  await context.setOffline(false)
  await page.goBack()
  await expect(isOffline).toBeChecked()
  await isOffline.tap()
  const restarted = page.waitForEvent('load')
  await tap(page, '确定')
  await restarted
  await settings()
  await expect(isOffline).not.toBeChecked()
  expect(await servers.received('dealBill')).toHaveLength(1)
  expect(await sql(page, colleagues)).toEqual([['B2']])
})

test('who goes on without a login decides the bills that the phone has, though there is a network, and may give that up', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await downloadCodes(page)
  await page.goto(LIST)
  await toDosArrive(page, 35)
  await servers.fail('menus/mobile/workbench', { expired: true })
  await page.goto(APP)
  await tap(page, '暂不登录，以陈立国的身份继续')
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
  await page.goto(LIST)
  await changeMeter(page, '520119046')
  expect(await servers.received('dealBill')).toEqual([])

  await tab(page, '未上传(1)').tap()
  await row(page, '申请换表').tap()
  await tap(page, '放弃')
  await tap(dialog(page, '是否放弃'), '放弃')
  await expect(page.getByText('您填写的处理尚未上传')).toBeHidden()
  await page.goBack()
  await expect(tab(page, '未上传(0)')).toBeVisible()
  await expect(tab(page, '待办(35)')).toBeVisible()
})

test("the web edition's list has what the phone keeps, asks once for more, and leads to what waits", async ({
  page,
  context,
  request,
}) => {
  const list = `${APP}#/pages/webfolder/workList`
  await signIn(page)
  await downloadCodes(page)
  await page.goto(list)
  await expect(tab(page, '今日待办(35)')).toBeVisible()
  await expect(page.getByText('正在下载待办')).toBeHidden({ timeout: 60_000 })
  await goOffline(page)
  await page.reload()
  await row(page, '申请换表').tap()
  await fillIn(page, { 新表表身号: '520119046', 新表起度: '0' })
  await photographField(page, '换表照片')
  await tap(page, '提交')
  await tap(page, '确认提交')
  await expect(tab(page, '今日待办(34)')).toBeVisible()

  await context.setOffline(false)
  await request.post('/demo/bills', { data: { count: 3, handler: '1001' } })
  await page.reload()
  await expect(tab(page, '今日待办(37)')).toBeVisible()
  await row(page, '家中无水').tap()
  await tap(page, '菜单')
  await page.getByText('派发', { exact: true }).tap()
  await fillIn(page, { 方式: '转派', 转派人员: '周晓梅(城东抄表一班)' })
  await tap(page, '确定')
  await expect(tab(page, '今日待办(36)')).toBeVisible()

  await tap(page, '1个待办处理未上传')
  await expect(tab(page, '未上传(1)')).toHaveAttribute('aria-selected', 'true')
  await expect(row(page, '申请换表')).toBeInViewport()
})
