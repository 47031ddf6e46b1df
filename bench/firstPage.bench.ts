import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import type { Manifest } from 'vite'
import { onBuiltPage, type Bench } from './measure'

/** What the phone loads before the home tab stands. The database engine comes in a worker beside it. */
const firstPage: Bench = async () => {
  const manifest: Manifest = JSON.parse(readFileSync('dist/.vite/manifest.json', 'utf8'))
  const ofThePage = new Set(
    Object.values(manifest).flatMap((chunk) => [chunk.file, ...(chunk.css ?? [])]),
  )
  const loaded = await onBuiltPage('/', (page) =>
    page.evaluate(() => performance.getEntriesByType('resource').map((entry) => entry.name)),
  )
  const files = [...new Set(loaded.map((url) => new URL(url).pathname.slice(1)))].filter(
    (file) => ofThePage.has(file) && /\.(js|css)$/.test(file),
  )
  const bytes = files.reduce(
    (total, file) => total + gzipSync(readFileSync(`dist/${file}`)).length,
    0,
  )
  return [
    { name: 'First page, scripts and styles, gzip', value: bytes / 1024, unit: 'KB', atMost: 120 },
  ]
}

export default firstPage
