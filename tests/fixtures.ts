import { test as base, type APIRequestContext, type BrowserContext } from '@playwright/test'
import { cp } from 'node:fs/promises'
import { preview, resolveConfig } from 'vite'

/** Orders one of the next replies of an endpoint: see `demo/control.ts` for what can happen to it. */
type Reply = Record<string, string | number | boolean | string[]>

/** What a journey asks of the stand-in servers. */
export class Servers {
  constructor(private readonly request: APIRequestContext) {}

  /** Sample data as it was at first, nothing received, no faults. */
  async reset() {
    await this.post('reset')
  }

  /** Everything that an endpoint accepted, in order; without a name, that of all of them. */
  async received(endpoint?: string) {
    const reply = await this.request.get('/demo/received', { params: endpoint ? { endpoint } : {} })
    return reply.json()
  }

  /** The next replies of an endpoint go wrong, one after the other, each in its way. */
  async fail(endpoint: string, ...replies: Reply[]) {
    await this.post('faults', { endpoint, replies })
  }

  private async post(lever: string, data?: object) {
    const reply = await this.request.post(`/demo/${lever}`, { data, timeout: 15_000 })
    if (!reply.ok()) throw new Error(`/demo/${lever}: ${reply.status()} ${await reply.text()}`)
  }
}

/**
 * `LATE=400` answers the database and each page's file so many ms later. It finds the steps that are right only on a
 * fast machine.
 */
const late = Number(process.env.LATE ?? 0)

async function slowDown(context: BrowserContext) {
  await context.addInitScript((late) => {
    window.Worker = class extends Worker {
      set onmessage(hear: (event: MessageEvent) => void) {
        super.onmessage = (event) => setTimeout(hear, late, event)
      }
    }
  }, late)
  await context.route(/assets.*\.js/, async (route) => {
    const isForLater = route.request().serviceWorker()
    if (!isForLater) await new Promise((go) => setTimeout(go, late))
    await route.continue().catch(() => {}) // its page may be gone by now
  })
}

/**
 * On a busy machine a short word has come and gone before a journey looks for it. It stays to be found, unseen, until the
 * next tap: what was told before that isn't the answer to it.
 */
function keepShortWords() {
  const kept = new Map<string | null, HTMLElement>()
  const forget = (text: string | null) => {
    kept.get(text)?.remove()
    kept.delete(text)
  }
  const NOTICE = '.van-toast.notice:not(:has(.van-loading))'
  const words = (nodes: NodeList) =>
    [...nodes]
      .filter((node) => node instanceof HTMLElement)
      .filter((node) => node.matches(NOTICE) && node.style.visibility !== 'hidden')
      .map(({ textContent }) => textContent)

  new MutationObserver((changes) => {
    for (const { addedNodes, removedNodes } of changes) {
      words(addedNodes).forEach(forget)
      for (const text of words(removedNodes)) {
        const word = document.createElement('div')
        word.textContent = text
        word.style.cssText = 'position: fixed; opacity: 0; pointer-events: none'
        document.body.append(word)
        kept.set(text, word)
      }
    }
  }).observe(document, { childList: true, subtree: true })
  const begin = () => {
    ;[...kept.keys()].forEach(forget)
    for (const notice of document.querySelectorAll<HTMLElement>(NOTICE))
      notice.style.visibility = 'hidden'
  }
  document.addEventListener('pointerdown', begin, { capture: true })
}

/** The built app with stand-in servers of its own, from a copy in `outDir` if a journey changes its files. */
export async function serveApp(outDir?: string) {
  if (outDir) {
    const { build } = await resolveConfig({ mode: 'test', logLevel: 'warn' }, 'serve')
    await cp(build.outDir, outDir, { recursive: true })
  }
  const server = await preview({
    mode: 'test',
    build: { outDir },
    preview: { port: 0, strictPort: false },
    logLevel: 'warn',
  })
  return { address: server.resolvedUrls!.local[0], close: () => server.close() }
}

/**
 * Each worker has a server of its own, which delivers the built app (`npm run journeys` builds it) together
 * with the stand-in servers. Each test begins with fresh sample data.
 */
export const test = base.extend<{ servers: Servers }, { address: string }>({
  address: [
    // eslint-disable-next-line no-empty-pattern -- the test runner wants to see a pattern here
    async ({}, use) => {
      const server = await serveApp()
      await use(server.address)
      await server.close()
    },
    { scope: 'worker', timeout: 30_000 },
  ],
  baseURL: ({ address }, use) => use(address),
  context: async ({ context }, use) => {
    await context.addInitScript(keepShortWords)
    if (late) await slowDown(context)
    await use(context)
  },
  servers: [
    async ({ request }, use) => {
      const servers = new Servers(request)
      await servers.reset()
      await use(servers)
    },
    { auto: true },
  ],
})

export { expect } from '@playwright/test'
