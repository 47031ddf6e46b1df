import { expect, test } from '../../fixtures'
import { dialog, figureIn, key, photograph, reading, screen, tap } from '../../steps'
import { inTheMorning, openScreen } from './tryScreen'

test.beforeEach(inTheMorning)

test('Pirrowe reads the dial off its photo, which no reading does without', async ({ page }) => {
  await openScreen(page, 'dcopy/copyMeterDetailPirrowe')
  const field = page.getByLabel('本期行至')
  await field.fill('99999')
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('录入抄表必须拍照')).toBeVisible()
  await field.fill('')

  await photograph(page, async () => {
    await page.getByRole('button', { name: '拍照识别' }).tap()
    await page.getByText('拍摄', { exact: true }).tap()
  })
  await expect.poll(() => figureIn(field)).toMatch(/^\d+$/)
  await expect(key(page, '照片1')).toBeVisible()
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('抄表成功')).toBeVisible()
})

test('Pirrowe: a photo opens on its own page, and deleted there it no longer lets a reading pass', async ({
  page,
}) => {
  await openScreen(page, 'dcopy/copyMeterDetailPirrowe')
  await photograph(page, () => tap(reading(page), '拍照'))
  await tap(reading(page), '照片1')
  await tap(screen(page, '图片上传'), '删除')
  await tap(dialog(page), '确定')
  await expect(key(reading(page), '拍照')).toBeVisible()
  await expect(key(reading(page), '照片1')).toBeHidden()
  await reading(page).getByLabel('本期行至').fill('99999')
  await tap(reading(page), '保存')
  await expect(page.getByText('录入抄表必须拍照')).toBeVisible()
})
