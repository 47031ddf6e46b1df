import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { copyTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'
import { createDemo } from '..'
import { decrypt, encrypt, loginKey } from '../cipher'

let server: Server
let origin: string
let signedIn: Record<string, string>

const identity = { appId: '5f0c7a2e-91b4-4d38-8a6b-2c7e94d1b350', ltdNo: '101', userNo: '1001' }
const oneBook = { ...identity, sheetNo: '@010201@', clientId: '', copyUser: '1001', taskType: '1' }

beforeAll(async () => {
  server = createServer(createDemo())
  await new Promise<void>((ready) => server.listen(0, ready))
  origin = `http://localhost:${(server.address() as AddressInfo).port}`
})
afterAll(() => void server.close())
beforeEach(async () => {
  await post('/demo/reset', {})
  const login = { username: '1001', password: '123456', tenantCode: '' }
  const { data } = await post('/business/interface/userInfo/unifyPlatLogin', login)
  signedIn = {
    authorization: `Bearer ${data.token}`,
    'x-tenantid-header': '7',
    'x-userid-header': '881001',
  }
})

async function post(path: string, body: unknown, headers: Record<string, string> = {}) {
  const form = body instanceof URLSearchParams || body instanceof FormData
  const response = await fetch(origin + path, {
    method: 'POST',
    headers: form ? headers : { 'content-type': 'application/json;charset=UTF-8', ...headers },
    body: form ? body : JSON.stringify(body),
  })
  return { status: response.status, ...(await response.json()) }
}

const mis = (path: string, body: unknown, headers = signedIn) =>
  post(`/business/interface/${path}`, body, headers)

async function rowsOf(sheetNo = '@010201@') {
  return (await mis('copy/getCopyData', { ...oneBook, sheetNo })).data as Record<string, unknown>[]
}

function reading(row: Record<string, unknown>, thisTo: number) {
  const texts = 'memoinfo photoFile basicpicno voiceFile videoFile gpspoint extrateFee flag'
  return {
    ...Object.fromEntries(texts.split(' ').map((name) => [name, ''])),
    clientId: row.clientId,
    preTo: row.preTo,
    thisTo: String(thisTo),
    preCopyDate: row.preCopyDate,
    thisCopyDate: '2027-01-05 09:12:33',
    waterStatus: row.waterState,
    taskType: 1,
    waterSupplement: null,
    nfccardid: row.nfccardid,
    basicgpspoint: row.basicgpspoint,
    copyId: row.copyId,
    copyMon: row.scantime,
    checkManner: 1,
    totalFlag: row.totalstate,
  }
}

it('hands out a reading task with exactly the columns that the app stores', async () => {
  const rows = await rowsOf()
  expect(rows).toHaveLength(5)
  for (const row of rows) expect(Object.keys(row).sort()).toEqual([...copyTaskColumns].sort())
})

it.each([
  ['a missing member', { ...oneBook, clientId: undefined }, {}, 400, '缺少参数 clientId'],
  ['an unknown member', { ...oneBook, page: 1 }, {}, 400, '未知参数 page'],
  ['a stored "undefined"', { ...oneBook, sheetNo: 'undefined' }, {}, 400, 'sheetNo 的值无效'],
  ['a bare book number', { ...oneBook, sheetNo: '010201' }, {}, 500, '格式不正确'],
  ['the platform id as user number', { ...oneBook, copyUser: '881001' }, {}, 500, '不存在'],
  ['a form', new URLSearchParams({ sheetNo: '' }), {}, 415, '不支持的内容类型'],
  ['no tenant header', oneBook, { 'x-tenantid-header': '' }, 400, 'x-tenantid-header'],
  ['a dead token', oneBook, { authorization: 'Bearer old' }, 401, '登录已过期'],
])('refuses %s', async (_what, body, headers, code, words) => {
  const reply = await mis('copy/getCopyData', body, { ...signedIn, ...headers })
  expect(reply.code ?? reply.errorCode).toBe(code)
  expect(reply.msg ?? reply.exception[0]).toContain(words)
})

it('takes readings, names the main meter that comes too early, and remembers', async () => {
  const rows = await rowsOf()
  const packet = { ...identity, param: [3, 4].map((at) => reading(rows[at], 99999)) }
  const first = await mis('api/salary/hv/uploadCopyData', packet)
  expect(first.data).toEqual([{ hh: rows[4].clientId }])
  expect((await rowsOf()).map((row) => row.finished)).toEqual([0, 0, 0, 1, 0])

  const again = await mis('api/salary/hv/uploadCopyData', { ...packet, param: [packet.param[1]] })
  expect(again).not.toHaveProperty('data')
  expect((await rowsOf())[4]).toMatchObject({ thisTO: '99999', finished: 1, isupload: 1 })

  const seen = await fetch(`${origin}/demo/received?endpoint=hv/uploadCopyData`)
  expect(await seen.json()).toMatchObject([{ body: packet }, {}])
})

it('takes a packet whole or not at all', async () => {
  const rows = await rowsOf()
  const param = [reading(rows[0], 9999), { ...reading(rows[1], 9999), clientId: '42' }]
  expect(await mis('api/salary/hv/uploadCopyData', { ...identity, param })).toMatchObject({
    code: 500,
    msg: '户号 42 不存在',
  })
  expect((await rowsOf())[0]).toMatchObject({ finished: 0 })
})

it('lets a late reading tell the previous one, and leaves the new task open', async () => {
  const rows = await rowsOf()
  await post('/demo/period', {})
  const param = [reading(rows[0], 9999), { ...reading(rows[1], 9999), copyId: '' }]
  expect(await mis('api/salary/hv/uploadCopyData', { ...identity, param })).toMatchObject({
    code: 200,
  })
  const open = { preTo: '9999', finished: 0, isupload: 0 }
  expect((await rowsOf()).slice(0, 2)).toMatchObject([open, open])

  // It was of the second's new meter. A main meter waits for no reading of a period that is over.
  expect((await rowsOf())[1]).toMatchObject({ oldTo: null, userState: '01:正常' })
  const main = { ...identity, param: [reading(rows[4], 99999)] }
  expect(await mis('api/salary/hv/uploadCopyData', main)).not.toHaveProperty('data')
})

it('refuses one of several by its name, when a test wants it', async () => {
  const rows = await rowsOf()
  const [first, second] = rows.map(({ clientId }) => String(clientId))
  const replies = [{ refuse: [first] }, { refuse: [second], hh: true }]
  await post('/demo/faults', { endpoint: 'hv/uploadCopyData', replies })
  const send = (...places: number[]) => {
    const param = places.map((at) => reading(rows[at], 9999))
    return mis('api/salary/hv/uploadCopyData', { ...identity, param })
  }
  expect(await send(2)).not.toHaveProperty('data')
  expect(await send(0, 1)).toMatchObject({ code: 200, data: [first] })
  expect(await send(0, 1)).toMatchObject({ code: 200, data: [{ hh: second }] })
  expect((await rowsOf()).map((row) => row.finished)).toEqual([1, 1, 1, 0, 0])

  await post('/demo/faults', { endpoint: 'userInfo/getClientInfos', replies: [replies[0]] })
  const ask = (clientId: string) =>
    mis('userInfo/getClientInfos', {
      appID: identity.appId,
      ltdNo: '101',
      userNo: '1001',
      page: 1,
      pageNum: 1,
      clientId,
    })
  expect(await ask(second)).toMatchObject({ code: 200 })
  expect(await ask(first)).toMatchObject({ code: 500, msg: '数据未通过审核' })
})

it('keeps a photo by its sha1 and gives it back', async () => {
  const form = new FormData()
  const filename = '20270105/1001-0102003001-202715957.jpg'
  for (const [name, value] of Object.entries({ ...identity, filename })) form.append(name, value)
  form.append('file', new Blob(['a meter'], { type: 'image/jpeg' }), 'x.jpg')
  const { data } = await mis('file/upload', form, {})
  const image = await fetch(
    `${origin}/business/interface/api/external/readImg?fileid=${data[0].sha1}`,
  )
  expect(await image.text()).toBe('a meter')
})

it('speaks the cipher with an edition that encrypts', async () => {
  const login = { clientid: '', loginName: '1001', pwd: '123456', uuid: '', timestamp: 1 }
  const sealed = await mis(
    'userInfo/login',
    { encryptionData: encrypt(JSON.stringify(login), loginKey), uuid: '' },
    {},
  )
  const { cipher } = JSON.parse(decrypt(sealed.data.replace(/\s|\\u21b5/g, ''), loginKey))
  const text = JSON.stringify({ ...oneBook, timestamp: 1 })
  const reply = await mis(
    'copy/getCopyData',
    { encryptionData: encrypt(text, cipher), userNo: '1001' },
    { 'x-ltdno-header': '101' },
  )
  expect(JSON.parse(decrypt(reply.data, cipher))).toHaveLength(5)
})

it('tells readers apart who signed in without a token, until their login runs out', async () => {
  for (const loginName of ['1001', '1002']) {
    await mis(
      'userInfo/login',
      { clientid: '', loginName, pwd: '123456', uuid: '', timestamp: 1 },
      {},
    )
  }
  const company = { 'x-ltdno-header': '101' }
  const books = async (userNo: string) => {
    const body = { ...identity, userNo, sheetNo: '', copyUser: userNo, taskType: 1 }
    const { data = [], status } = await mis('copy/getSheetList', body, company)
    return [status, data.length]
  }
  expect([await books('1001'), await books('1002')]).toEqual([
    [200, 7],
    [200, 1],
  ])

  await post('/demo/faults', { endpoint: 'copy/getSheetList', replies: [{ expired: true }] })
  expect([await books('1001'), await books('1002')]).toEqual([
    [401, 0],
    [401, 0],
  ])
})

it('lets ordered faults happen once each, then works again', async () => {
  const replies = [
    { status: 500 },
    { code: 1, msg: '忙' },
    { cut: true },
    { cut: 'reply' },
    { delay: 50 },
    { expired: true },
  ]
  await post('/demo/faults', { endpoint: 'copy/getSheetList', replies })
  const ask = () =>
    mis('copy/getSheetList', { ...identity, sheetNo: '', copyUser: '1001', taskType: 1 })
  expect(await ask()).toMatchObject({ status: 500 })
  expect(await ask()).toMatchObject({ status: 200, code: 1, msg: '忙' })
  await expect(ask()).rejects.toThrow()
  await expect(ask()).rejects.toThrow()
  const seen = await fetch(`${origin}/demo/received?endpoint=copy/getSheetList`)
  expect(await seen.json()).toHaveLength(1)
  const before = Date.now()
  expect(await ask()).toMatchObject({ code: 200 })
  expect(Date.now() - before).toBeGreaterThanOrEqual(40)
  expect(await ask()).toMatchObject({ errorType: 'gateway.jwt_token_valid_fail-1' })
  expect(await ask()).toMatchObject({ status: 401 })
})
