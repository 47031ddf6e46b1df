import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import type { TableName } from '@/common/sqllite_utils/schema'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { RequestFailed } from '@/http/failure'
import { storage } from '@/platform/storage'
import { confirm, toast } from '@/platform/dialogs'
import {
  askToGiveUp,
  awaitedWords,
  exceptNamed,
  leftBehind,
  outbox,
  refusalOf,
  round,
  whole,
  type PacketAnswer,
} from '.'

vi.mock('@/platform/dialogs')

const DONE = { finished: 1, isupload: 0 }
const lost = () => new RequestFailed({})
const taken: PacketAnswer = { refused: [], message: '' }

/** A server that hears of names only. */
const server = vi.fn<(names: unknown[]) => Promise<PacketAnswer>>()

const changes = {
  title: '换表数据',
  table: 'tb_task_hb',
  owner: 'userNo',
  columns: ['clientId', 'newTo', 'remark'],
  name: 'clientId',
  givenUp: { finished: 0, newTo: '' },
  post: (rows: { clientId: unknown }[]) => server(rows.map(({ clientId }) => clientId)),
} as const
const together = outbox(changes)
const oneByOne = outbox({ ...changes, singly: 1 })

beforeEach(async () => {
  server.mockReset().mockResolvedValue(taken)
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  await newPhone()
})

const waiting = (...names: string[]) =>
  onPhone('tb_task_hb', ...names.map((clientId) => ({ ...DONE, clientId })))
const three = () => waiting('a', 'b', 'c')
const numbered = (name: string, count: number) =>
  Array.from({ length: count }, (_, at) => `${name}${at + 1}`)
const column = async (table: TableName, name: string, where = 'true') =>
  (await selectSql(`select ${name} value from ${table} where ${where} order by rowid`)).map(
    ({ value }) => value,
  )
const marked = () => column('tb_task_hb', 'clientId', 'isupload = 1')

describe("the server's answer", () => {
  test.each<[string, PacketAnswer, string[]]>([
    ['all', whole({ code: 200 }), ['a', 'b', 'c']],
    ['nothing', whole({ code: 500, msg: '已锁定' }), []],
    ['all but one by number', exceptNamed({ code: 200, data: ['b'] }, 'unsaid'), ['a', 'c']],
    [
      'all but one by record',
      exceptNamed({ code: 200, data: [{ hh: 'b' }] }, 'unsaid'),
      ['a', 'c'],
    ],
    ['all, by an empty list', exceptNamed({ code: 200, data: [] }, 'all taken'), ['a', 'b', 'c']],
    ['nobody knows what, by an empty list', exceptNamed({ code: 200, data: [] }, 'unsaid'), []],
    ['all but somebody unknown', exceptNamed({ code: 200, data: ['b', '0b'] }, 'all taken'), []],
  ])('%s was taken', async (_what, answer, rows) => {
    await three()
    server.mockResolvedValue(answer)
    const sent = await together.send()
    expect(sent).toMatchObject({ taken: rows.length, left: { length: 3 - rows.length } })
    expect(await marked()).toEqual(rows)
  })

  it('is about one row where each travels alone, and holds up no other', async () => {
    await three()
    server.mockResolvedValueOnce(whole({ code: 500, msg: '表身号重复' }))
    const sent = await oneByOne.send()
    expect(leftBehind([sent])).toBe('a（表身号重复）')
    expect(sent.stop).toBe(false)
    expect(await marked()).toEqual(['b', 'c'])
  })
})

describe('a packet that goes wrong whole', () => {
  const wrongIn = (...wrong: string[]) =>
    server.mockImplementation(async (names) =>
      names.some((name) => wrong.includes(String(name)))
        ? whole({ code: 500, msg: `${wrong} 已关闭` })
        : taken,
    )
  const stumblesOver = (isTooMuch: (name: string) => boolean) =>
    server.mockImplementation(async (names) => {
      if (!names.some((name) => isTooMuch(String(name)))) return taken
      throw new RequestFailed({ statusCode: 500, data: { msg: '服务器内部错误' } })
    })
  const refusals = () => column('tb_task_hb', 'clientId', `refusal <> ''`)

  it('holds up nobody but the wrong ones, which are remembered until they change', async () => {
    const names = [...'abcdefghij']
    await waiting(...names)
    wrongIn('c', 'h')
    expect(await together.send()).toMatchObject({ taken: 8, left: [{ name: 'c' }, { name: 'h' }] })
    expect(await refusals()).toEqual(['c', 'h'])
    wrongIn()
    expect(await together.send()).toMatchObject({ taken: 2 })
    expect(await column('tb_task_hb', 'refusal')).toEqual(names.map(() => null))
  })

  test.each([
    [9, 1],
    [60, 40],
    [200, 50],
  ])('of which the first %i are refused: the other %i go out', async (bad, good) => {
    const wrong = numbered('bad', bad)
    await waiting(...wrong, ...numbered('good', good))
    wrongIn(...wrong)
    expect(await together.send()).toMatchObject({ taken: good, left: { length: bad } })
    // None forbids a download, and most are named.
    expect(await column('tb_task_hb', 'clientId', 'refusal is not null')).toEqual(wrong)
    expect((await refusals()).length).toBeGreaterThanOrEqual(Math.min(bad, 45))
  })

  it('goes out but for those over which the server stumbles, however many', async () => {
    await waiting(...numbered('bad', 60), ...numbered('good', 40))
    stumblesOver((name) => name.startsWith('bad'))
    expect(await together.send()).toMatchObject({ taken: 40, left: { length: 60 } })
  })

  it('is not torn into single rows when all are refused, and goes whole the next time', async () => {
    const names = numbered('c', 500)
    await waiting(...names)
    wrongIn(...names)
    const { left } = await together.send()
    expect(left).toHaveLength(500)
    expect(server.mock.calls.length).toBeLessThan(35)
    const tried = await refusals()
    expect(left.filter(({ reason }) => reason).map(({ name }) => name)).toEqual(tried)

    server.mockReset().mockResolvedValue(taken)
    await together.send()
    expect(server.mock.calls).toEqual([[names]])
  })

  it('keeps only the row over which the server stumbles, and names it', async () => {
    await waiting(...numbered('c', 30))
    stumblesOver((name) => name === 'c30')
    const left = [{ name: 'c30', reason: '服务器内部错误' }]
    expect(await together.send()).toMatchObject({ taken: 29, left, unanswered: 0 })
    expect(await refusals()).toEqual(['c30'])
    expect(await together.doubtful()).toMatchObject([{ name: 'c30' }]) // It may have been stored all the same.
  })

  it('blames its rows at the third try if nothing else waits: twice the server may have been down', async () => {
    await three()
    stumblesOver(() => true)
    for (let times = 0; times < 2; times++) {
      expect((await together.send()).unanswered).toBeGreaterThan(0)
      expect(await refusals()).toEqual([])
    }
    expect(await together.send()).toMatchObject({ unanswered: 0, message: '服务器内部错误' })
    expect(await refusals()).toEqual(['a', 'b', 'c'])
  })

  it('goes in parts that the gateway lets through', async () => {
    await waiting(...numbered('c', 30))
    server.mockImplementation(async (names) => {
      if (names.length > 10) throw new RequestFailed({ statusCode: 413 })
      return taken
    })
    expect(await together.send()).toMatchObject({ taken: 30, left: [], unanswered: 0 })
  })

  it.each([400, 422])(
    'holds up only the row that is refused with status %i',
    async (statusCode) => {
      await waiting(...numbered('c', 30))
      server.mockImplementation(async (names) => {
        if (names.includes('c8')) throw new RequestFailed({ statusCode })
        return taken
      })
      const left = [{ name: 'c8', reason: '服务器未接收' }]
      expect(await together.send()).toMatchObject({ taken: 29, left })
    },
  )

  it.each([false, true])(
    'goes in parts after it took the server too long to answer. Refused before: %s',
    async (isRefused) => {
      await waiting(...numbered('c', 250))
      server.mockResolvedValue(whole({ code: 500, msg: '系统维护中' }))
      if (isRefused) await together.send()
      server.mockImplementation(async (names) => {
        if (names.length > 50) throw new RequestFailed({ statusCode: 504 })
        return taken
      })
      expect(await together.send()).toMatchObject({ taken: 0 })
      expect(await together.send()).toMatchObject({ taken: 250, left: [] })
    },
  )

  test.each([
    [10, ['c7']],
    [60, ['c7', 'c27']],
  ])('of %i goes out but for those over which a gateway loses the server: %j', async (all, bad) => {
    await waiting(...numbered('c', all))
    server.mockImplementation(async (names) => {
      if (bad.some((name) => names.includes(name))) throw new RequestFailed({ statusCode: 504 })
      return taken
    })
    expect(await together.send()).toMatchObject({ taken: 0 })
    const left = bad.map((name) => ({ name }))
    expect(await together.send()).toMatchObject({ taken: all - bad.length, left })
  })

  it('goes on with the others where a weak line has lost some', async () => {
    await waiting(...numbered('c', 60))
    server.mockRejectedValueOnce(lost())
    await together.send()
    server.mockRejectedValueOnce(lost())
    for (let times = 0; times < 3; times++) server.mockResolvedValueOnce(taken)
    server.mockRejectedValue(lost())
    expect(await together.send()).toMatchObject({ taken: 41 })
  })

  it('is left in peace while the server is down, and blames no row', async () => {
    await waiting(...numbered('c', 200))
    stumblesOver(() => true)
    expect(await together.send()).toMatchObject({ taken: 0, left: { length: 200 }, stop: true })
    expect(server.mock.calls.length).toBeLessThan(35)
    expect(await refusals()).toEqual([])
    expect(await together.doubtful()).toHaveLength(200)

    // Eight rows that are too much for it hold up the others only once.
    const tooMuch = numbered('c', 8)
    stumblesOver((name) => tooMuch.includes(name))
    expect(await together.send()).toMatchObject({ taken: 192 })
  })
})

describe('rows that were refused before', () => {
  const refusals = () => column('tb_task_hb', 'refusal')
  beforeEach(async () => {
    await waiting('x', 'y', 'ok')
    server.mockImplementation(async (names) =>
      names.some((name) => name !== 'ok') ? whole({ code: 500, msg: `${names} 已销户` }) : taken,
    )
    await together.send()
    expect(await refusals()).toEqual(['x 已销户', 'y 已销户', null])
    server.mockReset()
  })

  it('keep their reason when everything is refused', async () => {
    await waiting(...numbered('c', 60))
    server.mockResolvedValue(whole({ code: 500, msg: '已结账' }))
    await together.send()
    expect((await refusals()).slice(0, 2)).toEqual(['x 已销户', 'y 已销户'])
  })

  it.each([504, 401])('go once in an upload that ends with %i', async (statusCode) => {
    await waiting('new')
    server.mockRejectedValue(new RequestFailed({ statusCode }))
    await together.send()
    expect(server.mock.calls).toEqual([[['x', 'y', 'new']]])
  })
})

it('a gateway that has lost its server brands no row, however often it is tried', async () => {
  await three()
  server.mockRejectedValue(new RequestFailed({ statusCode: 502 }))
  for (let times = 0; times < 4; times++) await together.send()
  expect(await column('tb_task_hb', 'refusal')).toEqual([null, null, null])
})

it('a bare status decides nothing about a row that travels alone', async () => {
  await three()
  const decisions = outbox({ ...changes, singly: 1, refused: () => ({ finished: 0 }) })
  server.mockRejectedValueOnce(new RequestFailed({ statusCode: 400, data: '<html>' }))
  const left = [{ name: 'a', reason: '服务器未接收' }]
  expect(await decisions.send()).toMatchObject({ taken: 2, left })
  expect(await column('tb_task_hb', 'refusal')).toEqual([null, null, null])
  expect(await decisions.send()).toMatchObject({ taken: 1, left: [] })
})

it('goes on after a moment in which all that was under way got lost, but not when nobody answers', async () => {
  await waiting(...numbered('c', 12))
  for (let times = 0; times < 3; times++) server.mockRejectedValueOnce(lost())
  const threeAtATime = outbox({ ...changes, singly: 3 })
  expect(await threeAtATime.send()).toMatchObject({ taken: 9, stop: false })

  await waiting(...numbered('d', 12))
  server.mockClear().mockRejectedValue(lost())
  expect(await threeAtATime.send()).toMatchObject({ taken: 0, stop: true })
  expect(server.mock.calls.length).toBeLessThan(8)

  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  server.mockClear().mockImplementation(async () => {
    vi.advanceTimersByTime(60_000)
    throw lost()
  })
  expect(await threeAtATime.send()).toMatchObject({ taken: 0, stop: true })
  expect(server, 'a second minute').toHaveBeenCalledTimes(3)
})

it('goes on in the next network where a phone has none for a moment', async () => {
  await waiting(...numbered('c', 12))
  const phone = { onLine: true }
  vi.stubGlobal('navigator', phone)
  onTestFinished(() => void vi.unstubAllGlobals())
  server.mockImplementation(async () => {
    if (server.mock.calls.length === 5) {
      phone.onLine = false
      setTimeout(() => (phone.onLine = true), 100)
    }
    if (!phone.onLine) throw lost()
    return taken
  })
  const { taken: sent } = await outbox({ ...changes, singly: 3 }).send()
  expect(sent, 'at most three were under way').toBeGreaterThanOrEqual(9)
})

describe("a colleague's rows", () => {
  const mine = { ...DONE, clientId: 'mine', userNo: '1001' }
  const his = (clientId: string) => ({ ...DONE, clientId, userNo: '1002' })
  const nobodys = { ...DONE, clientId: 'nobody', userNo: 'undefined' }
  beforeEach(() => onPhone('tb_task_hb', his('his'), mine, his('his too'), nobodys))

  it('wait for him', async () => {
    expect(await together.send()).toMatchObject({ taken: 2, left: [], awaited: [] })
    expect(await marked()).toEqual(['mine', 'nobody'])
  })

  it('follow in a packet of their own, and what is refused there is left to him', async () => {
    const everybodys = outbox({ ...changes, reach: () => 'all' })
    await updateSql(`update tb_task_hb set refusal = '表身号重复' where clientId = 'his too'`)
    server.mockResolvedValueOnce(taken).mockResolvedValueOnce(whole({ code: 500, msg: '无权限' }))
    const sent = await everybodys.send()
    expect(server.mock.calls).toEqual([[['mine', 'nobody']], [['his', 'his too']]])
    expect(sent).toMatchObject({ taken: 2, left: [], awaited: ['1002'] })
    expect(awaitedWords(sent)).toBe('有数据须由工号1002本人登录后上传')

    storage.set('userno', '1002')
    const [refusal, told] = await column('tb_task_hb', 'refusal', `clientId like 'his%'`)
    expect(told).toBe('表身号重复')
    expect(refusalOf({ refusal })).toBe('')
    expect(await everybodys.send()).toMatchObject({ taken: 2, awaited: [] })
  })

  it('go before his own where they come first in turn', async () => {
    await updateSql(`update tb_task_hb set remark = case userNo when '1002' then 1 else 2 end`)
    const everybodys = outbox({ ...changes, reach: () => 'all', inTurn: 'remark' })
    await everybodys.send()
    expect(server.mock.calls).toEqual([[['his', 'his too']], [['mine', 'nobody']]])
  })

  it('are taken back by nobody else', async () => {
    const row = { rowid: 1, name: 'his' }
    expect(await together.takeBack(row, { finished: 0 }, { sure: true })).toBe('colleague')
    storage.set('userno', '1002')
    expect(await together.takeBack(row, { finished: 0 })).toBe('done')
  })
})

describe('what changes on its way', () => {
  it('goes again at once, as it is then', async () => {
    await three()
    server.mockImplementationOnce(async () => {
      await updateSql(`update tb_task_hb set newTo = 7 where clientId = 'b'`)
      await updateSql(`update tb_task_hb set photoFile = 'not sent' where clientId = 'c'`)
      return taken
    })
    expect(await together.send()).toMatchObject({ taken: 3, left: [] })
    expect(server.mock.calls).toEqual([[['a', 'b', 'c']], [['b']]])
  })

  test.each([
    ['sent', taken, 'sent'],
    ['refused', whole({ code: 500 }), 'done'],
  ] as const)('is taken back after the answer: %s', async (_answer, answer, outcome) => {
    await three()
    let back: Promise<string> | undefined
    server.mockImplementation(async () => {
      back ??= together.takeBack({ rowid: 1, name: 'a' }, { finished: 0 })
      await new Promise((later) => setTimeout(later))
      return answer
    })
    await together.send()
    expect(await back).toBe(outcome)
    expect(await column('tb_task_hb', 'finished')).toEqual([outcome === 'done' ? 0 : 1, 1, 1])
  })
})

it('what is on its way is not given up, also not after the answer', async () => {
  await three()
  const row = { rowid: 1, name: 'a' }
  let outcome: string | undefined
  server.mockImplementationOnce(async () => {
    await askToGiveUp(together, row)
    outcome = await together.giveUp(row)
    return whole({ code: 500 })
  })
  await together.send()
  expect(outcome).toBe('running')
  expect(confirm).not.toHaveBeenCalled()
  expect(toast).toHaveBeenCalledWith('正在上传，请稍后再放弃')
  expect(await column('tb_task_hb', 'finished')).toEqual([1, 1, 1])
})

it('a row without an answer is taken back knowingly, by whichever outbox and after a restart', async () => {
  await three()
  server.mockRejectedValueOnce(lost())
  expect(await together.send()).toMatchObject({ taken: 0, unanswered: 1, stop: true })
  const row = { rowid: 1, name: 'a' }
  expect(await oneByOne.takeBack(row, { finished: 0 })).toBe('unclear')
  expect(await oneByOne.takeBack(row, { finished: 0 }, { sure: true })).toBe('done')

  await onPhone('tb_task_hb', { ...DONE, clientId: 'd' })
  server.mockRejectedValueOnce(new RequestFailed({ statusCode: 403 }))
  await together.send()
  expect(await together.takeBack({ rowid: 4, name: 'd' }, { finished: 0 })).toBe('done')
})

test.each([
  ['got no answer', () => Promise.reject(lost())],
  [
    'was taken, but changed on its way',
    async () => {
      await updateSql(`update tb_task_hb set newTo = 7 where clientId = 'a'`)
      return taken
    },
  ],
])('a row that %s may count, though the server refuses it later', async (_, first) => {
  await onPhone('tb_task_hb', { ...DONE, clientId: 'a' })
  server.mockImplementationOnce(first).mockResolvedValue(whole({ code: 500, msg: '重复' }))
  await together.send()
  await together.send()
  expect(await column('tb_task_hb', 'refusal')).toEqual(['重复'])
  expect(await together.takeBack({ rowid: 1, name: 'a' }, { finished: 0 })).toBe('unclear')
})

it('a run ends after a second silence, and begins next time with what was not tried', async () => {
  await three()
  server.mockRejectedValue(lost())
  expect(await oneByOne.send()).toMatchObject({ stop: true, left: { length: 3 } })
  expect(server.mock.calls.flat(2)).toEqual(['a', 'b'])
  server.mockReset().mockResolvedValue(taken)
  await oneByOne.send()
  expect(server.mock.calls.flat(2)).toEqual(['c', 'a', 'b'])
})

it('a run ends with the login', async () => {
  await three()
  server.mockImplementation(async () => {
    storage.set('hasLogin', false)
    throw new RequestFailed({ statusCode: 401 })
  })
  expect((await oneByOne.send()).message).toContain('请重新登录')
  expect(server).toHaveBeenCalledOnce()
})

it('a colleague who signs in meanwhile sends nothing of it in his name', async () => {
  await three()
  server.mockImplementationOnce(async () => {
    await updateSql(`update tb_task_hb set newTo = 7 where clientId = 'b'`)
    storage.set('userno', '1002')
    return taken
  })
  expect(await together.send()).toMatchObject({ taken: 2, left: [{ name: 'b' }] })
  expect(server).toHaveBeenCalledOnce()
})

it('what never left the phone is in no doubt', async () => {
  await three()
  server.mockRejectedValue(lost())
  vi.stubGlobal('navigator', { onLine: false })
  await together.send()
  vi.unstubAllGlobals()
  expect(await together.doubtful()).toEqual([])
})

it('what got no answer stays in doubt, though its sender has signed out', async () => {
  await three()
  server.mockImplementationOnce(async () => {
    storage.set('hasLogin', false)
    throw new RequestFailed({ statusCode: 502 })
  })
  await together.send()
  expect(await together.doubtful()).toHaveLength(3)
})

describe('a bill and its photos', () => {
  const photos = outbox({
    title: '照片',
    table: 'pht_record_billno',
    owner: 'userno',
    columns: ['iname'],
    name: 'iname',
    givenUp: 'gone',
    waits: () => ({ sql: 'isupload is not 1' }),
    singly: 3,
    post: async ([{ iname }]) => ({ ...(await server([iname])), keeps: { fileid: `id-${iname}` } }),
  })
  const decisions = outbox({
    title: '待办数据',
    table: 'tb_sys_data',
    owner: 'userno',
    columns: ['billno'],
    name: 'billno',
    givenUp: 'gone',
    gathers: {
      photos: `select group_concat(fileid) from pht_record_billno photo
        where photo.billno = tb_sys_data.billno`,
    },
    after: {
      sql: `not exists (select 1 from pht_record_billno photo
        where photo.billno = tb_sys_data.billno and isupload is not 1)`,
      otherwise: '照片未上传',
    },
    singly: 1,
    post: ([{ billno, photos: ids }]) => server([billno, ids]),
    taken: 'gone',
  })
  const work = round(photos, decisions)

  beforeEach(async () => {
    await onPhone('tb_sys_data', ...['B1', 'B2'].map((billno) => ({ ...DONE, billno })))
    const names = [
      ['p1', 'B1'],
      ['p2', 'B1'],
      ['p3', 'B2'],
    ]
    await onPhone(
      'pht_record_billno',
      ...names.map(([iname, billno]) => ({ iname, billno, isupload: 0 })),
    )
  })

  it('go out in order and in one run, whoever begins it', async () => {
    const [results, second] = await Promise.all([work.start(), work.start()])
    expect(second).toBeUndefined()
    expect(results!.map((sent) => sent.taken)).toEqual([3, 2])
    expect(server.mock.calls.slice(3)).toEqual([[['B1', 'id-p1,id-p2']], [['B2', 'id-p3']]])
    expect(await column('tb_sys_data', 'billno')).toEqual([])
  })

  it('wait for each other, and no photo goes twice', async () => {
    server.mockImplementation(async ([name]) => {
      if (name === 'p2') throw lost()
      return taken
    })
    expect(leftBehind((await work.start())!)).toBe(
      'p2（网络异常，请检查网络后重试）、B1（照片未上传）',
    )
    server.mockReset().mockResolvedValue(taken)
    await work.start()
    expect(server.mock.calls).toEqual([[['p2']], [['B1', 'id-p1,id-p2']]])
  })
})
