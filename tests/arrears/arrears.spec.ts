import type { Page } from '@playwright/test'
import { fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { dialog, openFromWorkbench, tap } from '../steps'

async function submit(page: Page) {
  await tap(page, '提交')
  await page.getByRole('button', { name: '确定' }).click()
}

test('a visit reaches the server with its photo, and one that did not get through is sent later', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await page.goto('/?on=showTemplate,censusTemplate,loaderFee#/pages/data/dataExtract')
  await tap(page, '下载')
  await page.getByText('催费数据下载').click()
  await expect(page.getByText('催费数据下载成功')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await page.goBack()
  await openFromWorkbench(page, '催费表册')
  const book = page.getByRole('button', { name: '青石巷片区一册' })
  await expect(book).toContainText('未抄表总户数:18')
  await book.click()

  await page.getByRole('button', { name: '0102003152' }).click()
  await photographField(page, '照片')
  await fillIn(page, { 催缴方式: '电话催缴', 备注: '月底前缴清' })
  await submit(page)
  await expect(page.getByText('更新成功')).toBeVisible()
  const [photo] = await servers.received('file/upload')
  const [visit] = await servers.received('fee/reminderFeeUpload')
  expect(visit.body.param).toEqual([
    expect.objectContaining({ cardno: '0102003152', remindResult: '月底前缴清' }),
  ])
  expect(visit.body.param[0].photofile).toBe(photo.body.filename)
  await expect(page.getByText('已催费(1)')).toBeVisible()

  await servers.fail('fee/reminderFeeUpload', { status: 502 })
  await page.getByRole('button', { name: '0102003153' }).click()
  await fillIn(page, { 备注: '家中无人，已贴通知单' })
  await submit(page)
  await expect(page.getByText('未能上传，已保存在手机上')).toBeVisible()
  await expect(page.getByRole('button', { name: '0102003153' })).toContainText('未上传')
  await page.goBack()
  await page.getByRole('button', { name: '上传催费任务（1）' }).click()
  await tap(dialog(page, '上次提交结果不明'), '确定')
  await expect(book).toContainText('未抄表总户数:16')
  expect(await servers.received('fee/reminderFeeUpload')).toHaveLength(2)
})

test('a request for special treatment is decided and leaves the list', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await openFromWorkbench(page, '特殊处理')
  const request = page.getByRole('button', { name: '0102003153' })
  await request.click()
  await fillIn(page, { 审批结论: '不同意', 审批意见: '读数无误' })
  await page.getByRole('button', { name: '提交数据' }).click()
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '0102003152' })).toBeVisible()
  await expect(request).toBeHidden()
  const [{ body }] = await servers.received('fee/dealspecial')
  expect(body).toMatchObject({ requestId: 3002, dealResult: '0', dealRemark: '读数无误' })
})
