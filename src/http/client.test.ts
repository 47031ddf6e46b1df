import { beforeEach, describe, expect, it, vi } from 'vitest'
import { thisArea } from '@/config/thisArea'
import type { HttpAnswer, HttpRequest } from '@/platform/http'
import { storage } from '@/platform/storage'
import { useUser } from '@/store/user'
import { decrypt, encrypt } from './cipher'
import type { PlatformError, Reply } from './client'
import { isUnanswered } from './attempt'
import { RequestFailed } from './failure'
import { httpUtil } from './httpUtil'
import { goOnWithoutLogin, onRefusedLogin } from './loginState'
import { unifyPlatHttpUtil } from './unifyPlatHttpUtil'
import { uploadFiles } from './upload'

const send = vi.hoisted(() => vi.fn<(request: HttpRequest) => Promise<HttpAnswer>>())
vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send }))

const BASE = thisArea.URL_BASE
const KEY = '0123456789abcdef'
const FORM = { 'Content-Type': 'application/x-www-form-urlencoded' }
const JSON_TYPE = { 'Content-Type': 'application/json;charset=UTF-8' }
const answer = (statusCode: number | undefined, data: unknown = {}): HttpAnswer => ({
  statusCode,
  data,
  header: {},
})

const identityKeys = {
  token: 'T1',
  tenantId: '7',
  tenant: 'schema',
  ltdno: '01',
  userName: '张三',
  userId: 'u-1',
}
const platformIdentity = {
  'x-tenantid-header': '7',
  'x-userid-header': 'u-1',
  Authorization: 'Bearer T1',
}
const identity = {
  ...platformIdentity,
  'x-tenant-schema': 'schema',
  'x-ltdno-header': '01',
  'x-username-header': '张三',
}

function signIn(values: Record<string, unknown> = identityKeys) {
  for (const [key, value] of Object.entries(values)) storage.set(key, value)
}

function sent() {
  const { url, method, header, body, query } = send.mock.lastCall![0]
  return { url, method, header, body: query ? query.toString() : body }
}

beforeEach(() => {
  for (const key of storage.keys()) storage.remove(key)
  thisArea.encryptino = false
  send.mockReset().mockResolvedValue(answer(200))
})

describe('what goes out', () => {
  const body = { a: '1&2', list: [1], none: undefined }
  const form = 'a=1%262&list=%5B1%5D'
  const json = '{"a":"1&2","list":[1]}'
  const whole = 'https://else.where/x'

  it.each([
    ['request', () => httpUtil.request({ url: 'x', data: body }), 'GET', 'x', FORM, form],
    ['get', () => httpUtil.get('x', body), 'GET', 'x', {}, form],
    ['form post', () => httpUtil.post('x', body), 'POST', 'x', FORM, form],
    ['json post', () => httpUtil.post('x', body, 'json'), 'POST', 'x', JSON_TYPE, json],
    [
      'json1 post',
      () => httpUtil.post('x', body, 'json1'),
      'POST',
      'x',
      FORM,
      `data=${encodeURIComponent(json)}`,
    ],
    ['put', () => httpUtil.put('x', body), 'PUT', 'x', JSON_TYPE, json],
    ['postData', () => httpUtil.postData('x', body, 'json'), 'POST', 'x', FORM, form],
    ['delete', () => httpUtil.delete('x', body), 'DELETE', 'x', FORM, form],
    ['"0" as whole address', () => httpUtil.post(whole, '', '', {}, '0'), 'POST', whole, FORM, ''],
  ])('%s', async (_name, ask, method, path, header, wire) => {
    signIn()
    await ask()
    const url = path === whole ? whole : BASE + path
    expect(sent()).toEqual({ url, method, header: { ...header, ...identity }, body: wire })
  })

  it('the platform client tells less of the user and speaks JSON', async () => {
    signIn()
    await unifyPlatHttpUtil.post('x', body)
    expect(sent()).toMatchObject({ header: { ...JSON_TYPE, ...platformIdentity }, body: json })
    expect(Object.keys(sent().header)).toHaveLength(4)
  })

  it('the meter recognition is a stranger, who learns nothing of the user', async () => {
    signIn()
    await httpUtil.post(whole, body, 'json', {}, '1')
    const header = { 'Content-Type': 'application/json', tenantCode: 'deaa' }
    expect(sent()).toEqual({ url: whole, method: 'POST', header, body: json })
  })

  it('no other stranger learns of the login', async () => {
    signIn()
    await httpUtil.put(whole, body, { anonymous: true }, 1)
    expect(sent()).toEqual({ url: whole, method: 'PUT', header: JSON_TYPE, body: json })
  })

  it.each([
    ['workflowN/getTaskDetail', false],
    ['AppManage/queryfee', false],
    ['command.action?method=getOperateLog', false],
    ['command.action?method=operateValue', true],
    ['workflowN/addBuidData', true],
    ['meterInBound/meterInBound', true],
  ])('what may change something is not sent again by the browser: %s → %s', async (path, once) => {
    await httpUtil.post(path)
    expect(send.mock.lastCall![0].once).toBe(once)
    await httpUtil.get(path)
    expect(send.mock.lastCall![0].once).toBe(false)
  })

  it('a failure that is logged tells neither the token nor what was sent', async () => {
    signIn()
    send.mockResolvedValue(answer(500))
    const failed = await httpUtil.post('x', { password: 'secret' }, 'json').catch((reply) => reply)
    expect(failed).toMatchObject({ statusCode: 500, config: { url: `${BASE}x` } })
    expect(JSON.stringify(failed)).not.toMatch(/T1|secret/)
  })

  it('without a login only get and put carry an Authorization, an empty one', async () => {
    await httpUtil.get('x')
    expect(sent().header).toEqual({ Authorization: 'Bearer ' })
    await httpUtil.post('x')
    expect(sent().header).toEqual(FORM)
  })

  it.each([
    ['post', { ip: '10.0.0.5', port: '8080' }, () => httpUtil.post('x'), 'http://10.0.0.5:8080/x'],
    [
      'get with a base of its own',
      { ip: '10.0.0.5', port: '8080' },
      () => httpUtil.get('x', {}, { baseUrl: 'https://b/' }),
      'http://10.0.0.5:8080/x',
    ],
    ['put', { ip: '10.0.0.5', port: '8080' }, () => httpUtil.put('x'), `${BASE}x`],
    ['post without a port', { ip: '10.0.0.5', port: '' }, () => httpUtil.post('x'), `${BASE}x`],
  ])('typed-in server: %s', async (_name, server, ask, url) => {
    signIn(server)
    await ask()
    expect(sent().url).toBe(url)
  })

  it('typed-in server: none for a page from HTTPS, which could not call it', async () => {
    signIn({ ip: '10.0.0.5', port: '8080' })
    vi.stubGlobal('document', { baseURI: 'https://app.example/' })
    await httpUtil.post('x')
    vi.unstubAllGlobals()
    expect(sent().url).toBe(`${BASE}x`)
  })
})

describe('an encrypting edition', () => {
  beforeEach(() => {
    thisArea.encryptino = true
    signIn({ cipher: KEY, userno: '1001' })
  })

  it('seals the body with who sends it and when', async () => {
    await httpUtil.post('x', { name: '水表' }, 'json')
    const { encryptionData, userNo } = JSON.parse(String(sent().body))
    expect(userNo).toBe('1001')
    expect(JSON.parse(decrypt(encryptionData, KEY))).toEqual({
      name: '水表',
      userNo: '1001',
      timestamp: expect.any(Number),
    })
  })

  it('leaves a json1 body readable', async () => {
    await httpUtil.post('x', { a: 1 }, 'json1')
    const text = new URLSearchParams(String(sent().body)).get('data')!
    expect(JSON.parse(text)).toMatchObject({ a: 1, userNo: '1001' })
  })

  const sealed = encrypt('[{"hh":"1"}]', KEY)
  it.each([
    ['cipher text', 'interface/x', sealed, [{ hh: '1' }]],
    [
      'cipher text in marked lines',
      'interface/x',
      `${sealed.slice(0, 9)} \\u21b5\n${sealed.slice(9)}`,
      [{ hh: '1' }],
    ],
    ['an empty text', 'interface/x', '', ''],
    ['plain words', 'interface/x', 'plain words!', 'plain words!'],
    ['an id', 'interface/x', 'A1B2C3D4E5F6', 'A1B2C3D4E5F6'],
    ['what another server says', 'x', sealed, sealed],
    ['the answer to getUserno', 'interface/getUserno', sealed, sealed],
  ])('reads %s', async (_name, path, data, read) => {
    send.mockResolvedValue(answer(200, { code: 200, data }))
    expect((await httpUtil.post<{ data: unknown }>(path)).data.data).toEqual(read)
  })

  it('reads a large book slice by slice, letters across their edges included', async () => {
    const book = Array.from({ length: 5000 }, (_, at) => ({ hh: `${at}`, hm: '河东街道青石巷' }))
    const data = encrypt(JSON.stringify(book), KEY)
    send.mockResolvedValue(answer(200, { code: 200, data }))
    expect((await httpUtil.post<{ data: unknown }>('interface/x')).data.data).toEqual(book)
  })

  it('reads an answer though its user was given a new key meanwhile', async () => {
    for (const key of [KEY, 'abcdef0123456789']) {
      signIn({ cipher: KEY })
      send.mockImplementation(async () => {
        signIn({ cipher: 'abcdef0123456789' })
        return answer(200, { code: 200, data: encrypt('[{"hh":"1"}]', key) })
      })
      const { data } = await httpUtil.post<{ data: unknown }>('interface/x')
      expect(data.data).toEqual([{ hh: '1' }])
    }
  })

  it('takes what it cannot open for no answer', async () => {
    const data = encrypt('[{"hh":"1"}]', 'another key here')
    send.mockResolvedValue(answer(200, { code: 200, data }))
    const reply = await httpUtil.post('interface/x').catch((reply: Reply) => reply)
    expect(isUnanswered(new RequestFailed(reply))).toBe(true)
  })

  it('seals nothing for those who have no key', async () => {
    const url = `${thisArea.unifyPlatUrl}x`
    await httpUtil.post(url, { a: 1 }, 'json', {}, '2')
    expect(sent().body).toBe('{"a":1}')
    await httpUtil.get(url, { a: 1 }, {}, '2')
    expect(sent().body).toBe('a=1')
  })
})

it('encrypts as other AES programs do', () => {
  expect(encrypt('抄表 12345', KEY)).toBe('vJFjGOgiVi0ejUvzxyxJVA==')
})

describe('a refusal', () => {
  const runOut = { errorCode: 401, errorType: 'gateway.jwt_token_valid_fail-1' }
  const endLogin = vi.fn(() => storage.set('token', ''))

  beforeEach(() => {
    endLogin.mockClear()
    onRefusedLogin(endLogin)
    signIn()
  })

  it.each<[string, typeof httpUtil, number | undefined, PlatformError, number]>([
    ['token run out', httpUtil, 401, runOut, 1],
    ['the code as text', httpUtil, 400, { ...runOut, errorCode: '400' }, 1],
    ['another reason', httpUtil, 401, { errorCode: 401, errorType: 'other' }, 0],
    ['another reason, platform', unifyPlatHttpUtil, 401, { errorCode: 401, errorType: 'other' }, 1],
    ['a server fault', unifyPlatHttpUtil, 500, { errorCode: 500 }, 0],
  ])('%s', async (_name, client, status, error, ends) => {
    send.mockResolvedValue(answer(status, error))
    const reply = await client.post('x').catch((reply: Reply) => reply)
    expect(reply).toMatchObject({ statusCode: status, data: error })
    expect(endLogin).toHaveBeenCalledTimes(ends)
  })

  it('token run out, told to a photo', async () => {
    send.mockResolvedValue(answer(401, runOut))
    expect(await uploadFiles('x', [], {})).toMatchObject({ statusCode: 401 })
    expect(endLogin).toHaveBeenCalledTimes(1)
  })

  it('rejects without a reply and keeps the login', async () => {
    send.mockResolvedValue({ data: undefined, header: {}, errMsg: 'request:fail timeout' })
    await expect(httpUtil.post('x')).rejects.toMatchObject({ errMsg: 'request:fail timeout' })
    expect(endLogin).not.toHaveBeenCalled()
  })

  it('of a request in nobody’s name opens the login page at a start, not after a logout', async () => {
    send.mockResolvedValue(answer(401, runOut))
    useUser().logout()
    await httpUtil.post('x').catch(() => {})
    expect(endLogin).not.toHaveBeenCalled()

    vi.resetModules() // the app starts again
    const { httpUtil: restarted } = await import('./httpUtil')
    const session = await import('./loginState')
    session.onRefusedLogin(endLogin)
    await restarted.post('x').catch(() => {})
    await restarted.post('x').catch(() => {})
    expect(endLogin).toHaveBeenCalledTimes(1)
  })

  it('ends a login without a token only when the business server says so, each time', async () => {
    send.mockResolvedValue(answer(401, runOut))
    signIn({ token: '', hasLogin: true, userno: '1001' })
    await httpUtil.post(`${thisArea.unifyPlatUrl}x`, {}, 'json', {}, '2').catch(() => {})
    await unifyPlatHttpUtil.post('x').catch(() => {})
    expect(endLogin).not.toHaveBeenCalled()
    await httpUtil.post('interface/x').catch(() => {})
    expect(endLogin).toHaveBeenCalledTimes(1)
    await uploadFiles(`${BASE}interface/file/upload`, [], {}) // he has signed in again
    expect(endLogin).toHaveBeenCalledTimes(2)
  })

  it('asks whoever goes on without a login for it only when he needs the business server', async () => {
    send.mockResolvedValue(answer(401, runOut))
    useUser().logout()
    goOnWithoutLogin()
    await unifyPlatHttpUtil.post('x').catch(() => {})
    const track = () => httpUtil.post('interface/x', {}, '', { unasked: true }).catch(() => {})
    await track()
    expect(endLogin).not.toHaveBeenCalled()
    await httpUtil.post('interface/x').catch(() => {})
    expect(endLogin).toHaveBeenCalledTimes(1)

    goOnWithoutLogin()
    signIn()
    await track()
    expect(endLogin).toHaveBeenCalledTimes(2)
    signIn()
    await unifyPlatHttpUtil.post('x').catch(() => {})
    expect(endLogin).toHaveBeenCalledTimes(3)
  })

  it('ends the login once, and never the one that followed', async () => {
    const replies: ((answer: HttpAnswer) => void)[] = []
    send.mockImplementation(() => new Promise((resolve) => replies.push(resolve)))
    const asked = [1, 2, 3].map(() => httpUtil.post('x').catch(() => {}))
    replies[0](answer(401, runOut))
    replies[1](answer(401, runOut))
    await Promise.all(asked.slice(0, 2))
    expect(endLogin).toHaveBeenCalledTimes(1)

    const signedOut = httpUtil.post('x').catch(() => {}) // the position track goes on
    replies[3](answer(401, runOut))
    await signedOut
    expect(endLogin).toHaveBeenCalledTimes(1)

    signIn({ token: 'T2' })
    replies[2](answer(401, runOut))
    await asked[2]
    expect(storage.get('token')).toBe('T2')

    const later = httpUtil.post('x').catch(() => {})
    replies[4](answer(401, runOut))
    await later
    expect(endLogin).toHaveBeenCalledTimes(2)
  })
})
