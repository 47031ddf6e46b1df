import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { dialog, fillLogin, photograph, reading, tap } from '../steps'

test('a utility with one server for everything signs in, loads a book and sends a reading', async ({
  page,
  servers,
}) => {
  const elsewhere: string[] = []
  page.on('request', (request) => {
    const { pathname } = new URL(request.url())
    if (/^\/(business|platform)\//.test(pathname)) elsewhere.push(pathname)
  })
  const open = async (place: string) => {
    await page.goto('about:blank')
    await page.goto(`/?edition=halvenorline#/pages/${place}`)
  }
  await open('user/login')
  await fillLogin(page)
  await page.getByRole('heading', { name: '服务入口' }).waitFor()

  await open('data/dataExtract')
  await page.getByRole('button', { name: '展开' }).tap()
  await page.getByRole('checkbox', { name: '青石巷片区二册' }).tap()
  await tap(page, '下载')
  await tap(page, '确定')
  await page.getByText('数据下载完成').waitFor()

  const clientId = '0102003301'
  await open(`data/meterDetail/index?clientId=${clientId}&sheetNo=010204`)
  await expect(reading(page)).toContainText(clientId)
  await photograph(page, () => tap(reading(page), '拍照'))
  for (const digit of '584') await tap(reading(page), digit)
  await reading(page).getByRole('radio', { name: '现场抄见' }).tap()
  await tap(reading(page), '上传')
  const finished = 'select finished from tb_task where clientId = ?'
  await expect.poll(() => sql(page, finished, clientId)).toEqual([[1]])

  await open('data/dataUpload')
  await tap(page, '上传抄表')
  await tap(dialog(page, '是否上传已抄表数据'), '确定')
  await page.getByText('上传成功', { exact: true }).waitFor()
  expect(await servers.received('hv/uploadCopyData')).toHaveLength(1)
  expect(elsewhere).toEqual([])
})
