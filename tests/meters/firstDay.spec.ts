import { fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { fillLogin, openFromWorkbench, row, tab, tap } from '../steps'

test.use({ serviceWorkers: 'allow' })

test('an installer loads his changes on a new phone, works without a network at once, and sends in the evening', async ({
  page,
  context,
  servers,
}) => {
  test.slow()
  await page.goto('/')
  await fillLogin(page, { account: '1005' })
  await openFromWorkbench(page, '离线换表')
  await tap(page, '下载任务')
  await expect(tab(page, '待办(4)')).toBeVisible()
  await tap(page, '返回')
  await tap(page, '首页')
  await expect(page.getByText('应用已保存到手机')).toBeVisible({ timeout: 60_000 })

  // Nothing is opened anew: each page below comes to the screen for the first time.
  await context.setOffline(true)
  await openFromWorkbench(page, '离线换表')
  await row(page, '董小满').tap()
  await tap(page, '信息录入')
  await fillIn(page, { 新表身号: '520119047', 拆表底度: '230' })
  for (const place of ['拆表底度', '新表起度', '表柱']) await photographField(page, place)
  await tap(page, '保存')
  await tap(page, '确定')
  await expect(tab(page, '待上传(1)')).toBeVisible()

  await context.setOffline(false)
  await tab(page, '待上传(1)').tap()
  await tap(page, '上传')
  await expect(page.getByText('已上传完毕')).toBeVisible()
  const [{ body }] = await servers.received('meterService/uploadChgMeterInfo')
  expect(body).toMatchObject({ newMeterNo: '520119047', oldTo: 230 })
  const photos = await servers.received('file/upload')
  expect(body.photoFile.split(',').toSorted()).toEqual(
    photos.map(({ body: { filename } }: { body: { filename: string } }) => filename).toSorted(),
  )
})
