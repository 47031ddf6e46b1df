// A picture of a page as the phone shows it:
//   node scripts/shot.mjs <url> <out.png> [--signin] [--wait ms]
import { parseArgs } from 'node:util'
import { chromium } from 'playwright-core'
import { needChromium } from './chromium.mjs'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { signin: { type: 'boolean' }, wait: { type: 'string', default: '500' } },
})
const [url, picture] = positionals
if (!url || !picture) {
  console.error('node scripts/shot.mjs <url> <out.png> [--signin] [--wait ms]')
  process.exit(1)
}

const browser = await chromium.launch({ executablePath: needChromium(), timeout: 20_000 })
try {
  const context = await browser.newContext({
    baseURL: new URL(url).origin,
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    permissions: ['geolocation'],
    geolocation: { latitude: 31.2304, longitude: 121.4737 },
  })
  context.setDefaultTimeout(15_000)
  const page = await context.newPage()
  page.on('pageerror', (error) => console.error('Error on the page:', error.message))
  page.on('console', (message) => message.type() === 'error' && console.error(message.text()))

  if (values.signin) await signIn(page)
  await page.goto(url)
  await page.waitForTimeout(Number(values.wait))
  await page.screenshot({ path: picture })
  console.log(picture)
} finally {
  await browser.close()
}

/** Signs the sample account in through the login form. */
async function signIn(page) {
  await page.goto('/#/pages/user/login')
  await page.getByPlaceholder('账号').fill('1001')
  await page.getByPlaceholder('密码').fill('123456')
  await page.getByPlaceholder('请输入验证码').fill('8888')
  const button = page.getByRole('button', { name: '登录', exact: true })
  await button.click()
  await button.waitFor({ state: 'hidden' })
}
