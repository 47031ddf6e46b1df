import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const settings = readFileSync(new URL('../docs/nginx.conf', import.meta.url), 'utf8')

type Values = Record<string, string>
const filledIn = (text: string, values: Values) =>
  text.replace(/\$(\w+)/g, (_, name) => values[name] ?? '')

/** What the web server's `map` blocks make of a request, in their order. */
function mapped(values: Values): Values {
  const all = { ...values }
  for (const [, source, name, block] of settings.matchAll(/^map (\S+) \$(\w+) \{\n(.*?)^\}/gms)) {
    const value = filledIn(source, all)
    const lines = [...block.matchAll(/^ +(?:"([^"]+)"|(\S+)) +(?:"([^"]*)"|([^\s;]+));/gm)]
    const rules = lines.map(([, quoted, bare, text, word]) => [quoted ?? bare, text ?? word])
    const fits = ([key]: string[]) =>
      key.startsWith('~*') ? new RegExp(key.slice(2), 'i').test(value) : key === value
    all[name] = (rules.find(fits) ?? rules.find(([key]) => key === 'default')!)[1]
  }
  return all
}

const headers = (uri: string, type = '') => {
  const { velmora_sandbox, velmora_uploaded } = mapped({ uri, sent_http_content_type: type })
  return [velmora_sandbox, velmora_uploaded]
}

const FILE = '/business/interface/file/down'

it.each([
  'text/html; charset=utf-8',
  'TEXT/HTML',
  'text/html; image/png',
  'text/html video/x',
  'image/png, text/html',
  'image/svg+xml',
  'video/x+xml',
  'text/xsl',
  'unknown/unknown',
  '*/*',
  '',
])('lets no uploaded file of the type "%s" run as a page of the app', (type) => {
  for (const uri of [FILE, `${FILE}/`, `${FILE};a=b`, '/x/file/Down', '/api/external/readImg/'])
    expect(headers(uri, type), uri).toEqual(['sandbox', 'nosniff'])
  expect(headers('/platform/oss-api/api/v1/file', type)).toEqual(['sandbox', 'nosniff'])
  expect(headers('/platform/inspection/index.html', type)).toEqual(['', ''])
})

it.each(['image/png', 'image/jpeg;charset=UTF-8', 'application/pdf', 'audio/mpeg', 'video/mp4'])(
  'shows an uploaded %s as it is',
  (type) => expect(headers(FILE, type)).toEqual(['', 'nosniff']),
)
