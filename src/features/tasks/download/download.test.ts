import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getCopyData, uploadCopyData } from '@/api/copy'
import { getReminderFeeData } from '@/api/arrears'
import { downloadSurvey } from '@/api/census'
import { listPhotos, photographed } from '@/common/photos'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import type { TableName } from '@/common/sqllite_utils/schema'
import { createTable, selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { taskKey } from '@/common/tasks'
import { doubtsOf } from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { readingOutbox, uploadForms } from '@/features/reading'
import { alert, confirm, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storage, StorageFullError } from '@/platform/storage'
import {
  arrearsDownload,
  bookDownload,
  censusDownload,
  readingDownload,
  rereadDownload,
  reviewDownload,
} from './downloads'
import { arrivedBooks, downloadBooks, downloadTasks, runningDownload } from './runningDownload'
import { download } from './fetchTasks'
import { listed, type AnyDownload, type TaskRecord } from './taskDownload'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')
vi.mock('@/api/copy')
vi.mock('@/api/arrears')
vi.mock('@/api/census')
const readers = vi.hoisted(() => ({ sharePhones: false }))
vi.mock('@/config/thisArea', async (original) => ({
  ...(await original<object>()),
  ownReadingsOnly: () => readers.sharePhones,
}))

const OPEN = { finished: 0, isupload: 0 }
const JUNE = { scantime: '202606', ...OPEN }
const JULY = { ...JUNE, scantime: '202607' }
const READ = { finished: 1, isupload: 0 }
const SENT = { finished: 1, isupload: 1 }

beforeEach(async () => {
  vi.resetAllMocks()
  readers.sharePhones = false
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  storage.set('whetherIder', 3)
  await newPhone()
})

const reply = (...data: unknown[]) => ({ code: 200, data }) as never
const replies = (...data: TaskRecord[]) =>
  vi.mocked(getCopyData).mockResolvedValueOnce(reply(...data))

/** "a 202606 sent": what a table holds, in one text a row. */
async function tasks(table: TableName = 'tb_task') {
  const rows = await selectSql<Record<string, unknown>>(
    `select * from "${table}" order by clientId`,
  )
  return rows.map(({ clientId, clientid, scantime, finished, isupload }) =>
    [
      clientId ?? clientid,
      scantime,
      isupload === 1 ? 'sent' : finished === 1 ? 'read' : 'open',
    ].join(' '),
  )
}

const photos = async () =>
  (await selectSql<{ iname: string }>('select iname from pht_record order by iname')).map(
    ({ iname }) => iname,
  )

describe('readings of one book', () => {
  it('replaces the customers that arrive and leaves the others', async () => {
    await onPhone(
      'tb_task',
      { clientId: 'a', ...JUNE },
      { clientId: 'b', ...JUNE, ...SENT },
      { clientId: 'c', ...JUNE, ...SENT },
    )
    await onPhone(
      'pht_record',
      { clientId: 'a', iname: 'a sent', isupload: '1' },
      { clientId: 'a', iname: 'a waits', isupload: '0' },
      { clientId: 'b', iname: 'b sent', isupload: '1' },
      { clientId: 'c', iname: 'c sent', isupload: '1' },
    )
    replies(
      { clientId: 'a', ...JUNE },
      { clientId: 'b', ...JUNE, ...SENT },
      { clientId: 'd', ...JUNE },
    )

    expect(await download(bookDownload('0002'))).toEqual({
      result: 'stored',
      words: '0002数据下载完成',
    })
    const [[asked]] = vi.mocked(getCopyData).mock.calls
    expect(asked).toMatchObject({ sheetNo: '@0002@', copyUser: '1001', taskType: '1' })
    expect(await tasks()).toEqual([
      'a 202606 open',
      'b 202606 sent',
      'c 202606 sent',
      'd 202606 open',
    ])
    expect(await photos()).toEqual(['a waits', 'b sent', 'c sent'])
  })

  it('begins a new period without the tasks of the old one, and keeps photos that wait', async () => {
    await onPhone('tb_task', { clientId: 'a', ...JUNE }, { clientId: 'b', ...JUNE, ...SENT })
    await onPhone(
      'pht_record',
      { clientId: 'b', iname: 'sent', isupload: '1' },
      { clientId: 'b', iname: 'waits', isupload: '0' },
      { clientId: 'HB7', iname: 'meter change', isupload: 'undefined', imgtype: 'changejpg' },
    )
    replies({ clientId: 'x', ...JULY })
    replies({ clientId: 'y', ...JULY })

    await download(bookDownload('0001'))
    await download(bookDownload('0002'))
    expect(await tasks()).toEqual(['x 202607 open', 'y 202607 open'])
    expect(await photos()).toEqual(['meter change', 'waits'])
  })

  it("doesn't take a photo of the last visit for one of the next", async () => {
    const photo = { type: 'zc', imgtype: 'jpg', isupload: '0' }
    const task = bookDownload('0001')
    readers.sharePhones = true
    await onPhone(
      'tb_task',
      { clientId: 'a', ...JUNE, ...SENT },
      { clientId: 'b', copyUser: '1002', ...JUNE, ...READ },
    )
    await onPhone(
      'pht_record',
      { clientId: 'a', iname: 'last month', ...photo },
      { clientId: 'b', iname: 'unsent reading', ...photo },
    )
    const namesOf = async (clientId?: string, period = JUNE) => {
      const task = clientId ? photographed('tb_task', { clientId, ...period }) : {}
      return (await listPhotos({ ...task, sent: false })).map(({ iname }) => iname)
    }

    replies({ clientId: 'a', ...JUNE })
    await download(task)
    expect(await namesOf('a')).toEqual(['last month'])

    replies({ clientId: 'a', ...JULY })
    await download(task)
    expect(await namesOf('a', JULY)).toEqual([])
    expect(await namesOf('b')).toEqual(['unsent reading'])
    expect(await namesOf()).toEqual(['last month', 'unsent reading'])
  })

  it('keeps sent photos on record whose reading still waits', async () => {
    const task = bookDownload('0001')
    await onPhone('tb_task', { clientId: 'a', copyUser: '1002', ...JUNE, ...READ })
    await onPhone('pht_record', { clientId: 'a', iname: 'sent', isupload: '1' })
    replies({ clientId: 'a', ...JULY })
    await download(task)
    expect(await photos()).toEqual(['sent'])
  })

  it("keeps a colleague's unsent readings, and gives the reader tasks of his own beside them", async () => {
    readers.sharePhones = true
    await onPhone(
      'tb_task',
      { clientId: 'a', copyUser: '1002', thisTO: '77', ...JUNE, ...READ },
      { clientId: 'b', copyUser: '1001', ...JUNE },
      { clientId: 'd', copyUser: '1002', ...JULY, ...READ },
      { clientId: 'e', copyUser: '1002', ...JULY },
    )
    replies({ clientId: 'a', ...JULY }, { clientId: 'b', ...JULY }, { clientId: 'd', ...JULY })
    replies({ clientId: 'a', ...JULY }, { clientId: 'c', ...JULY })

    await download(bookDownload('0001'))
    await download(readingDownload)
    expect(await tasks()).toEqual([
      'a 202606 read',
      'a 202607 open',
      'c 202607 open',
      'd 202607 read',
      'e 202607 open',
    ])
  })
})

it("a reading of the last period that was sent late doesn't end the new one", async () => {
  await onPhone(
    'tb_task',
    { clientId: 'late', ...JUNE, ...SENT },
    { clientId: 'a', sheetNo: '1', ...JULY },
    { clientId: 'b', sheetNo: '2', ...JULY },
  )
  await onPhone('pht_record', { clientId: 'b', iname: 'b sent', isupload: '1' })
  replies({ clientId: 'a', sheetNo: '1', ...JULY })
  await download(bookDownload('1'))
  expect(await tasks()).toEqual(['a 202607 open', 'b 202607 open'])
  expect(await photos()).toEqual(['b sent'])
})

describe('a new period comes once the reader has sent what he read in the last one', () => {
  const words = '有已抄表未上传的抄表数据不能下载'
  const mine = { copyUser: '1001', ...READ }

  it.each<[string, object, object]>([
    ['refused', { ...mine, refusal: '忙' }, { result: 'unsent', words, refused: 1 }],
    ['refused together with others', { ...mine, refusal: '' }, { result: 'unsent', refused: 1 }],
    ['that names nobody, refused', { ...READ, refusal: '忙' }, { result: 'unsent', refused: 1 }],
    [
      'that a colleague tried to send',
      { ...mine, refusal: '须由工号1001本人登录后上传' },
      { result: 'unsent', refused: 0 },
    ],
    [
      'refused in the new one already',
      { ...mine, refusal: '忙', ...JULY, ...READ },
      { result: 'stored' },
    ],
  ])('a reading %s', async (_which, reading, outcome) => {
    await onPhone('tb_task', { clientId: 'a', ...JUNE, ...reading }, { clientId: 'b', ...JUNE })
    const before = await tasks()
    replies({ clientId: 'c', ...JULY })
    expect(await download(bookDownload('0001'))).toMatchObject(outcome)
    if ('refused' in outcome) expect(await tasks()).toEqual(before)

    vi.mocked(uploadCopyData).mockResolvedValue({ code: 200 })
    await readingOutbox(uploadForms.usual).send()
    replies({ clientId: 'c', ...JULY })
    expect(await download(bookDownload('0001'))).toMatchObject({ result: 'stored' })
    expect(await tasks()).toContain('c 202607 open')
    expect(await tasks()).not.toContain('b 202606 open')
  })

  it('also one that he saves while the tasks are on their way, for whichever book', async () => {
    await onPhone('tb_task', { clientId: 'a', ...JUNE }, { clientId: 'b', ...JUNE })
    vi.mocked(getCopyData).mockImplementationOnce(async () => {
      await updateSql(`update tb_task set finished = 1 where clientId = 'a'`)
      return reply({ clientId: 'a', ...JULY }, { clientId: 'b', ...JULY })
    })
    await downloadBooks([
      { book: '1', task: bookDownload('1') },
      { book: '2', task: bookDownload('2') },
    ])
    expect(vi.mocked(toast).mock.calls).toEqual([[words]])
    expect(getCopyData).toHaveBeenCalledTimes(1)
    expect(await tasks()).toEqual(['a 202606 read', 'b 202606 open'])
  })

  it('and is led to what the server has refused', async () => {
    await onPhone('tb_task', { clientId: 'a', ...JUNE, ...mine, refusal: '忙' })
    replies({ clientId: 'a', ...JULY })
    vi.mocked(confirm).mockResolvedValue(true)
    await downloadTasks(readingDownload)
    const content = expect.stringMatching(`${words}\\s.*1户`)
    expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ content }))
    await vi.waitFor(() => expect(navigation.open).toHaveBeenCalledWith('/pages/data/dataUpload'))
  })
})

it('one task has one row, and a customer with two meters has two tasks', async () => {
  const task = (copyId: number, sheetNo: string) => ({ clientId: 'a', copyId, sheetNo, ...JULY })
  await onPhone('tb_task', { ...task(1, '1'), ...READ, refusal: '忙' }, task(3, '2'))
  replies(task(1, '1'), task(2, '1'), task(2, '1'))
  await download(bookDownload('1'))
  expect(await selectSql('select copyId, finished from tb_task order by copyId')).toEqual([
    { copyId: 1, finished: 1 },
    { copyId: 2, finished: 0 },
    { copyId: 3, finished: 0 },
  ])
})

describe.each<[string, string, AnyDownload]>([
  ['copyId', 'meterNo', readingDownload],
  ['extendId', 'meterNo', reviewDownload],
  ['extendId', 'meterNo', rereadDownload],
  ['id', 'meterNo', censusDownload],
  ['reminderid', 'meterid', arrearsDownload],
])('tasks by %s', (id, meter, { table, ...task }) => {
  it.each([
    ['of several customers under one id', 3, (at: number) => ({ clientId: at, [id]: 7 })],
    ["of a customer's meters without an id", 3, (at: number) => ({ [meter]: `M${at}` })],
    ["of a customer's meters with ids", 3, (at: number) => ({ [meter]: 'M', [id]: at })],
    ['that is the same one thrice', 1, () => ({ [meter]: 'M', [id]: 7 })],
  ])('each stays, %s', async (_what, count, differs) => {
    const rows = [1, 2, 3].map((at) => {
      const row = { clientId: 'a', scantime: '202607', ...OPEN, ...differs(at) }
      return { ...row, clientid: row.clientId }
    })
    const request = async () => reply(...rows)
    await download({ ...task, table, request, read: listed })
    expect(await tasks(table)).toHaveLength(count)
  })
})

it('a new period keeps the photos of all work that waits', async () => {
  await onPhone('tb_task', { clientId: 'a', ...JUNE })
  await onPhone('tb_task_pc', { clientId: 'a', ...READ })
  await onPhone('tb_task_ck', { clientid: 'a', ...OPEN })
  await onPhone('tb_task_hb', { id: 7, ...SENT })
  const photo = { imgtype: 'jpg', isupload: '1' }
  await onPhone(
    'pht_record',
    { clientId: 'a', type: 'pc1', iname: 'census', ...photo },
    { clientId: 'a', type: 'levyF', iname: 'arrears', ...photo },
    { clientId: 'a', type: 'zc', iname: 'reading', ...photo },
    { clientId: '7', type: 'HB1', iname: 'changed meter', ...photo },
  )
  replies({ clientId: 'b', ...JULY })
  await download(bookDownload('1'))
  expect(await photos()).toEqual(['arrears', 'census'])
})

it.each(['tb_task_fh', 'tb_task_fc'] as const)(
  'photos for %s outlive a new period as long as that task is here',
  async (table) => {
    await onPhone('tb_task', { clientId: 'a', ...JUNE })
    await onPhone(table, { clientId: 'a', extendId: 'here', ...OPEN })
    const photo = { clientId: 'a', type: 'zc', imgtype: 'jpg', isupload: '1' }
    await onPhone(
      'pht_record',
      { ...photo, iname: 'here', task: taskKey(table, { clientId: 'a', extendId: 'here' }) },
      { ...photo, iname: 'gone', task: taskKey(table, { clientId: 'a', extendId: 'gone' }) },
      { ...photo, iname: 'nameless' },
    )
    replies({ clientId: 'a', ...JULY })
    await download(readingDownload)
    expect(await photos()).toEqual(['here'])
  },
)

it("surveys leave a colleague's alone, unless the office has passed them on", async () => {
  const survey = (clientId: string, copyUser: string) => ({ clientId, copyUser, ...OPEN })
  await onPhone('tb_task_pc', survey('a', '1002'), survey('b', '1002'), survey('c', '1001'))
  vi.mocked(downloadSurvey).mockResolvedValueOnce(reply({ clientId: 'b', ...OPEN }))
  await download(censusDownload)
  expect(await selectSql('select clientId, copyUser from tb_task_pc')).toEqual([
    { clientId: 'a', copyUser: '1002' },
    { clientId: 'b', copyUser: '1001' },
  ])
})

it.each([
  ['share phones', true, null, 'stored'],
  ["don't, before the server was asked", false, null, 'unsent'],
  [
    "don't, once it has refused the reading",
    false,
    { refusal: '须由工号1002本人登录后上传' },
    'stored',
  ],
])("a colleague's unsent reading where readers %s", async (_how, share, refusal, result) => {
  readers.sharePhones = share
  await onPhone('tb_task', { clientId: 'a', copyUser: '1002', ...refusal, ...JUNE, ...READ })
  replies({ clientId: 'b', ...JUNE })
  expect(await download(readingDownload)).toMatchObject({ result })
  expect(await tasks()).toContain('a 202606 read')
})

it('another book can be loaded after the first upload of one that the server refuses whole', async () => {
  const book = Array.from({ length: 400 }, (_, at) => ({ clientId: `a${at}`, ...JUNE, ...READ }))
  await onPhone('tb_task', ...book)
  vi.mocked(uploadCopyData).mockResolvedValue({ code: 500, msg: '表册已交给其他人员' })
  await readingOutbox(uploadForms.usual).send()
  replies({ clientId: 'b', ...JUNE })
  expect(await download(bookDownload('0002'))).toMatchObject({ result: 'stored' })
})

it('asks again when a reading reached the server before its answer did', async () => {
  await onPhone('tb_task', { clientId: 'a', ...JUNE }, { clientId: 'b', ...JUNE })
  vi.mocked(getCopyData).mockImplementationOnce(async () => {
    await updateSql(`update tb_task set finished = 1, isupload = 1 where clientId = 'a'`)
    return reply({ clientId: 'a', ...JUNE }, { clientId: 'b', ...JUNE })
  })
  replies({ clientId: 'a', ...JUNE, ...SENT }, { clientId: 'b', ...JUNE })
  await download(bookDownload('0001'))
  expect(await tasks()).toEqual(['a 202606 sent', 'b 202606 open'])
})

describe('readings of all books', () => {
  it('replaces every open task and keeps what was sent of other customers', async () => {
    await onPhone(
      'tb_task',
      { clientId: 'a', ...JUNE },
      { clientId: 'b', ...JUNE, ...SENT },
      { clientId: 'c', ...JUNE, ...SENT },
    )
    replies({ clientId: 'b', ...JUNE })
    expect(await download(readingDownload)).toMatchObject({ words: '抄表数据下载成功' })
    expect(await tasks()).toEqual(['b 202606 open', 'c 202606 sent'])
  })

  it.each([
    ['one request', readingDownload, []],
    ['by book', bookDownload('1'), ['sent']],
  ])('takes an empty phone for a new period or not: %s', async (_road, task, left) => {
    await onPhone('pht_record', { clientId: 'z', iname: 'sent', isupload: '1' })
    replies({ clientId: 'a', ...JUNE })
    await download(task)
    expect(await photos()).toEqual(left)
  })
})

describe('the first download of a phone', () => {
  it('empties the reading tables, but not one with results that wait', async () => {
    storage.remove('whetherIder')
    await onPhone('tb_task', { clientId: 'old', ...JUNE })
    await onPhone('tb_task_fh', { clientId: 'a', ...READ }, { clientId: 'b', ...JUNE })
    await onPhone('tb_task_fc', { clientId: 'c', ...JUNE })
    replies({ clientId: 'new', ...JUNE })

    await download(bookDownload('0001'))
    expect(await tasks()).toEqual(['new 202606 open'])
    expect(await tasks('tb_task_fh')).toHaveLength(2)
    expect(await tasks('tb_task_fc')).toEqual([])

    await onPhone('tb_task_fc', { clientId: 'c', ...JUNE })
    replies({ clientId: 'newer', ...JUNE })
    await download(bookDownload('0002'))
    expect(await tasks('tb_task_fc')).toHaveLength(1)
  })

  it.each([
    ['of reviews', reviewDownload, 'tb_task_fh'],
    ['of re-reads', rereadDownload, 'tb_task_fc'],
  ] as const)('%s stays when the first meter book comes', async (_kind, first, table) => {
    storage.remove('whetherIder')
    replies({ clientId: 'a', ...OPEN })
    await download(first)
    expect(storage.get('whetherIder')).toBe(3)
    replies({ clientId: 'b', ...JUNE })
    await download(bookDownload('0001'))
    expect(await tasks(table)).toHaveLength(1)

    storage.remove('whetherIder') // an earlier version didn't note it
    replies({ clientId: 'c', ...JUNE })
    await download(bookDownload('0002'))
    expect(await tasks(table)).toHaveLength(1)
  })
})

it('a full phone stores no half of the first download', async () => {
  storage.remove('whetherIder')
  await onPhone('tb_task', { clientId: 'old', ...JUNE })
  replies({ clientId: 'new', ...JUNE })
  const full = vi.spyOn(storage, 'set').mockImplementation((key) => {
    throw new StorageFullError(key)
  })
  expect(await download(bookDownload('0001'))).toMatchObject({ result: 'failed' })
  full.mockRestore()
  expect(await tasks()).toEqual(['old 202606 open'])
})

describe('every kind of task', () => {
  const kinds: [string, AnyDownload, (...data: TaskRecord[]) => void][] = [
    ['readings', readingDownload, replies],
    ['reviews', reviewDownload, replies],
    ['re-reads', rereadDownload, replies],
    [
      'census',
      censusDownload,
      (...data) => vi.mocked(downloadSurvey).mockResolvedValueOnce(reply(...data)),
    ],
    [
      'arrears',
      arrearsDownload,
      (...data) =>
        vi
          .mocked(getReminderFeeData)
          .mockResolvedValueOnce({ code: 200, data: JSON.stringify(data) }),
    ],
  ]

  it.each(kinds)('%s: new tasks take the place of the old', async (_name, task, answer) => {
    await onPhone(task.table, { clientId: 'old', ...OPEN })
    answer({
      clientId: 'new',
      clientid: 'new',
      extendId: '7',
      reminderid: '7',
      ...OPEN,
    })
    expect(await download(task)).toEqual({ result: 'stored', words: task.stored })
    expect(await tasks(task.table)).toEqual([expect.stringMatching(/^new .*open$/i)])
  })

  it('census: a form that was begun stays as it is', async () => {
    await onPhone(
      'tb_task_pc',
      { clientId: 'begun', remark: '井盖锈死', hangMethod: '', ...OPEN },
      { clientId: 'sent', remark: 'x', hangMethod: '1', ...SENT },
    )
    const records = ['begun', 'new'].map((clientId) => ({ clientId, ...OPEN }))
    vi.mocked(downloadSurvey).mockResolvedValueOnce(reply(...records))
    expect(await download(censusDownload)).toMatchObject({ result: 'stored' })
    const sql = 'select clientId, remark, copyUser from tb_task_pc order by clientId'
    expect(await selectSql(sql)).toEqual([
      { clientId: 'begun', remark: '井盖锈死', copyUser: null },
      { clientId: 'new', remark: null, copyUser: '1001' },
    ])
  })

  it('census: a new task takes the place of a begun one, and whose went is told', async () => {
    const begun = { remark: '井盖锈死', hangMethod: '1', ...OPEN }
    await onPhone(
      'tb_task_pc',
      { clientId: 'again', clientName: '张三', id: 1, ...begun },
      { clientId: 'gone', clientName: '李四', id: 2, ...begun },
      { clientId: 'refused', id: 3, ...begun, finished: 1, refusal: '户号已注销' },
    )
    vi.mocked(downloadSurvey).mockResolvedValueOnce(reply({ clientId: 'again', id: 9, ...OPEN }))
    const { words } = await download(censusDownload)
    expect(words).toContain('张三、李四的普查任务已撤回或更换')
    expect(await selectSql('select id, remark from tb_task_pc order by id')).toEqual([
      { id: 3, remark: '井盖锈死' },
      { id: 9, remark: null },
    ])
  })

  it('arrears: a visit whose answer was lost is settled once the office counts it', async () => {
    const made = { remidermode: '上门', ...OPEN }
    await onPhone('tb_task_ck', { clientid: 'a', reminderid: 1, ...made })
    await onPhone('tb_task_ck', { clientid: 'b', reminderid: 2, ...made })
    doubtsOf('tb_task_ck').raise([{ rowid: 1, name: 'a' }])
    const records = [
      { clientid: 'a', reminderid: 1, ...SENT },
      { clientid: 'b', reminderid: 2, ...SENT },
    ]
    vi.mocked(getReminderFeeData).mockResolvedValueOnce({
      code: 200,
      data: JSON.stringify(records),
    })
    await download(arrearsDownload)
    expect(await selectSql('select clientid, isupload from tb_task_ck order by clientid')).toEqual([
      { clientid: 'a', isupload: 1 },
      { clientid: 'b', isupload: 0 },
    ])
  })

  it('arrears: a visit that did not get through stays, and only that', async () => {
    await onPhone(
      'tb_task_ck',
      { clientid: 'visited', reminderid: 1, remidermode: '上门', ...OPEN },
      { clientid: 'open', reminderid: 2, ...OPEN },
    )
    const records = [
      { clientid: 'visited', reminderid: 1, ...OPEN },
      { clientid: 'new', reminderid: 3, ...OPEN },
    ]
    vi.mocked(getReminderFeeData).mockResolvedValueOnce({
      code: 200,
      data: JSON.stringify(records),
    })
    await download(arrearsDownload)
    expect(await selectSql('select clientid from tb_task_ck order by reminderid')).toEqual([
      { clientid: 'visited' },
      { clientid: 'new' },
    ])
  })

  it("census: a colleague's results stay, and forbid nothing", async () => {
    await onPhone('tb_task_pc', { clientId: 'his', copyUser: '1002', ...READ })
    vi.mocked(downloadSurvey).mockResolvedValueOnce(reply({ clientId: 'mine', ...OPEN }))
    expect(await download(censusDownload)).toMatchObject({ result: 'stored' })
    expect(await tasks('tb_task_pc')).toHaveLength(2)
  })

  it.each(kinds)('%s: an empty reply changes nothing', async (_name, task, answer) => {
    await onPhone(task.table, { clientId: 'old', ...OPEN })
    answer()
    expect(await download(task)).toEqual({ result: 'empty', words: task.empty })
    expect(await tasks(task.table)).toHaveLength(1)
  })

  it.each(kinds.slice(0, 4))('%s: nothing is asked for while results wait', async (_name, task) => {
    await onPhone(task.table, { clientId: 'read', ...READ }, { clientId: 'open', ...OPEN })
    expect(await download(task)).toEqual({ result: 'unsent', words: task.unsent })
    expect(getCopyData).not.toHaveBeenCalled()
    expect(downloadSurvey).not.toHaveBeenCalled()
    expect(await tasks(task.table)).toHaveLength(2)
  })
})

it("tasks that arrive after another login are nobody else's", async () => {
  vi.mocked(getCopyData).mockImplementationOnce(async () => {
    storage.set('userno', '1002')
    return reply({ clientId: 'a', ...JULY })
  })
  expect(await download(readingDownload)).toMatchObject({ result: 'failed' })
  expect(await tasks()).toEqual([])
})

describe('book after book', () => {
  const books = ['0001', '0002', '0003'].map((book) => ({ book, task: bookDownload(book) }))

  it.each([
    ['a refusal', async () => ({ code: 500, msg: '表册已锁定' }), '表册已锁定'],
    ['a lost network', () => Promise.reject(new RequestFailed({})), '网络异常，请检查网络后重试'],
    // A row that the database refuses takes back what was cleared for it.
    [
      'a full phone',
      async () => ({ code: 200, data: [{ clientId: 'a' }] }),
      '数据未能保存到手机，请重试',
    ],
  ])('%s ends it, and what came before stays', async (what, second, words) => {
    replies({ clientId: 'a', ...JUNE })
    vi.mocked(getCopyData).mockImplementationOnce(second as never)
    if (what === 'a full phone')
      await createTable(`create trigger full before insert on tb_task
        when new.scantime = 'undefined' begin select raise(abort, 'full'); end`)

    await downloadBooks(books)
    expect(arrivedBooks.value).toEqual(['0001'])
    expect(getCopyData).toHaveBeenCalledTimes(2)
    expect(vi.mocked(toast).mock.calls).toEqual([['0001数据下载完成'], [words, { icon: 'fail' }]])
    expect(await tasks()).toEqual(['a 202606 open'])
    expect(runningDownload.value).toBeUndefined()
  })

  it('runs once however often it is begun, and tells where it is', async () => {
    const seen: unknown[] = []
    vi.mocked(getCopyData).mockImplementation(async (_, arrived) => {
      arrived?.(0.5)
      seen.push({ ...runningDownload.value })
      return reply()
    })
    await Promise.all([downloadBooks(books), downloadTasks(readingDownload)])
    expect(seen).toMatchObject(
      books.map(({ book }, i) => ({ detail: book, place: i + 1, total: 3, done: i + 0.5 })),
    )
  })
})

it("tells the server's refusal of arrears in a message", async () => {
  vi.mocked(getReminderFeeData).mockResolvedValue({ code: 500, msg: '无权限' })
  await downloadTasks(arrearsDownload)
  expect(alert).toHaveBeenCalledWith({ content: '催费无权限' })
})
