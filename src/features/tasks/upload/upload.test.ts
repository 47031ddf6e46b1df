import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { uploadCopyData } from '@/api/copy'
import { uploadCycleData } from '@/api/cycle'
import { uploadOrRefuse } from '@/api/salary'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import type { TableName } from '@/common/sqllite_utils/schema'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { typedDraft } from '@/common/tasks'
import { RequestFailed } from '@/http/failure'
import type { Reply } from '@/http/client'
import type { MisReply } from '@/http/mis'
import { uploadFiles } from '@/http/upload'
import { alert, confirm, toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { countTasks } from './taskCounts'
import {
  checkUpload,
  everyReading,
  olderUpload,
  rereadUpload,
  reviewUpload,
  type ResultUpload,
} from './uploads'
import {
  runningPhotos,
  runningUpload,
  uploadAllPhotos,
  uploadReadings,
  uploadResults,
} from './runningUpload'

vi.mock('@/api/copy')
vi.mock('@/api/cycle')
vi.mock('@/api/salary')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/network')
vi.mock('@/http/upload')
vi.mock('@/platform/files', () => ({ files: { read: async (path: string) => new Blob([path]) } }))
// Readers share a phone here.
vi.mock('@/config/thisArea', async (original) => ({
  ...(await original<object>()),
  ownReadingsOnly: () => true,
}))

const READ = { finished: 1, isupload: 0, copyUser: '1001', thisTO: '10', memoInfo: '' }
const CHECK = { copyId: 7, clientId: 'a', thisTo: '10', finished: 1, isupload: 0 }

beforeEach(async () => {
  vi.resetAllMocks()
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  await newPhone()
  for (const endpoint of [uploadOrRefuse, uploadCopyData, uploadCycleData])
    vi.mocked(endpoint).mockResolvedValue({ code: 200 })
})

/** Customers whose result the server has, as far as the phone knows. */
const sent = async (table: TableName = 'tb_task') =>
  (
    await selectSql<{ clientId: string }>(
      `select clientId from ${table} where isupload = 1 order by clientId`,
    )
  ).map(({ clientId }) => clientId)

const words = () => vi.mocked(toast).mock.calls.map(([text]) => text)

describe("the server's answer", () => {
  const lost = () => Promise.reject(new RequestFailed({}))
  const replies = (reply: MisReply<unknown>) => async () => reply

  test.each<[string, () => Promise<MisReply<unknown>>, string[], string[]]>([
    ['all taken', replies({ code: 200 }), ['a', 'b', 'c'], ['上传成功']],
    [
      'all taken, in other words',
      replies({ code: 200, data: null }),
      ['a', 'b', 'c'],
      ['上传成功'],
    ],
    ['all taken, with a word', replies({ code: 200, data: '成功' }), ['a', 'b', 'c'], ['上传成功']],
    ['one refused', replies({ code: 200, msg: '部分成功', data: [{ hh: 'b' }] }), ['a', 'c'], []],
    ['nobody named', replies({ code: 200, data: [] }), [], []],
    ['somebody unknown refused', replies({ code: 200, data: ['b', '0b'] }), [], []],
    ['refused', replies({ code: 500, msg: '表册已锁定' }), [], ['表册已锁定']],
    [
      'refused with a text for a code',
      replies({ code: '200', msg: '操作成功' }),
      [],
      ['服务器未接收'],
    ],
    ['lost on the way', lost, [], ['网络异常，请检查网络后重试']],
  ])('%s', async (_name, answer, marked, told) => {
    await onPhone('tb_task', ...['a', 'b', 'c'].map((clientId) => ({ ...READ, clientId })))
    vi.mocked(uploadOrRefuse).mockImplementation(answer as typeof uploadOrRefuse)
    await uploadResults(everyReading)
    expect(await sent()).toEqual(marked)
    expect(words()).toEqual(told)
    expect(runningUpload.value).toBeUndefined()
  })

  it('names the customers whom it refused, and they go out again', async () => {
    await onPhone('tb_task', ...['a', 'b', 'c'].map((clientId) => ({ ...READ, clientId })))
    vi.mocked(uploadOrRefuse).mockResolvedValueOnce({
      code: 200,
      msg: '部分成功',
      data: [{ hh: 'b' }, { hh: 'c' }],
    })
    await uploadResults(everyReading)
    const content = "上传成功,部分成功,总表户号未上传,户号:'b','c'"
    expect(alert).toHaveBeenCalledWith({ title: '提示', content })
    await uploadResults(everyReading)
    const packets = vi.mocked(uploadOrRefuse).mock.calls.map(([{ param }]) => param)
    expect(packets.map((param) => param.map(({ clientId }) => clientId))).toEqual([
      ['a', 'b', 'c'],
      ['b', 'c'],
    ])
  })
})

it.each([
  ['操作成功', "总表户号未上传,户号:'a'"],
  ['1户未成功', "1户未成功,总表户号未上传,户号:'a'"],
  [undefined, "总表户号未上传,户号:'a'"],
])('tells no success where nothing was taken, though the server says %s', async (msg, content) => {
  await onPhone('tb_task', { ...READ, clientId: 'a' })
  vi.mocked(uploadOrRefuse).mockResolvedValue({ code: 200, msg, data: [{ hh: 'a' }] })
  await uploadResults(everyReading)
  expect(alert).toHaveBeenCalledExactlyOnceWith({ title: '提示', content })
})

it('names ten customers of many whose readings stay for reasons of their own', async () => {
  const customers = Array.from({ length: 12 }, (_, at) => ({ ...READ, clientId: `${10 + at}` }))
  await onPhone('tb_task', ...customers)
  vi.mocked(uploadOrRefuse).mockImplementation(async ({ param }) => ({
    code: 500,
    msg: param.length > 1 ? '有误' : `${param[0].clientId}有误`,
  }))
  await uploadResults(everyReading)
  const content = expect.stringMatching(
    /^以下数据未上传，户号：10（10有误）、.*、19（19有误），另有2户$/,
  )
  expect(alert).toHaveBeenCalledExactlyOnceWith({ title: '提示', content })
})

it('names a correction that waits alone, instead of finding nothing to send', async () => {
  await onPhone('tb_task', { ...READ, clientId: 'a' })
  typedDraft('tb_task', { clientId: 'a' }).keep({ thisTO: '12' })
  await uploadResults(everyReading)
  expect(words()).toEqual([])
  expect(uploadOrRefuse).not.toHaveBeenCalled()
  const content = '以下数据未上传，户号：a（录入的本期行至12尚未保存）'
  expect(alert).toHaveBeenCalledWith({ title: '提示', content })
})

describe('while a packet is on its way', () => {
  it('a reading that changes goes again at once, and one that is cancelled stays open', async () => {
    await onPhone('tb_task', ...['a', 'b', 'c'].map((clientId) => ({ ...READ, clientId })))
    vi.mocked(uploadOrRefuse).mockImplementationOnce(async () => {
      await updateSql(`update tb_task set thisTO = '11' where clientId = 'a'`)
      await updateSql(`update tb_task set finished = 0 where clientId = 'b'`)
      return { code: 200 }
    })
    await uploadResults(everyReading)
    expect(vi.mocked(uploadOrRefuse).mock.lastCall![0].param).toMatchObject([
      { clientId: 'a', thisTo: '11' },
    ])
    expect(await sent()).toEqual(['a', 'c'])
  })

  it('the same key starts nothing more', async () => {
    await onPhone('tb_task', { ...READ, clientId: 'a' })
    await Promise.all([uploadResults(everyReading), uploadResults(everyReading)])
    expect(uploadOrRefuse).toHaveBeenCalledOnce()
    expect(words()).toEqual(['上传成功'])
  })
})

describe('every kind of result', () => {
  const kinds: [string, ResultUpload, TableName, object, string][] = [
    ['older readings', olderUpload, 'tb_task', { taskType: 1, copyMon: '202607' }, '上传抄表失败'],
    ['reviews', reviewUpload, 'tb_task_fh', { taskType: 4, extendId: '9' }, '上传复核失败'],
    ['re-reads', rereadUpload, 'tb_task_fc', { taskType: 5, extendId: '9' }, '上传复抄失败'],
  ]
  test.each(kinds)('%s', async (_name, upload, table, record, refusal) => {
    const extendId = table === 'tb_task' ? {} : { extendId: '9' }
    await onPhone(table, { ...READ, clientId: 'a', scantime: '202607', ...extendId })
    for (const code of [500, '200']) {
      vi.mocked(uploadCopyData).mockResolvedValueOnce({ code, msg: 'x' })
      await uploadResults(upload)
    }
    expect(words()).toEqual([refusal, refusal])
    expect(await sent(table)).toEqual([])

    vi.mocked(uploadCopyData).mockResolvedValueOnce({ code: 200, msg: '户号不存在', data: ['a'] })
    await uploadResults(upload)
    expect(alert).toHaveBeenCalledWith(
      expect.objectContaining({
        content: expect.stringContaining("户号不存在,总表户号未上传,户号:'a'"),
      }),
    )
    expect(await sent(table)).toEqual([])

    // Here an empty list means that all were taken.
    vi.mocked(uploadCopyData).mockResolvedValueOnce({ code: 200, data: [] })
    await uploadResults(upload)
    expect(vi.mocked(uploadCopyData).mock.lastCall![0]).toMatchObject({
      ltdNo: table === 'tb_task_fh' ? '' : 1,
      userNo: '1001',
      param: [{ clientId: 'a', thisTo: '10', ...record }],
    })
    expect(await sent(table)).toEqual(['a'])

    vi.mocked(toast).mockClear()
    await uploadResults(upload)
    expect(words()).toEqual(upload.nothing ? [upload.nothing] : [])
    expect(uploadCopyData).toHaveBeenCalledTimes(4)
  })

  it("leaves a colleague's readings alone", async () => {
    await onPhone(
      'tb_task',
      { ...READ, clientId: 'a' },
      { ...READ, clientId: 'b', copyUser: '1002' },
      { ...READ, clientId: 'c', isupload: 1 },
      { clientId: 'd', copyUser: '1001', finished: 0, isupload: 0 },
    )
    expect(await countTasks('tb_task')).toEqual({
      read: 2,
      unread: 1,
      sent: 1,
      waiting: 1,
      total: 3,
    })
    await uploadResults(everyReading)
    expect(await sent()).toEqual(['a', 'c'])
    expect(await countTasks('tb_task')).toMatchObject({ sent: 2, waiting: 0 })
  })
})

describe('periodic checks', () => {
  it('follow the readings, sent before or not, even when there are none', async () => {
    await onPhone('tb_task_cycle', { ...CHECK, remark: undefined }, { ...CHECK, isupload: 1 })
    await uploadResults(everyReading)
    expect(words().at(-1)).toBe('没有查到可以上传抄表数据\n周期检任务上传成功')
    const [[checks]] = vi.mocked(uploadCycleData).mock.calls
    expect(checks.map((check) => Object.keys(check).length)).toEqual([12, 12])
    expect(checks[0]).toMatchObject({ copyId: 7, thisTo: '10', remark: null })
    expect(await sent('tb_task_cycle')).toHaveLength(2)
  })

  it("stay behind when the server refuses the readings, and tell the server's own reason", async () => {
    await onPhone('tb_task', { ...READ, clientId: 'a' })
    await onPhone('tb_task_cycle', CHECK)
    vi.mocked(uploadOrRefuse).mockResolvedValue({ code: 500, msg: '已结账' })
    await uploadResults(everyReading)
    expect(uploadCycleData).not.toHaveBeenCalled()

    vi.mocked(uploadCycleData).mockResolvedValue({ code: 500, msg: '未派工' })
    await uploadResults(checkUpload)
    expect(words()).toEqual(['已结账', '未派工'])
    expect(await sent('tb_task_cycle')).toEqual([])
  })
})

describe('photos', () => {
  const PHOTO = { clientId: 'a', isupload: '0', imgtype: 'jpg' }

  it('that wait are told before the readings go out', async () => {
    await onPhone('tb_task', { ...READ, clientId: 'a' })
    await onPhone('pht_record', { ...PHOTO, ipath: '1' })
    vi.mocked(confirm).mockResolvedValueOnce(true).mockResolvedValueOnce(false)
    await uploadReadings()
    expect(uploadOrRefuse).not.toHaveBeenCalled()
    vi.mocked(confirm).mockResolvedValue(true)
    await uploadReadings()
    expect(await sent()).toEqual(['a'])
  })

  it.each([
    ['reviews', reviewUpload, 'tb_task_fh', '上传复核成功\n还有1张照片未上传'],
    ['re-reads', rereadUpload, 'tb_task_fc', '上传成功\n还有1张照片未上传'],
  ] as const)('that still wait are told after %s', async (_kind, upload, table, told) => {
    await onPhone(table, { ...READ, clientId: 'a' })
    await onPhone('pht_record', { ...PHOTO, ipath: '1' })
    await uploadResults(upload)
    expect(words()).toEqual([told])
  })

  it('of readings and of meter changes go out, and those left behind are counted', async () => {
    await onPhone(
      'pht_record',
      { ...PHOTO, ipath: '1' },
      { ...PHOTO, ipath: '2', imgtype: 'changejpg' },
      { ...PHOTO, ipath: '3', isupload: '1' },
    )
    const steps: unknown[] = []
    vi.mocked(uploadFiles).mockImplementation(async (_url, [{ file }]) => {
      steps.push({ ...runningPhotos.value })
      return { statusCode: (await file.text()) === '1' ? 413 : 200, data: { code: 200 } } as Reply
    })
    await uploadAllPhotos()
    expect(steps[0]).toMatchObject({ text: '图片上传中，请稍等', place: 0, total: 2 })
    expect(steps).toHaveLength(2)
    const content = '1张图片未上传成功\n文件太大，服务器不接收。户号：a'
    expect(alert).toHaveBeenCalledExactlyOnceWith({ title: '提示', content })
  })

  it("don't hold up the readings when their server hangs", async () => {
    await onPhone('tb_task', { ...READ, clientId: 'a' })
    await onPhone('pht_record', { ...PHOTO, ipath: '1' })
    let answer = (_reply: Reply) => {}
    vi.mocked(uploadFiles).mockReturnValue(new Promise((resolve) => (answer = resolve)))
    const photos = uploadAllPhotos()
    await uploadResults(everyReading)
    expect(await sent()).toEqual(['a'])
    answer({} as Reply)
    await photos
  })

  it('stay where they are without a network', async () => {
    await onPhone('pht_record', { ...PHOTO, ipath: '1' })
    vi.mocked(networkType).mockReturnValue('none')
    await uploadAllPhotos()
    expect(uploadFiles).not.toHaveBeenCalled()
  })
})
