import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  createTable,
  createTables,
  createTables_process,
  selectSql,
  updateSql,
} from '@/common/sqllite_utils/sqlutil'
import { createStatement } from '@/common/sqllite_utils/schema'
import { thisArea } from '@/config/thisArea'
import { settings } from '@/config/settings'
import { httpUtil } from '@/http/httpUtil'
import { postMis } from '@/http/mis'
import { useLink } from '@/platform/database'
import { useMemoryDatabase } from '@/platform/database.memory'
import type { HttpAnswer, HttpRequest } from '@/platform/http'
import { storage, StorageFullError } from '@/platform/storage'
import { useUser } from '@/store/user'
import { isCaptchaRight } from './captcha'
import { learnPushId } from './pushId'
import { signIn } from './signIn'
import { useSignIn } from './useSignIn'

const { send, relaunch } = vi.hoisted(() => ({
  send: vi.fn<(request: HttpRequest) => Promise<HttpAnswer>>(),
  relaunch: vi.fn<(path: string) => Promise<void>>(),
}))
vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send }))
vi.mock('@/platform/navigation', async (original) => ({
  ...(await original<object>()),
  navigation: { relaunch },
  useQuery: () => ({}),
}))

const { toast } = vi.hoisted(() => ({ toast: vi.fn<(text: string) => void>() }))
vi.mock('@/platform/dialogs', () => ({ toast }))
vi.mock('@/platform/network', () => ({ networkType: () => '4g', onNetwork: () => () => {} }))

const record = {
  id: 'p-1',
  username: 'hd0317',
  realName: '沈青禾',
  ltdno: '100',
  tenantId: '7',
  dbSchema: 'water',
  jobNo: 'J1',
}
const reader = { userno: '0317', username: '沈', ltdno: '101', deptno: 'D2' }
const ok = (data: unknown) => ({ code: 200, data })

/** What each server answers: a body, or a status alone. */
function serve(answers: Record<string, unknown>) {
  send.mockImplementation(async ({ url }) => {
    const found = Object.entries(answers).find(([path]) => url.endsWith(path))?.[1]
    if (found === 'never') return new Promise(() => {})
    if (found === undefined) return { data: undefined, header: {}, errMsg: 'no reply' }
    const failed = typeof found === 'number'
    return { statusCode: failed ? found : 200, data: failed ? {} : found, header: {} }
  })
}

const platform = { 'qtv/username': { token: 'T1', deviceId: 'd' }, 'login-user': record }
const ask = vi.fn<(question: string) => Promise<boolean>>()
const enter = (account = 'hd0317') => signIn({ account, password: 'secret', uuid: '' }, ask)
const stored = (...keys: string[]) => keys.map((key) => storage.get(key))

beforeEach(async () => {
  for (const key of storage.keys()) storage.remove(key)
  Object.assign(thisArea, { unifyPlat: true, unifyPlatGoInterface: false, encryptino: false })
  relaunch.mockReset().mockResolvedValue()
  ask.mockReset().mockResolvedValue(true)
  await useMemoryDatabase()
})

describe('through the platform', () => {
  it("enters once, with the business server's numbers", async () => {
    serve({ ...platform, 'userInfo/login': ok(reader) })
    await enter()
    expect(stored('token', 'userno', 'ltdno', 'deptNo', 'username', 'userNumber')).toEqual(
      ['T1', '0317', '101', 'D2', '沈青禾', 'hd0317'], // prettier-ignore
    )
    expect(relaunch.mock.calls).toEqual([['/pages/newPages/home/index']])
    expect(send.mock.calls.filter(([{ once }]) => once)).toEqual([])
  })

  describe('while the business server is silent', () => {
    beforeEach(
      () => void vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearInterval'] }),
    )
    afterEach(() => void vi.useRealTimers())

    it.each([
      ['fails', 502, '业务系统暂时无法连接'],
      ['answers with a page of the network', '<html>', '业务系统暂时无法连接'],
      ['refuses', { code: 500, msg: '工号已停用' }, '工号已停用'],
      ['hangs', 'never', '业务系统暂时无法连接'],
    ])('keeps the number of last time when it %s, and says why', async (_, reply, why) => {
      serve({ ...platform, 'userInfo/login': ok(reader) })
      await enter()
      useUser().logout()
      serve({ ...platform, 'userInfo/login': reply })
      const entering = enter()
      await vi.advanceTimersByTimeAsync(10_000)
      await entering
      expect(stored('userno', 'ltdno', 'deptNo')).toEqual(['0317', '101', 'D2'])
      expect(toast).toHaveBeenLastCalledWith(`${why}\n先使用上次的工号0317`, expect.anything())
    })

    it('tells whom it refuses its reason wherever he needs it, and is asked again by nobody but him', async () => {
      const closed = { code: 500, msg: '工号已停用' }
      serve({ ...platform, 'userInfo/login': closed })
      await enter()
      await expect(postMis('copy/getCopyData', {})).rejects.toThrow('工号已停用')
      send.mockClear()
      await vi.advanceTimersByTimeAsync(300_000)
      expect(send).not.toHaveBeenCalled()
      serve({ ...platform, 'userInfo/login': 502 })
      await enter()
      await expect(postMis('copy/getCopyData', {})).rejects.toThrow('尚未确认您的工号')
      serve({ ...platform, 'userInfo/login': closed })
      await vi.advanceTimersByTimeAsync(30_000)
      expect(toast).toHaveBeenLastCalledWith(
        '工号已停用\n重新登录前不能下载和上传',
        expect.anything(),
      )
      await expect(postMis('copy/getCopyData', {})).rejects.toThrow('工号已停用')
      send.mockClear()
      await vi.advanceTimersByTimeAsync(300_000)
      expect(send).not.toHaveBeenCalled()
    })

    it('lets a new reader in without a number, says what that closes, and names him later', async () => {
      serve({ ...platform, 'userInfo/login': 502 })
      await enter()
      expect(stored('userno')).toEqual([''])
      await expect(postMis('copy/getCopyData', {})).rejects.toThrow('尚未确认您的工号')

      serve({ ...platform, 'userInfo/login': ok(reader), 'copy/getCopyData': ok([]) })
      await vi.advanceTimersByTimeAsync(30_000)
      expect(stored('userno', 'username', 'deptNo')).toEqual(['0317', '沈青禾', 'D2'])
      expect(await postMis('copy/getCopyData', {})).toEqual(ok([]))
      send.mockClear()
      await vi.advanceTimersByTimeAsync(300_000)
      expect(send).not.toHaveBeenCalled()
    })

    it('asks for nobody who has left', async () => {
      serve({ ...platform, 'userInfo/login': 502 })
      await enter()
      useUser().logout()
      send.mockClear()
      await vi.advanceTimersByTimeAsync(60_000)
      expect(send).not.toHaveBeenCalled()
    })
  })

  it('opens no page on the task of a colleague, and on his own again', async () => {
    const opened = ['user', 'infroMations', 'deviceDetail', 'billDate', 'applyData']
    serve({ ...platform, 'userInfo/login': ok(reader) })
    await enter()
    for (const key of opened) storage.set(key, { clientId: 'a' })
    useUser().logout()
    await enter()
    expect(stored(...opened)).toEqual(opened.map(() => ({ clientId: 'a' })))

    serve({ ...platform, 'userInfo/login': ok({ ...reader, userno: '0999' }) })
    await enter()
    expect(stored(...opened)).toEqual(opened.map(() => undefined))
  })

  it('lets nobody in whose record has another name, and keeps no token', async () => {
    serve({ ...platform, 'userInfo/login': ok(reader) })
    await expect(enter('HD0317')).rejects.toThrow('用户不存在或帐户被锁')
    expect(stored('token', 'hasLogin')).toEqual([undefined, undefined])
    expect(relaunch).not.toHaveBeenCalled()
  })

  it('keeps no token when a full phone cannot take the reader number', async () => {
    serve({ ...platform, 'userInfo/login': ok(reader) })
    const { set } = storage
    const fullPhone = vi.spyOn(storage, 'set').mockImplementation((key, value) => {
      if (key === 'userno') throw new StorageFullError(key)
      set(key, value)
    })
    await expect(enter()).rejects.toThrow(StorageFullError)
    fullPhone.mockRestore()
    expect(stored('token')).toEqual([undefined])
  })

  it('keeps the password out of the storage', async () => {
    serve({ ...platform, 'userInfo/login': ok(reader) })
    await enter()
    expect(JSON.stringify(storage.keys().map(storage.get))).not.toContain('secret')
  })
})

describe('the push id', () => {
  const requestPermission = vi.fn<() => Promise<void>>()
  let comes = () => {}

  /** The phone's user says so, or hasn't said anything yet. Its push service answers once the app is kept. */
  function phoneWith(permission: NotificationPermission) {
    const subscription = { endpoint: 'https://push/1', keys: { auth: 'a' } }
    const worker = { pushManager: { getSubscription: async () => subscription } }
    const ready = new Promise((resolve) => (comes = () => resolve(worker)))
    const notices = { permission, requestPermission }
    requestPermission.mockReset().mockImplementation(async () => {
      notices.permission = 'granted'
    })
    vi.stubGlobal('navigator', { serviceWorker: { ready }, userAgent: '' })
    vi.stubGlobal('Notification', notices)
  }

  beforeEach(() => {
    settings.pushKey = 'K'
    serve({ ...platform, 'userInfo/login': ok(reader) })
    send.mockClear()
  })
  afterEach(() => {
    settings.pushKey = ''
    vi.unstubAllGlobals()
  })

  const toldIds = () =>
    send.mock.calls
      .filter(([{ url }]) => url.endsWith('userInfo/login'))
      .map(([{ body }]) => (JSON.parse(String(body)) as { clientid: string }).clientid)

  it.each(['after', 'during'])(
    'reaches the business server also if it comes %s the login',
    async (when) => {
      phoneWith('default')
      const learning = learnPushId(true)
      const answer = send.getMockImplementation()!
      send.mockImplementation(async (request) => {
        if (when === 'during' && request.url.endsWith('userInfo/login')) {
          comes()
          await learning
        }
        return answer(request)
      })
      await enter()
      comes()
      await vi.waitFor(() =>
        expect(toldIds()).toEqual(['', '{"endpoint":"https://push/1","keys":{"auth":"a"}}']),
      )
    },
  )

  it.each([
    ['asks who has not answered yet', 'default', 'K', 1],
    ['asks nobody twice', 'denied', 'K', 0],
    ['asks nothing where no server sends messages', 'default', '', 0],
  ] as const)('%s, while the tap that signs in lasts', (_, permission, key, times) => {
    phoneWith(permission)
    settings.pushKey = key
    const { verifyLogin } = useSignIn()
    void verifyLogin()
    expect(requestPermission).toHaveBeenCalledTimes(times)
  })
})

describe('through the business server', () => {
  beforeEach(async () => {
    thisArea.unifyPlat = false
    thisArea.unifyPlatGoInterface = true
    serve({
      'userInfo/unifyPlatLogin': ok({ username: 'hd0317', userId: 'p-1', token: 'T2' }),
      'login-user': record,
      'userInfo/login': ok(reader),
    })
    await createTables()
    await updateSql(
      `insert into tb_task (clientId, copyUser, finished, isupload)
       values ('open', '0317', 0, 0), ('unsent', '0317', 1, 0), ('of nobody', null, 1, 0),
         ('waits for a colleague', '0999', 1, 0)`,
    )
  })

  const tasks = async () =>
    (await selectSql<{ clientId: string }>('select clientId from tb_task order by rowid')).map(
      ({ clientId }) => clientId,
    )
  const kept = ['open', 'unsent', 'of nobody', 'waits for a colleague']

  it('may ask twice, as a browser does where the line breaks', async () => {
    send.mockClear()
    await enter()
    expect(send.mock.calls.filter(([{ once }]) => once)).toEqual([])
  })

  it('asks nothing while nobody else has a task to lose', async () => {
    await enter()
    expect(ask).not.toHaveBeenCalled()
    expect(await tasks()).toEqual(kept)
  })

  it('neither asks nor deletes while the reader has no number', async () => {
    await updateSql("insert into tb_task (clientId, copyUser, isupload) values ('sent', '0999', 1)")
    serve({
      'userInfo/unifyPlatLogin': ok({ username: 'hd0317', userId: 'p-1', token: 'T2' }),
      'login-user': record,
    })
    await enter()
    expect(ask).not.toHaveBeenCalled()
    expect(await tasks()).toEqual([...kept, 'sent'])
  })

  it.each([
    [true, 'T2', kept],
    [false, undefined, [...kept, 'sent']],
  ])("asks before another reader's tasks go: %s", async (agreed, token, left) => {
    await updateSql("insert into tb_task (clientId, copyUser, isupload) values ('sent', '0999', 1)")
    ask.mockResolvedValue(agreed)
    const entering = enter()
    if (agreed) await entering
    else await expect(entering).rejects.toThrow()
    expect(ask.mock.calls).toEqual([['切换工号，会删除上个工号的抄表数据,是否切换?']])
    expect([storage.get('token'), await tasks()]).toEqual([token, left])
  })
})

describe('the classic way', () => {
  beforeEach(async () => {
    thisArea.unifyPlat = false
    serve({ 'userInfo/login': ok(reader) })
    await createTables_process()
    for (const table of ['tb_data_list', 'pht_record_billno'] as const)
      await createTable(createStatement(table))
    await updateSql("insert into tb_sys_data (billno, finished) values ('B1', 0)")
  })

  const bills = async () => (await selectSql('select billno from tb_sys_data')).length

  it('empties the offline bills for another user, not for the same one', async () => {
    storage.set('histryUserno', '0317')
    await enter()
    expect(await bills()).toBe(1)
    storage.set('histryUserno', '0999')
    await enter()
    expect(await bills()).toBe(0)
    expect(ask).not.toHaveBeenCalled()
  })

  it('leaves a bill to its user that was handled and not sent, with all that belongs to it', async () => {
    await updateSql('update tb_sys_data set finished = 1')
    await updateSql(
      "insert into pht_record_billno (billno, isupload) values ('B1', '1'), ('B2', '1')",
    )
    await enter()
    expect([await bills(), storage.get('hasLogin')]).toEqual([1, true])
    expect(await selectSql('select billno from pht_record_billno')).toEqual([{ billno: 'B1' }])
  })

  it('does not keep him waiting for a database that another window holds', async () => {
    useLink(() => new Promise(() => {}))
    vi.useFakeTimers()
    const entered = enter()
    await vi.advanceTimersByTimeAsync(5000)
    vi.useRealTimers()
    await entered
    expect(storage.get('hasLogin')).toBe(true)
  })

  it('speaks the cipher of an encrypting edition', async () => {
    thisArea.encryptino = true
    const sealed = httpUtil.encrypt(JSON.stringify({ ...reader, cipher: 'k2' }), settings.loginKey)
    const broken = `${sealed.slice(0, 20)}\\u21b5\n ${sealed.slice(20)}`
    serve({ 'userInfo/login': ok(broken) })
    await enter()
    const { header, body } = send.mock.lastCall![0]
    const { encryptionData } = JSON.parse(String(body)) as { encryptionData: string }
    expect(JSON.parse(httpUtil.decrypt(encryptionData, settings.loginKey))).toMatchObject({
      loginName: 'hd0317',
      pwd: 'secret',
    })
    expect(Object.keys(header)).toEqual(['Content-Type'])
    expect(stored('cipher', 'userno')).toEqual(['k2', '0317'])
  })

  it('asks for the captcha in plain words, since the key comes with the login', async () => {
    thisArea.encryptino = true
    serve({ verification: true })
    expect(await isCaptchaRight('7', '8888')).toBe(true)
    expect(send.mock.lastCall![0].query?.toString()).toBe('id=7&verifyCode=8888')
  })
})
