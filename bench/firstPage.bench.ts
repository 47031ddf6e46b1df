import { gzipSync } from 'node:zlib'
import type { Manifest } from 'vite'
import { onBuiltPage, type Bench } from './measure'

const start = 'index.html'

/**
 * The home tab comes with the app. What a start loads besides (the login
 * page, the dialogs) comes after it. The database engine runs in a worker and is not counted.
 */
const firstPage: Bench = () =>
  onBuiltPage('/', async (page) => {
    const body = async (file: string) => (await page.request.get(`/${file}`)).body()
    const kilobytes = async (files: Iterable<string>) => {
      let bytes = 0
      for (const file of files) bytes += gzipSync(await body(file)).length
      return bytes / 1024
    }
    const manifest: Manifest = JSON.parse(String(await body('.vite/manifest.json')))
    const loaded = await page.evaluate(() =>
      performance.getEntriesByType('resource').map((entry) => new URL(entry.name).pathname),
    )
    const all = filesOf(manifest, Object.keys(manifest))
    const name = 'First page, scripts and styles'
    return [
      {
        name,
        value: await kilobytes(filesOf(manifest, [start])),
        unit: 'KB',
        atMost: 120,
      },
      {
        name: 'The same with all that a first start loads',
        value: await kilobytes([...all].filter((file) => loaded.includes(`/${file}`))),
        unit: 'KB',
      },
    ]
  })

/** The scripts and styles of these chunks and of all that they import at once. */
function filesOf(manifest: Manifest, chunks: string[]): Set<string> {
  const seen = new Set<string>()
  const files = new Set<string>()
  const visit = (key: string) => {
    if (seen.has(key)) return
    seen.add(key)
    const chunk = manifest[key]
    if (!chunk) throw new Error(`The build has no ${key}`)
    if (chunk.isWorker) return
    for (const file of [chunk.file, ...(chunk.css ?? [])])
      if (/\.(js|css)$/.test(file)) files.add(file)
    chunk.imports?.forEach(visit)
  }
  chunks.forEach(visit)
  return files
}

export default firstPage
