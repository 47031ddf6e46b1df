import { fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { row, screen, tap } from '../steps'

// A browser sends a request again by itself where the line breaks, but not after a gateway's answer.
for (const [mode, app, loss] of [
  ['', '/', { cut: 'reply' }],
  [', with the bills on the phone', '/?on=isShowAgency', { gateway: 502 }],
] as const)
  test(`a bill that is claimed again after a lost answer isn't audited by that${mode}`, async ({
    page,
    servers,
  }) => {
    await openApp(page)
    await page.goto(`${app}#/pages/data/datalist`)
    const bill = row(page, '任务领取')
    const title = await bill.locator('.name').innerText()
    await bill.tap()
    await servers.fail('dealBill', loss)
    await tap(page, '领取')
    await tap(page, '确定')
    await expect(page.getByText(/服务器暂时无法访问|网络错误/)).toBeVisible()

    await tap(page, '领取')
    await tap(page, '确定')
    await expect(page.getByText('同意!')).toBeVisible()
    expect(await servers.received('dealBill')).toHaveLength(1)
    await expect(row(page, title)).toContainText('审核')
  })

test('an approval goes out once, and its words are known to have arrived', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await page.goto('/#/pages/data/dpackage/delayList')
  await row(page).tap()
  await fillIn(page, { 审批内容: '同意延期' })
  await servers.fail('updateDelayedById', { cut: 'reply' })
  await tap(page, '提交数据')
  await tap(page, '确定')
  await expect(page.getByText('服务器暂时无法访问')).toBeVisible()

  await tap(page, '提交数据')
  await tap(page, '确定')
  await expect(page.getByText('上次提交结果不明')).toBeVisible()
  await tap(page, '确定')
  await expect(page.getByText('提交成功')).toBeVisible()
  expect(await servers.received('updateDelayedById')).toHaveLength(1)
})

test('who leaves a form while it is sent waits for the answer, and then finds his list', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await page.goto('/#/pages/data/datalist')
  const bill = row(page, '家中无水')
  const [number] = (await bill.innerText()).match(/YH\d+/)!
  await bill.tap()
  await tap(page, '处理')
  await fillIn(page, { 维修结果: '已修复', 维修说明: '阀门已开' })
  await photographField(page, '维修照片')
  await servers.fail('dealBill', { delay: 5000 })
  await tap(page, '提交')
  await tap(page, '确定')
  await page.goBack()

  await tap(screen(page, '任务详情'), '处理')
  await expect(page.getByText('上次的提交还在发送，请稍候')).toBeVisible()
  await expect(screen(page, '任务列表')).toBeVisible()
  await expect(row(page, number)).toBeHidden()
  expect(await servers.received('dealBill')).toHaveLength(1)
})
