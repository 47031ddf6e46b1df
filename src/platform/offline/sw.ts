/** The service worker: it keeps the app on the phone, so that it starts without a network. */
declare const self: ServiceWorkerGlobalScope & {
  __WB_MANIFEST: readonly { url: string; revision: string | null }[]
}

importScripts('push.js')

const FOLDER = 'app'
/** More would take the line from the page that is being opened. */
const AT_ONCE = 4

/** Each file's path, and the key under which this version of it is kept: most names change with their content. */
const files = new Map(
  self.__WB_MANIFEST.map(({ url, revision }) => {
    const { pathname } = new URL(url, self.registration.scope)
    return [pathname, revision ? `${pathname}?${revision}` : pathname]
  }),
)

self.addEventListener('install', (event) => event.waitUntil(bringFiles().catch(tellWhy)))
self.addEventListener('activate', (event) => event.waitUntil(takeOver()))
self.addEventListener('message', (event) => {
  if (event.data === 'take over') void self.skipWaiting()
  if (event.data === 'take this page') event.waitUntil(self.clients.claim())
})
self.addEventListener('fetch', (event) => {
  const key = keyOf(event.request)
  if (key) event.respondWith(kept(key, event.request))
})

/** What an earlier try brought stays, so that a weak line gets there in the end. */
async function bringFiles(): Promise<void> {
  const cache = await caches.open(FOLDER)
  const there = new Set((await cache.keys()).map(({ url }) => url))
  const missing = [...files].filter(([, key]) => !there.has(new URL(key, location.href).href))
  const bring = async () => {
    for (let next = missing.shift(); next; next = missing.shift()) {
      const [path, key] = next
      const answer = await fetch(path, { cache: path === key ? 'default' : 'reload' })
      if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
      // A browser shows no page from an answer that it was led to.
      await cache.put(key, answer.redirected ? new Response(answer.body, answer) : answer)
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, bring))
}

/** A page learns only that it failed, and would wait for a better line. */
async function tellWhy(error: Error): Promise<never> {
  if (error.name === 'QuotaExceededError')
    for (const page of await self.clients.matchAll({ includeUncontrolled: true }))
      page.postMessage('phone is full')
  throw error
}

/** The pages that are open needn't be opened anew for that. */
async function takeOver(): Promise<void> {
  const cache = await caches.open(FOLDER)
  const now = new Set([...files.values()].map((key) => new URL(key, location.href).href))
  for (const request of await cache.keys()) if (!now.has(request.url)) await cache.delete(request)
  for (const name of await caches.keys()) if (name !== FOLDER) await caches.delete(name)
  await self.clients.claim()
}

/** The query is the page's own, and a path may leave out "index.html" or ".html". Servers answer for the rest. */
function keyOf({ method, url }: Request): string | undefined {
  const { origin, pathname } = new URL(url)
  if (method !== 'GET' || origin !== location.origin) return
  return (
    files.get(pathname) ??
    files.get(`${pathname}.html`) ??
    files.get(pathname.replace(/\/?$/, '/index.html'))
  )
}

async function kept(key: string, request: Request): Promise<Response> {
  const whole = await caches.match(key, { cacheName: FOLDER })
  const part = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get('range') ?? '')
  if (!whole || !part) return whole ?? fetch(request)
  return partOf(whole, Number(part[1]), part[2] ? Number(part[2]) + 1 : undefined)
}

/** Safari asks for a sound in parts, and doesn't play one that comes as a whole. */
async function partOf(whole: Response, from: number, end?: number): Promise<Response> {
  const file = await whole.blob()
  const part = file.slice(from, end)
  const headers = {
    'Content-Type': file.type,
    'Content-Range': `bytes ${from}-${from + part.size - 1}/${file.size}`,
  }
  return new Response(part, { status: 206, headers })
}
