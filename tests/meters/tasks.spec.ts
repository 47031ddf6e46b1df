import type { Page } from '@playwright/test'
import { fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { dialog, downloadCodes, goOffline, row, screen, signIn, tab, tap } from '../steps'

test.use({ serviceWorkers: 'allow' })

const putBack = { chType: 'YT', newMeterNo: '418822396', oldTo: 1300, newTo: 1300 }
const threePhotos = expect.stringMatching(/^[^,]+\.jpg,[^,]+\.jpg,[^,]+\.jpg$/)

async function keep(page: Page, answers: Record<string, string>, photos: readonly string[] = []) {
  await tap(page, '信息录入')
  await fillIn(page, answers)
  for (const place of photos) await photographField(page, place)
  await tap(page, '保存')
  await tap(page, '确定')
}

test('meters are changed without a network, and each task is sent once', async ({
  page,
  context,
  servers,
}) => {
  await signIn(page)
  await downloadCodes(page)
  await page.goto('/#/pages/business/offmeter/offTableList')
  await tap(page, '下载任务')
  await expect(tab(page, '待办(53)')).toBeVisible()
  await goOffline(page)

  const places = ['拆表底度', '新表起度', '表柱']
  await row(page, '汪静怡').tap()
  await keep(page, { 新表身号: '520119046', 拆表底度: '410' }, places)
  await expect(tab(page, '待上传(1)')).toBeVisible()
  // The same account has a second meter.
  await row(page, '汪静怡').tap()
  await keep(page, { 换表方式: '不处理', 备注信息: '井盖打不开，无法换表' })
  await expect(tab(page, '待上传(2)')).toBeVisible()
  await row(page, '石望舒').tap()
  await keep(page, { 新表身号: '418822276', 备注信息: '井深,积水' }, places)
  await expect(tab(page, '待上传(3)')).toBeVisible()
  await row(page, '叶知夏').tap()
  await keep(page, { 拆表底度: '1300', 换表方式: '原表退回' }, places)
  await tab(page, '待上传(4)').tap()
  await tap(page, '上传')
  await expect(page.getByText('当前无网络，请打开网络进行上传')).toBeVisible()

  await context.setOffline(false)
  await tap(page, '上传')
  await expect(page.getByRole('listitem').first()).toContainText('已被用户 0102003182 使用')
  await tap(page, '修改')
  await keep(page, { 新表身号: '520119047' })
  await expect(screen(page, '换表数据上传')).toBeVisible()
  await tap(page, '上传')
  await expect(page.getByText('已上传完毕')).toBeVisible()

  const sent = await servers.received('meterService/uploadChgMeterInfo')
  expect(sent.map(({ body }: { body: object }) => body)).toMatchObject([
    { newMeterNo: '520119046', oldTo: 410, photoFile: threePhotos },
    putBack,
    { chType: 'BC', photoFile: '' },
    { newMeterNo: '520119047', remark: '井深，积水,', photoFile: threePhotos },
  ])
  expect(await servers.received('file/upload')).toHaveLength(9)
})

test('a meter is taken from a customer who does not pay', async ({ page, servers }) => {
  await signIn(page)
  await downloadCodes(page)
  await page.goto('/#/pages/data/tableDismantling')
  await page.getByText('欠费拆表').tap()
  await row(page, '表身号').tap()
  await tap(page, '信息录入')
  await fillIn(page, { 拆表底度: '12', 拆表方式: '卸表' })
  await photographField(page, '上传图片')
  await tap(page, '提交数据')
  await tap(dialog(page, '拆表底度12小于上期行至'), '取消')
  await fillIn(page, { 拆表底度: '1200' })
  await servers.fail('meterService/uploadRemoMeterInfo', { code: 500, msg: '忙' })
  await tap(page, '提交数据')
  await tap(page, '确定')
  await expect(page.getByText('上传失败')).toBeVisible()
  await tap(page, '提交数据')
  await tap(page, '确定')
  await expect(page.getByText('提交成功')).toBeVisible()
  expect(await servers.received('meterService/uploadRemoMeterInfo')).toHaveLength(1)
})
