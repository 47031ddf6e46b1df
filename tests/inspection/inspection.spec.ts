import { fillIn } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { openFromWorkbench, photograph, tap } from '../steps'

test.use({
  permissions: ['geolocation'],
  geolocation: { longitude: 118.79, latitude: 32.04 },
})

const NEXT_POINT = 9000

test('an inspector is tracked on his way, also after the app was closed, and reports a repair', async ({
  page,
  context,
  servers,
}) => {
  const points = async () =>
    (await servers.received('meterService/checkGpsUpload')).map(
      ({ body }: { body: { gpspoint: string } }) => body.gpspoint.slice(0, 7),
    )
  const strip = (of: typeof page) => of.getByRole('status').filter({ hasText: '巡检中' })

  await page.clock.install()
  await openApp(page)
  await openFromWorkbench(page, '下载巡检')
  await tap(page, '下载')
  await expect(page.getByText('巡检数据下载成功')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '巡检列表' }).click()
  await page.getByRole('button', { name: '管网日常巡检' }).click()
  await page.getByRole('button', { name: '巡检开始' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(strip(page)).toBeVisible()
  await page.clock.fastForward(NEXT_POINT)
  await expect.poll(points).toEqual(['118.801'])

  await servers.fail('meterService/checkGpsUpload', { status: 500 })
  await page.clock.fastForward(NEXT_POINT)
  await expect(page.getByText('位置未能上传')).toBeVisible()
  const inspection = page.url()
  await page.close()
  await context.setGeolocation({ longitude: 118.81, latitude: 32.05 })
  const again = await context.newPage()
  await again.clock.install()
  await again.goto(inspection)
  await expect(strip(again)).toBeVisible()
  await again.clock.fastForward(NEXT_POINT)
  await expect.poll(points).toEqual(['118.801', '118.821'])

  await again.getByRole('button', { name: '工程上报' }).click()
  await fillIn(again, { 地址: '青石巷9号门前', 类型: '井盖缺失', 申请原因: '井盖碎裂' })
  await photograph(again, () => again.getByRole('button', { name: '上传图片拍照' }).tap())
  await again.getByRole('button', { name: '提交数据' }).click()
  await expect(again.getByText('提交成功')).toBeVisible()
  const [{ body: report }] = await servers.received('meterService/addProjectInfo')
  expect(report).toMatchObject({ checkid: '10011', address: '青石巷9号门前', managetype: '4' })

  await fillIn(again, { 巡检备注: '一处井盖碎裂，已上报' })
  await again.getByRole('button', { name: '巡检结束' }).click()
  await again.getByRole('button', { name: '确定' }).click()
  await expect(strip(again)).toBeHidden()
  const [{ body: end }] = await servers.received('copy/patrolTaskUpdate')
  expect(end.param).toEqual([{ checkId: '10011', checkRemark: '一处井盖碎裂，已上报' }])
})
