import { gzipSync } from 'node:zlib'
import type { Manifest } from 'vite'
import { onBuiltPage, type Bench } from './measure'

/** What the phone loads before the home tab stands. The database engine comes in a worker beside it. */
const firstPage: Bench = () =>
  onBuiltPage('/', async (page) => {
    const body = async (url: string) => (await page.request.get(url)).body()
    const manifest: Manifest = JSON.parse(String(await body('/.vite/manifest.json')))
    const ofPages = Object.values(manifest)
      .filter((chunk) => !chunk.isWorker)
      .flatMap((chunk) => [chunk.file, ...(chunk.css ?? [])])
    const loaded = await page.evaluate(() =>
      performance.getEntriesByType('resource').map((entry) => new URL(entry.name).pathname),
    )
    const files = ofPages.filter((file) => /\.(js|css)$/.test(file) && loaded.includes(`/${file}`))
    let bytes = 0
    for (const file of new Set(files)) bytes += gzipSync(await body(`/${file}`)).length
    return [
      { name: 'First page, scripts and styles', value: bytes / 1024, unit: 'KB', atMost: 120 },
    ]
  })

export default firstPage
