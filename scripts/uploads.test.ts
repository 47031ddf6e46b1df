import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const settings = readFileSync(new URL('../docs/nginx.conf', import.meta.url), 'utf8')

type Values = Record<string, string | undefined>
const filledIn = (text: string, values: Values) =>
  text.replace(/\$(\w+)/g, (_, name) => values[name] ?? '')

const MAPS = /^map (?:"([^"]+)"|(\S+)) \$(\w+) \{\n(.*?)^\}/gms
const LINES = /^ +(?:"([^"]+)"|([^\s#]+)) +(?:"([^"]*)"|([^\s;]+));/gm

/** What the web server's `map` blocks make of a request, in their order. */
function mapped(values: Values): Values {
  const all = { ...values }
  for (const [, quotedSource, source, name, block] of settings.matchAll(MAPS)) {
    const value = filledIn(quotedSource ?? source, all)
    const rules = [...block.matchAll(LINES)].map(([, quoted, bare, text, word]) => {
      const [, how, pattern] = /^~(\*?)(.*)/.exec(quoted ?? bare) ?? []
      const found = pattern === undefined ? undefined : RegExp(pattern, how && 'i').exec(value)
      return { key: quoted ?? bare, found, result: text ?? word }
    })
    const rule =
      rules.find(({ key, found }) => found || key === value) ??
      rules.find(({ key }) => key === 'default')!
    Object.assign(all, rule.found?.groups)
    all[name] = filledIn(rule.result, all)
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
  for (const uri of ['/business/upload/a.html', '/api/file/view', '/services/warehouse/wms-api/x'])
    expect(headers(uri, type), uri).toEqual(['sandbox', 'nosniff'])
  expect(headers('/platform/oss-api/api/v1/file', type)).toEqual(['sandbox', 'nosniff'])
  expect(headers('/platform/inspection/index.html', type)).toEqual(['', ''])
})

it.each(['image/png', 'image/jpeg;charset=UTF-8', 'application/pdf', 'audio/mpeg', 'video/mp4'])(
  'shows an uploaded %s as it is',
  (type) => expect(headers(FILE, type)).toEqual(['', 'nosniff']),
)

const HOST = 'velmora.example'
it.each([
  ['/business/x', '/y/?z=1', '/business/y/?z=1'],
  ['/business/x', `http://${HOST}/y/`, '/business/y/'],
  ['/business/x', 'http://10.0.0.5:8080/y/', '/business/y/'],
  ['/business/x', `http://${HOST}/business/y/`, '/business/y/'],
  ['/business/x', '/platform/y/', '/platform/y/'],
  ['/business/x', `https://sso.example/?back=http://${HOST}/y`, undefined],
  ['/business/x', 'y/', undefined],
  ['/platform/x', '/y/', '/platform/y/'],
  ['/services/map/x', '/map/y/', '/services/map/y/'],
  ['/api/x', '/api/y/', '/api/y/'],
])('leads who asked for %s and is sent to %s to %s', (uri, velmora_to, way = velmora_to) => {
  const answer = { uri, http_host: HOST, proxy_host: '10.0.0.5:8080', velmora_to }
  expect(mapped(answer).velmora_redirect).toBe(way)
})
