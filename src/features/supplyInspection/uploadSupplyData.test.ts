/*
 * Follows inspection results all the way against a database in memory: kept by keepResults, sent
 * as photos and form by uploadSupplyData, or given up by the user when a photo is lost. Only the
 * HTTP send, the photo files and the dialogs are replaced; the set gone names the files that are
 * missing. What went out is read from the calls of send, what still waits from the table. The hook
 * before each test renews the database and send, but leaves storage and gone as they are.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createTables_supply, selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import type { HttpAnswer, HttpRequest } from '@/platform/http'
import { storage } from '@/platform/storage'
import { keepResults } from './keepResults'
import { askToGiveUpLost, lostResults } from './lostResults'
import { uploadSupplyData } from './uploadSupplyData'

/**
 * The factories of vi.mock are hoisted above ordinary declarations, so whatever they use has to be
 * made by vi.hoisted.
 */
const send = vi.hoisted(() => vi.fn<(request: HttpRequest) => Promise<HttpAnswer>>())
vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send }))
const { gone, confirm } = vi.hoisted(() => ({ gone: new Set<string>(), confirm: vi.fn() }))
vi.mock('@/platform/files', () => ({
  files: {
    // The blob holds its own path as content; a missing file reads as undefined, which the sender
    // treats as a failure.
    read: async (path: string) => (gone.has(path) ? undefined : new Blob([path])),
    exists: async (path: string) => !gone.has(path),
  },
}))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), confirm }))

const answer = (statusCode: number, data: unknown = ''): HttpAnswer => ({
  statusCode,
  data,
  header: {},
})
const isPhotos = ({ url }: HttpRequest) => url.includes('batch-file-watermark')
/**
 * Leaves out photo requests and gives each form as a pair of task id, the last part of the
 * address, and parsed body.
 */
const submitted = () =>
  send.mock.calls
    .filter(([request]) => !isPhotos(request))
    .map(([{ url, body }]) => [url.split('/').at(-1), JSON.parse(String(body)) as unknown])
const waiting = async () =>
  (await selectSql('select id from tb_task_supply where finished = 0')).map(({ id }) => id)

/**
 * The "_doc" in the path is what makes a photo count as local; the one below lacks it and is
 * passed on without being sent.
 */
const local = (name: string, more = {}) => ({ localUrl: `_doc/supply/${name}.jpg`, ...more })
const uploaded = { localUrl: 'https://files.example/1', ossId: '1' }

beforeEach(async () => {
  await useMemoryDatabase()
  await createTables_supply()
  send.mockReset().mockResolvedValue(answer(200))
})

it('sends nothing when nothing waits', async () => {
  expect(await uploadSupplyData()).toBeUndefined()
  expect(send).not.toHaveBeenCalled()
})

it("puts the platform's records in the place of the phone's photos", async () => {
  send.mockImplementation(async (request) =>
    isPhotos(request) ? answer(200, [{ ossId: 'a' }, { ossId: 'b' }]) : answer(200),
  )
  // Place and time of the request come from the last photo alone. Its gps has the longitude first,
  // so 121.4 must arrive as longitude and 31.2 as latitude.
  const last = local('b', { time: '2024-01-05 09:05:07', gps: '121.4,31.2' })
  await keepResults('7', [{ name: 'note', value: 'ok' }, { value: [local('a'), uploaded, last] }])
  expect(await uploadSupplyData()).toBe(true)

  const [{ url, body }] = send.mock.calls[0]
  expect(Object.fromEntries(new URL(url).searchParams)).toEqual({
    latitude: '31.2',
    longitude: '121.4',
    shotTime: '2024-01-05 09:05:07',
  })
  expect([...(body as FormData).keys()]).toEqual(['a', 'b'])
  // The photo uploaded earlier moves to the front, before the new records, and its localUrl is
  // handed over as url.
  const photos = [{ url: 'https://files.example/1', ossId: '1' }, { ossId: 'a' }, { ossId: 'b' }]
  expect(submitted()).toEqual([['7', [{ name: 'note', value: 'ok' }, { value: photos }]]])
  expect(await waiting()).toEqual([])
})

it.each([
  ['T', { Authorization: 'Bearer T' }],
  ['', { Authorization: 'Bearer ', 'x-ltdno-header': '101' }],
])('sends photos in the name of the token "%s", or of the company', async (token, header) => {
  storage.set('token', token)
  storage.set('ltdno', '101')
  await keepResults('1', [{ value: [local('a')] }])
  await uploadSupplyData()
  // Photos go before the form, so the first call is theirs. With an empty token the stored ltdno
  // goes along in a header of its own.
  expect(send.mock.calls[0][0].header).toEqual(header)
})

it('keeps a row whose photos fail and goes on with the next', async () => {
  send.mockImplementation(async (request) => answer(isPhotos(request) ? 500 : 200))
  await keepResults('1', [{ value: [local('a')] }])
  // This row has no photo on the phone, so it needs no photo request and gets through although
  // each of those is answered with 500.
  await keepResults('2', [{ value: [uploaded] }])
  expect(await uploadSupplyData()).toBe(false)
  expect(submitted().map(([id]) => id)).toEqual(['2'])
  expect(await waiting()).toEqual(['1'])
})

it('names a result whose photo is lost, and gives it up only when told so', async () => {
  gone.add('_doc/supply/lost.jpg')
  const photos = [local('lost'), local('b', { time: '2024-01-05 09:05:07' })]
  await keepResults('1', [{ value: photos }])
  await keepResults('2', [{ value: 'ok' }])
  // One missing file holds back the whole of result 1, including its photo b, while result 2 goes
  // out.
  expect(await uploadSupplyData()).toBe(false)
  expect(await waiting()).toEqual(['1'])

  confirm.mockResolvedValueOnce(false)
  await askToGiveUpLost(await lostResults())
  // The time in the question is that of the last local photo, here b.
  expect(confirm.mock.lastCall![0].content).toMatch(/巡检任务1（2024-01-05 09:05:07）/)
  expect(await waiting()).toEqual(['1'])

  // While the question stands, the inspector does the task once more.
  confirm.mockImplementationOnce(() => keepResults('1', [{ value: 'new' }]).then(() => true))
  // The answer is yes, yet the row stays: the delete also compares the packet with the one asked
  // about, and that has been replaced meanwhile.
  await askToGiveUpLost(await lostResults())
  expect(await waiting()).toEqual(['1'])

  // With the lost photo back in the row and nothing replacing it, the same answer now deletes it.
  await keepResults('1', [{ value: photos }])
  confirm.mockResolvedValueOnce(true)
  await askToGiveUpLost(await lostResults())
  expect(await waiting()).toEqual([])
})

it("keeps a colleague's results for him, also in a row from before rows had owners", async () => {
  // A finished row without an owner for the same task id. Whatever becomes of it, 1002 must not
  // overwrite what 1001 keeps.
  await updateSql(`insert into tb_task_supply (id, datapacket, finished) values ('1', '[]', 1)`)
  for (const userno of ['1001', '1002']) {
    storage.set('userno', userno)
    await keepResults('1', [{ value: userno }])
  }
  storage.set('userno', '1001')
  // Sent as 1001, so the row of 1002 has to stay behind.
  await uploadSupplyData()
  storage.remove('userno')
  expect(submitted()).toEqual([['1', [{ value: '1001' }]]])
})

it('that nobody owns can be given up by anybody, once its photo is lost', async () => {
  gone.add('_doc/supply/lost.jpg')
  // Inserted directly, because the row must carry no user number; user 1001 has to find it all the
  // same.
  await updateSql(`insert into tb_task_supply (id, datapacket, finished, userNo) values
    ('1', '${JSON.stringify([{ value: [local('lost')] }])}', 0, '')`)
  storage.set('userno', '1001')
  expect(await lostResults()).toHaveLength(1)
  storage.remove('userno')
})

it('sends no photo twice, whatever becomes of the form', async () => {
  // The photo gets through and the form fails. The row then holds the platform's record, so the
  // second run has only the form left to send.
  send.mockResolvedValueOnce(answer(200, [{ ossId: 'a' }])).mockResolvedValueOnce(answer(502))
  await keepResults('1', [{ value: [local('a')] }])
  expect(await uploadSupplyData()).toBe(false)
  expect(await uploadSupplyData()).toBe(true)
  expect(send.mock.calls.filter(([request]) => isPhotos(request))).toHaveLength(1)
  expect(submitted().at(-1)).toEqual(['1', [{ value: [{ ossId: 'a' }] }]])
})

it('sends results again that were replaced while they were on their way, and no row twice', async () => {
  await keepResults('1', [{ value: 'old' }])
  // The replacement arrives before the answer to the old results, which therefore must not mark
  // the row as finished.
  send.mockImplementationOnce(async () => {
    await keepResults('1', [{ value: 'new' }])
    return answer(200)
  })
  // The runs queue up, so "old" goes out before "new", and a run that finds nothing waiting sends
  // nothing.
  await Promise.all([uploadSupplyData(), uploadSupplyData(), uploadSupplyData()])
  expect(submitted().map(([, body]) => body)).toEqual([[{ value: 'old' }], [{ value: 'new' }]])
})
