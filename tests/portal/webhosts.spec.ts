import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { openFromWorkbench } from '../steps'

const hosted = (page: Page) => page.frameLocator('iframe')

async function photograph(page: Page) {
  const chooser = page.waitForEvent('filechooser')
  await hosted(page).getByRole('button', { name: '拍照' }).click()
  return chooser
}

test('a work order gets the photo that it asks for', async ({ page }) => {
  await openApp(page)
  await openFromWorkbench(page, '热线工单')
  await (await photograph(page)).setFiles('public/icon-192.png')
  await expect(hosted(page).getByAltText('照片')).toHaveAttribute('src', /^data:image\/png;base64,/)
})

test('an inspection with photo and position waits for the network and is sent once', async ({
  page,
  context,
  servers,
}) => {
  await openApp(page)
  await openFromWorkbench(page, '二供巡检任务')
  await hosted(page).getByRole('button', { name: '定位' }).click()
  await expect(hosted(page).getByText('121.4737,31.2304')).toBeVisible()
  await (await photograph(page)).setFiles('public/icon-192.png')
  await expect(hosted(page).getByAltText('照片')).toBeVisible()

  await context.setOffline(true)
  await hosted(page).getByRole('button', { name: '提交结果' }).click()
  const kept = () => sql(page, 'select id from tb_task_supply where finished = 0')
  await expect.poll(kept).toEqual([['S-1']])
  await context.setOffline(false)
  await expect(hosted(page).getByText('已提交')).toBeVisible()
  const [photos, ...more] = await servers.received('batch-file-watermark')
  expect([photos.files.length, more.length]).toEqual([1, 0])
  expect(await servers.received('submit/S-1')).toHaveLength(1)
})

test('a frame that moved to another site is neither heard nor answered', async ({ page }) => {
  // The stranger asks to leave the page, and notes what the app tells it.
  const stranger = `<p>nothing</p><script>
    onmessage = ({ data }) => (document.querySelector('p').textContent = JSON.stringify(data))
    parent.postMessage([{ cmd: 'back' }], '*')
  </script>`
  await page.route('https://stranger.example/**', (route) =>
    route.fulfill({ contentType: 'text/html', body: stranger }),
  )
  await openApp(page)
  await openFromWorkbench(page, '热线工单')
  const chooser = await photograph(page)
  await hosted(page)
    .locator('body')
    .evaluate(() => location.assign('https://stranger.example/'))
  await expect(hosted(page).getByText('nothing')).toBeVisible()
  await chooser.setFiles('public/icon-192.png')
  await page.waitForTimeout(500)
  await expect(hosted(page).getByText('nothing')).toBeVisible()
})

test("a bill's place shows without tiles, its address as text", async ({ page }) => {
  await page.route('**/services/map/**', (route) => route.abort())
  await openApp(page)
  const bill = { billno: 'GD1', adress: '青石巷&<b>12号', lan: '118.8', lon: '32.05' }
  const query = new URLSearchParams({ ...bill, gislon: '118.79', gislan: '32.04' })
  await page.goto(`/#/pages/user/maphrid?${query}`)
  await expect(hosted(page).getByText('地址 青石巷&<b>12号')).toBeVisible()
  await expect(hosted(page).getByText('1 km')).toBeVisible()
  await expect(hosted(page).getByRole('link', { name: '地图导航' })).toHaveAttribute(
    'href',
    /\?position=118\.8%2C32\.05&callnative=1$/,
  )
})

test('the position picker gives back the given point, a tapped one or a found one', async ({
  page,
}) => {
  await page.goto('/static/cbmap')
  const confirm = page.getByRole('button', { name: '确定' })
  await expect(confirm).toBeDisabled()

  const picked = async () => {
    const message = page.evaluate(
      () =>
        new Promise((tell) =>
          addEventListener('message', ({ data }) => tell(data[0]), { once: true }),
        ),
    )
    await confirm.click()
    return message
  }
  const given = '118.8012,32.0521'
  await page.evaluate((point) => Object(window).requestData(point), given)
  expect(await picked()).toBe(given)

  await page.locator('#l-map').click({ position: { x: 100, y: 200 } })
  expect(await picked()).toMatch(/^118\.8006\d+,32\.0529\d+$/)

  await page.getByPlaceholder('搜索地点').fill('第二小学')
  await page.getByRole('button', { name: '城东第二小学' }).click()
  expect(await picked()).toMatch(/^118\.814\d+,32\.046\d+$/)
})

test('a web app of the utility ends at the workbench', async ({ page }) => {
  await openApp(page)
  await openFromWorkbench(page, '工程安装')
  await hosted(page).getByRole('button', { name: '完成' }).click()
  await expect(page.getByRole('heading', { name: '外部应用' })).toBeVisible()
  await expect(page.locator('iframe')).toHaveCount(0)
})
