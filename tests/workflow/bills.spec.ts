import { fakeCamera, showCode } from '../camera'
import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { key, row, screen, tap, tapTwice } from '../steps'

test('a to-do is filled in with every kind of field, and then it is gone', async ({
  page,
  servers,
}) => {
  await fakeCamera(page)
  await openApp(page)
  await page.goto('/#/pages/data/datalist')
  const survey = row(page, /现场查勘/)
  const title = await survey.locator('.name').innerText()
  await survey.tap()
  await expect(page.getByText('退回缺少管线走向照片，请补拍').first()).toBeVisible()
  await tap(page, '处理')

  await tap(page, '提交')
  await expect(field(page, '管道长度')).toContainText('管道长度不能为空')
  await expect(field(page, '管线走向照片')).toContainText('管线走向照片不能为空')
  await fillIn(page, {
    查勘结果: '可施工',
    水表口径: 'DN25',
    施工内容: '管道安装,路面恢复',
    查勘日期: '2026-12-30',
    管道长度: '12',
    现场联系手机: '13900001234',
    片区: '河东',
    街道: '学府路街道',
    巷弄: '学府路',
    施工班组: '河东施工二班',
    现场说明: '沿东墙敷设',
  })
  await field(page, '总表表身号').getByRole('button').tap()
  await showCode(page, '520119046')
  const meterNo = field(page, '总表表身号').getByRole('textbox')
  await expect(meterNo).toHaveValue('520119046')
  await meterNo.tap()
  await page.keyboard.type('520119047') // the code was that of the meter beside it
  await photographField(page, '管线走向照片')
  // The key that deletes it leaves the middle of a small photo free.
  await page.setViewportSize({ width: 360, height: 800 })
  await field(page, '管线走向照片').locator('.photo-tile').tap()
  await expect(page.locator('.van-image-preview')).toBeVisible()
  await page.goBack()
  await tap(page, '提交')
  await tapTwice(page, '确定')

  await expect(page.getByText('提交成功')).toBeVisible()
  await expect(screen(page, '任务列表')).toBeVisible()
  await expect(row(page, '维修')).toBeVisible()
  await expect(row(page, title)).toBeHidden()
  const decisions = await servers.received('dealBill')
  expect(decisions).toHaveLength(1)
  expect(decisions[0].body).toMatchObject({
    surveyresult: '1',
    metercaliber: '25',
    surveywork: '2,3',
    pipelength: '12',
    district: 'E',
    street: 'E2',
    lane: 'E21',
    buildteam: 'T2',
    surveyor: '1001',
    totalmeter: '520119047',
    columnname: 'routepic',
    dealresult: '1',
    dealremark: '同意,',
  })
  expect(decisions[0].body.fieldids).toBe(decisions[0].body.routepic)
})

test('to-dos are assigned, forwarded, returned to a step and taken back, each once', async ({
  page,
  servers,
}) => {
  const last = async () => {
    const decisions = await servers.received('dealBill')
    return { count: decisions.length, ...decisions.at(-1).body }
  }
  await openApp(page)
  await page.goto('/#/pages/data/datalist')

  await row(page, /派工/).tap()
  await tap(page, '分派')
  await expect(field(page, '分派给')).toContainText('请选择分派人员')
  await fillIn(page, { 分派给: '刘大勇(表务安装队)' })
  await tap(page, '分派')
  await tapTwice(page, '确定')
  await expect(page.getByText('已分派!')).toBeVisible()
  expect(await last()).toMatchObject({ count: 1, dealresult: '8', dealuser: '1006' })
  await expect(row(page, /工程施工/)).toBeVisible()
  await expect(row(page, /派工/)).toBeHidden()

  await row(page, /换表/).tap()
  await tap(page, '菜单')
  await tap(page, '单据转发')
  await fillIn(page, { 转发节点: '归档', 转发人员: '苏婷(营业稽查科)' })
  await tapTwice(page, '确定')
  await expect(page.getByText('转发成功!')).toBeVisible()
  expect(await last()).toMatchObject({ count: 2, dealresult: '3', stepname: '归档' })

  await row(page, /预警/).tap()
  await page.getByText('流程记录').waitFor()
  const address = page.url().replace('dataDetail', 'dataDetailH5')
  await page.goto('about:blank')
  await page.goto(address)
  await tap(page, '退回')
  await fillIn(page, { 选择节点: '受理', 原因: '地址不符' })
  await tapTwice(page, '确定')
  await expect(page.getByText('已退回!')).toBeVisible()
  expect(await last()).toMatchObject({ count: 3, stepname: '受理', dealremark: '地址不符' })

  // A page that was opened by its address leads home.
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
  await page.goto('/#/pages/webfolder/workList')
  await page.getByRole('tab', { name: '已完成' }).tap()
  await row(page, /受理/).tap()
  await tap(page, '撤回')
  await tapTwice(page, '确认撤回')
  await expect(page.getByText('已撤回')).toBeVisible()
  expect(await servers.received('undoProcesses')).toHaveLength(1)
})

test('the keys of a bill under construction come together on a slow line', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await page.goto('/#/pages/data/datalist')
  await servers.fail('getAPPForm', { delay: 5000 })
  await row(page, '工程施工').tap()
  await key(page, '处理').waitFor()
  expect(await key(page, '施工列表').isVisible()).toBe(true)
})
