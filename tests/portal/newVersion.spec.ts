import { readFile, writeFile } from 'node:fs/promises'
import { expect, serveApp, test } from '../fixtures'
import { dialog, isKept, signIn, tap } from '../steps'

test.use({ serviceWorkers: 'allow' })

test('a new version is offered after the work, once, and runs as soon as its reader agrees', async ({
  browser,
}, info) => {
  const folder = info.outputPath('app')
  const server = await serveApp(folder)
  const page = await browser.newPage({ baseURL: server.address })
  const isNew = page.locator('#app[data-new]')
  const offer = dialog(page, '检测到新的版本')
  const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))

  await signIn(page)
  await isKept(page)
  await page.goto('/#/pages/user/login')
  await page.getByPlaceholder('账号').fill('1')
  await deployTo(folder)
  await comeBack()
  await page.waitForFunction(async () => (await navigator.serviceWorker.ready).waiting)
  await expect(offer).toBeHidden()
  await page.goBack()
  await tap(offer, '取消')
  await comeBack()
  await tap(page, '我的')
  await expect(offer).toBeHidden()

  await page.getByRole('button', { name: '版本检测' }).tap()
  await expect(isNew).toBeHidden()
  await tap(offer, '确定')
  await expect(isNew).toBeVisible()
  await page.getByRole('button', { name: '版本检测' }).tap()
  await expect(page.getByText('无版本更新')).toBeVisible()
  await page.close()
  await server.close()
})

/** Another first page, and the service worker that keeps it. */
async function deployTo(folder: string) {
  const change = async (file: string, from: RegExp, to: string) => {
    const text = await readFile(`${folder}/${file}`, 'utf8')
    expect(text).toMatch(from)
    await writeFile(`${folder}/${file}`, text.replace(from, to))
  }
  await change('index.html', /id="app"/, 'id="app" data-new')
  await change('sw.js', /(?<="revision":")\w+(?=","url":"index\.html")/, 'new')
}
