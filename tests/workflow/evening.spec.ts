import type { Page } from '@playwright/test'
import { fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import {
  dialog,
  downloadCodes,
  goOffline,
  row,
  rows,
  screen,
  signIn,
  tab,
  tap,
  tapTwice,
  toDosArrive,
} from '../steps'

test.use({ serviceWorkers: 'allow' })

const LIST = '/?on=isShowAgency#/pages/data/datalist'

async function agree(page: Page, button: string) {
  await tap(page, button)
  await tapTwice(page, '确定')
}

async function findInstallations(page: Page) {
  await tap(page, '请选择查询条件')
  await page.getByLabel('流程查询').tap()
  await dialog(page).getByText('新装用户').tap()
  await tap(page, '搜索')
  await expect(rows(page, '维修')).toHaveCount(0)
}

/** Builds the first households of an installation and decides it; gives their owners. */
async function work(page: Page, meters: string[]): Promise<string[]> {
  await row(page, '工程施工').tap()
  await tap(page, '施工列表')
  const owners: string[] = []
  for (const meterNo of meters) {
    const owner = await row(page).locator('.name').innerText()
    owners.push(owner)
    await row(page).tap()
    await fillIn(page, { 新表身号: meterNo })
    await photographField(page, '图片')
    await agree(page, '提交')
    await expect(screen(page, '报装任务列表')).toBeVisible()
    await expect(row(page, owner)).toBeHidden()
  }
  await tap(page, '返回')
  await tap(page, '处理')
  await agree(page, '提交')
  await expect(screen(page, '任务列表')).toBeVisible()
  return owners
}

test('in the evening all that was built and decided is sent, corrected or given up', async ({
  page,
  context,
  browser,
  servers,
}) => {
  test.slow()
  await signIn(page)
  await downloadCodes(page)
  await page.goto(LIST)
  await toDosArrive(page, 35)
  await goOffline(page)

  await findInstallations(page)
  const [, refusedForGood] = await work(page, ['520119041', '520119042', '520119043'])
  const second = await row(page, '工程施工').innerText()
  const title = /.+用水报装/.exec(second)![0]
  const [wrongMeter] = await work(page, ['520119044', '520119045'])
  await expect(tab(page, '未上传(7)')).toBeVisible()

  await context.setOffline(false)
  await servers.fail(
    'batchUpdateProjectData',
    { refuse: ['520119042'], msg: '该户已施工，不能重复提交' },
    { refuse: ['520119044'], msg: '表身号 520119044 已被使用' },
  )
  const left = (text: string) => page.locator('.outbox-row').filter({ hasText: text })
  await agree(page, '一键上传')
  await tap(dialog(page, '上传终止'), '确定')
  await page.requestGC() // on a phone with little memory: what the browser forgets must not cost a row its taps
  await tab(page, '未上传(4)').tap()
  await tap(left(refusedForGood), '放弃')
  await tap(dialog(page, '是否放弃'), '放弃')
  await expect(tab(page, '未上传(3)')).toBeVisible()
  await tap(left(wrongMeter), '修改')
  const meter = { 水表厂家: '恒流水表', 水表类型: '超声波表', 水表型号: 'LXS-15E' }
  await fillIn(page, { 新表身号: '520119046', ...meter })
  await agree(page, '保存')
  await expect(tab(page, '未上传(3)')).toBeVisible()

  await servers.fail('dealBill', {
    refuse: [/\d{10}/.exec(second)![0]],
    msg: '该单据信息有误，请联系营业厅',
  })
  await agree(page, '一键上传')
  await tap(dialog(page, '请联系营业厅'), '确定')
  await expect(tab(page, '未上传(0)')).toBeVisible()

  // The office moves the bill on.
  const office = await (await browser.newContext()).newPage()
  await signIn(office)
  await downloadCodes(office)
  await office.goto('/#/pages/data/datalist')
  await findInstallations(office)
  await row(office, title).tap()
  await tap(office, '处理')
  await agree(office, '提交')
  await expect(screen(office, '任务列表')).toBeVisible()

  await tap(screen(page, '任务列表'), '菜单')
  await tap(page, '刷新')
  await expect(dialog(page, '未通过的处理已作废')).toBeVisible()
  await tap(dialog(page), '确定')
  await expect(tab(page, '待办(33)')).toBeVisible()
  await page.goto('/?on=isShowAgency#/pages/business/bnetcopy/uploadDate')
  await expect(page.getByText('没有待上传的数据')).toBeVisible()
  const meters = (await servers.received('batchUpdateProjectData')).map(
    ({ body }: { body: { meterno: string }[] }) => body[0].meterno,
  )
  expect(meters.toSorted()).toEqual(['520119041', '520119043', '520119045', '520119046'])
  await tap(page, '菜单')
  await tap(page, '施工列表')
  await expect(rows(page, '户号')).toHaveCount(4)
})
