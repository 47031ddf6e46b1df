import { chromium, type BrowserContextOptions, type Page } from 'playwright-core'
import { createServer, preview } from 'vite'
import { needChromium } from '../scripts/chromium.mjs'

/** One line of the table that `npm run bench` prints. Above `atMost` the run fails. */
export interface Measure {
  name: string
  value: number
  unit: string
  atMost?: number
}

/** The default export of each `bench/*.bench.ts`. */
export type Bench = () => Promise<Measure[]>

/** Allowing service workers keeps the app on the phone, for starts without a network. */
type Phone = Pick<BrowserContextOptions, 'serviceWorkers'>

/** Opens a page of the built app, for what a phone would load. */
export async function onBuiltPage<T>(
  path: string,
  run: (page: Page) => Promise<T>,
  phone?: Phone,
): Promise<T> {
  const server = await preview({
    mode: 'test',
    preview: { port: 0, strictPort: false },
    logLevel: 'warn',
  })
  try {
    return await onPage(new URL(path, server.resolvedUrls!.local[0]), run, phone)
  } finally {
    await server.close()
  }
}

/** Opens a page of the sources, such as one in `bench/` that calls modules of the app. */
export async function onSourcePage<T>(path: string, run: (page: Page) => Promise<T>): Promise<T> {
  const server = await createServer({
    mode: 'test',
    server: { port: 0, strictPort: false, hmr: false, watch: null },
    cacheDir: '.cache/vite-bench',
    logLevel: 'warn',
  })
  try {
    await server.listen()
    return await onPage(new URL(path, server.resolvedUrls!.local[0]), run)
  } finally {
    await server.close()
  }
}

async function onPage<T>(
  url: URL,
  run: (page: Page) => Promise<T>,
  { serviceWorkers = 'block' }: Phone = {},
): Promise<T> {
  const browser = await chromium.launch({ executablePath: needChromium(), timeout: 20_000 })
  try {
    const context = await browser.newContext({ baseURL: url.origin, serviceWorkers })
    context.setDefaultTimeout(60_000)
    const page = await context.newPage()
    await page.goto(url.href, { waitUntil: 'networkidle' })
    return await run(page)
  } finally {
    await browser.close()
  }
}

/** From now on the page's processor is that of a plain phone. */
export async function slowDown(page: Page, times = 4): Promise<void> {
  const phone = await page.context().newCDPSession(page)
  await phone.send('Emulation.setCPUThrottlingRate', { rate: times })
}

export function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1]
}
