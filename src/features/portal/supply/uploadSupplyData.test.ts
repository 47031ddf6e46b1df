import { beforeEach, expect, it, vi } from 'vitest'
import { createTables_supply, selectSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import type { HttpAnswer, HttpRequest } from '@/platform/http'
import { keepResults } from './keepResults'
import { uploadSupplyData } from './uploadSupplyData'

const send = vi.hoisted(() => vi.fn<(request: HttpRequest) => Promise<HttpAnswer>>())
vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send }))
vi.mock('@/platform/files', () => ({ files: { read: async (path: string) => new Blob([path]) } }))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

const answer = (statusCode: number, data: unknown = ''): HttpAnswer => ({
  statusCode,
  data,
  header: {},
})
const isPhotos = ({ url }: HttpRequest) => url.includes('batch-file-watermark')
const submitted = () =>
  send.mock.calls
    .filter(([request]) => !isPhotos(request))
    .map(([{ url, body }]) => [url.split('/').at(-1), JSON.parse(String(body)) as unknown])
const waiting = async () =>
  (await selectSql('select id from tb_task_supply where finished = 0')).map(({ id }) => id)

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
  const photos = [{ url: 'https://files.example/1', ossId: '1' }, { ossId: 'a' }, { ossId: 'b' }]
  expect(submitted()).toEqual([['7', [{ name: 'note', value: 'ok' }, { value: photos }]]])
  expect(await waiting()).toEqual([])
})

it('keeps a row whose photos fail and goes on with the next', async () => {
  send.mockImplementation(async (request) => answer(isPhotos(request) ? 500 : 200))
  await keepResults('1', [{ value: [local('a')] }])
  await keepResults('2', [{ value: [uploaded] }])
  expect(await uploadSupplyData()).toBe(false)
  expect(submitted().map(([id]) => id)).toEqual(['2'])
  expect(await waiting()).toEqual(['1'])
})

it('sends no photo twice, whatever becomes of the form', async () => {
  send.mockResolvedValueOnce(answer(200, [{ ossId: 'a' }])).mockResolvedValueOnce(answer(502))
  await keepResults('1', [{ value: [local('a')] }])
  expect(await uploadSupplyData()).toBe(false)
  expect(await uploadSupplyData()).toBe(true)
  expect(send.mock.calls.filter(([request]) => isPhotos(request))).toHaveLength(1)
  expect(submitted().at(-1)).toEqual(['1', [{ value: [{ ossId: 'a' }] }]])
})

it('sends results again that were replaced while they were on their way, and no row twice', async () => {
  await keepResults('1', [{ value: 'old' }])
  send.mockImplementationOnce(async () => {
    await keepResults('1', [{ value: 'new' }])
    return answer(200)
  })
  await Promise.all([uploadSupplyData(), uploadSupplyData(), uploadSupplyData()])
  expect(submitted().map(([, body]) => body)).toEqual([[{ value: 'old' }], [{ value: 'new' }]])
})
