import type { Route } from '@playwright/test'
import { expect, test } from '../fixtures'
import { fillLogin, goOffline, isKept, signIn, tap } from '../steps'

test.use({ serviceWorkers: 'allow' })

test('without a network the installed app starts, and outside pages stay outside', async ({
  page,
}) => {
  await signIn(page)
  await goOffline(page)

  await page.goto('/?edition=halvenoreg')
  const workbench = page.getByRole('button', { name: '工作台' })
  await workbench.click()
  await expect(workbench).toHaveAttribute('aria-current', 'page')

  await expect(page.goto('/platform/a-page-of-a-server?id=1')).rejects.toThrow()
})

test('a sound comes in the parts that an iPhone asks for', async ({ page }) => {
  await page.goto('/')
  await isKept(page)
  const [status, place, size] = await page.evaluate(async () => {
    const address = '/static/audio/ccycsx.mp3'
    const sound = new Audio(address)
    sound.muted = true // nobody has touched the page
    await sound.play()
    const part = await fetch(address, { headers: { Range: 'bytes=2-3' } })
    return [part.status, part.headers.get('Content-Range'), (await part.blob()).size]
  })
  expect([status, size]).toEqual([206, 2])
  expect(place).toMatch(/^bytes 2-3\/\d{4,}$/)
})

test('who signs in after the app has come to the phone is told so, once', async ({ page }) => {
  const told = page.getByText('应用已保存到手机')
  await page.goto('/')
  await isKept(page)
  await fillLogin(page)
  await expect(told).toBeVisible()
  await tap(page, '知道了')
  await expect(told).toBeHidden()
  await page.reload()
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
  await page.waitForTimeout(3000) // the app looks for its copy once the page stands
  await expect(told).toBeHidden()
})

test('a window that was on its way when the app came onto the phone needs no network either', async ({
  page,
  context,
}) => {
  const other = await context.newPage()
  const whenKept = async (route: Route) => {
    await isKept(page)
    await route.continue()
  }
  await other.route('/', whenKept, { times: 1 })
  await Promise.all([other.goto('/'), page.goto('/')])
  await isKept(other)
})
