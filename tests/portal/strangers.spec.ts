import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'

const hosted = (page: Page) => page.frameLocator('iframe')

/** Asks for all that the app does for its own web apps, notes what it is told, and would take the app's place. */
const stranger = `<p>nothing</p>
  <button onclick="top.location = 'https://stranger.example/fake'">go</button>
  <script>
    onmessage = ({ data }) => (document.querySelector('p').textContent = JSON.stringify(data))
    parent.postMessage([{ cmd: 'getPosition' }], '*')
    const submitResults = [{ columncode: 'a', value: 'forged' }]
    parent.postMessage([{ cmd: 'inspectData', data: { subtaskId: 'S-1', submitResults } }], '*')
  </script>`

/** What the stranger was asked for, by whole address. */
async function meetStranger(page: Page) {
  const asked: string[] = []
  await page.route('https://stranger.example/**', (route) => {
    asked.push(route.request().url())
    return route.fulfill({ contentType: 'text/html', body: stranger })
  })
  return asked
}

/** By a link, as somebody sends it: the app starts anew. */
async function follow(page: Page, place: string, url: string) {
  await page.goto('about:blank')
  await page.goto(`/#/pages/webfolder/${place}=${encodeURIComponent(url)}`)
}

const site = 'https://stranger.example/x'

test('no link makes the app frame itself and pass its login on', async ({ page, baseURL }) => {
  await openApp(page)
  const asked = await meetStranger(page)
  for (const inner of ['webView?url', 'showFile?fileUrl']) {
    // Another query: a browser frames no page in itself.
    const app = `${baseURL}?a#/pages/webfolder/${inner}=${site}`
    for (const host of ['H5secondarySupply', 'H5EgWorkerOrder', 'externalChain']) {
      await follow(page, `${host}?url`, app)
      await expect(page.getByText('无法打开此地址')).toBeVisible()
      await expect(page.locator('iframe')).toHaveCount(0)
    }
  }
  expect(asked).toEqual([])
})

test('a file on a server behind the app is a stranger, too', async ({ page, baseURL }) => {
  await openApp(page)
  const asked = page.waitForRequest('**/business/**/down*')
  const file = `<p></p><script>
    try { document.querySelector('p').textContent = localStorage['velmora.token'] }
    catch { document.querySelector('p').textContent = 'nothing to read' }
  </script>`
  await page.route('**/business/**/down*', (route) =>
    route.fulfill({ contentType: 'text/html', body: file }),
  )
  await follow(page, 'externalChain?url', `${baseURL}business/interface/down?fileid=1`)
  expect((await asked).url()).not.toContain('token')
  await expect(hosted(page).getByText('nothing to read')).toBeVisible()
})

test('a stranger gets no rights of an inspection, and his name stands above him', async ({
  page,
  servers,
}) => {
  await openApp(page)
  const asked = await meetStranger(page)
  await follow(page, 'H5secondarySupply?url', site)
  await expect(page.getByRole('heading', { name: 'stranger.example' })).toBeVisible()
  await expect(hosted(page).getByText('nothing')).toBeVisible()
  await page.waitForTimeout(500)
  await expect(hosted(page).getByText('nothing')).toBeVisible()
  expect(await servers.received('submit/S-1')).toEqual([])
  expect(asked).toEqual([site])
})

test('a framed stranger never takes the place of the app', async ({ page }) => {
  await openApp(page)
  const asked = await meetStranger(page)
  await follow(page, 'externalChain?url', site)
  await hosted(page).getByRole('button', { name: 'go' }).tap()
  await page.waitForTimeout(500)
  await expect(page.getByRole('button', { name: '返回', exact: true })).toBeVisible()
  expect(asked).toEqual([site])
})
