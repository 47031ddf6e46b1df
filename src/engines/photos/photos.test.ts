import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, selectSql } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import type { Reply } from '@/http/client'
import { uploadFiles } from '@/http/upload'
import { pickImages } from '@/platform/camera'
import { useMemoryDatabase } from '@/platform/database.memory'
import { toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import { placeAt } from './useGridDrag'
import { usePictures, type PictureSettings } from './usePictures'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')

const answers = (...replies: object[]) => {
  for (const reply of replies) vi.mocked(uploadFiles).mockResolvedValueOnce(reply as Reply)
}
const taken = (id: string) => ({ statusCode: 200, data: id })
const picks = (count: number) =>
  vi.mocked(pickImages).mockResolvedValueOnce(Array.from({ length: count }, () => new Blob(['x'])))

function field(settings: PictureSettings = { serverUrl: '/upload' }) {
  const listeners = { added: vi.fn(), deleted: vi.fn(), listed: vi.fn() }
  return { ...usePictures(settings, listeners), ...listeners }
}

beforeEach(() => {
  vi.resetAllMocks()
  thisArea.isShowAgency = false
})

describe('adding', () => {
  it('tells the page once the server has every picture', async () => {
    const { add, added, listed, paths } = field()
    picks(2)
    answers(taken('id1'), taken('id2'))
    await add()
    expect(new Set(paths.value).size).toBe(2)
    const all = { currentImages: paths.value, allImages: paths.value, fileIdArr: ['id1', 'id2'] }
    expect(added.mock.calls).toEqual([[all]])
    expect(listed).toHaveBeenCalledWith(paths.value)
  })

  test.each([
    ['an error', { statusCode: 500, data: 'id' }],
    ['a refusal', { statusCode: 200, data: { code: 500 } }],
    ['no answer', {}],
  ])('keeps a picture after %s and sends it again on demand', async (_, reply) => {
    const { add, added, listed, pictures, retry } = field()
    picks(1)
    answers(reply, taken('id1'))
    await add()
    expect(pictures.value.map((picture) => picture.state)).toEqual(['failed'])
    expect(added).not.toHaveBeenCalled()
    expect(listed).not.toHaveBeenCalled()
    await retry(pictures.value[0])
    expect(added.mock.calls[0][0].fileIdArr).toEqual(['id1'])
  })

  it('takes none of more pictures than still fit', async () => {
    const { add, show, pictures } = field({ limit: 9 })
    show(['1', '2', '3', '4', '5', '6', '7'])
    picks(3)
    await add()
    expect(pictures.value).toHaveLength(7)
    expect(toast).toHaveBeenCalledWith('图片总数限制为9张，当前还可以选2张', { duration: 2000 })
  })
})

it("moves and deletes a picture's answer with it", async () => {
  const { add, show, swap, remove, deleted, pictures, paths } = field()
  show(['/old.jpg'])
  picks(2)
  answers(taken('id1'), taken('id2'))
  await add()
  swap(0, 2)
  const [second, first] = pictures.value
  await remove(second)
  expect(deleted.mock.calls[0][0]).toEqual({
    currentImage: second.path,
    allImages: [first.path, '/old.jpg'],
    fileIdArr: ['id1', undefined],
  })
  expect(paths.value).toEqual([first.path, '/old.jpg'])
  expect(await files.exists(second.path)).toBe(false)
  expect(await files.exists(first.path)).toBe(true)
})

it('leaves a picture without an answer to the offline list until it is sent or deleted', async () => {
  thisArea.isShowAgency = true
  await useMemoryDatabase()
  await createTable(createStatement('pht_record_billno'))
  storage.set('numdata', '1')
  storage.set('billDate', { 单据编号: 'B7', 业主名称: '王芳' })
  const rows = () => selectSql('select billno, iaddpeople, ipath from pht_record_billno')

  const { add, retry, remove, pictures } = field()
  picks(2)
  answers({}, {}, taken('id1'))
  await add()
  const [first, second] = pictures.value
  const row = { billno: 'B7', iaddpeople: '王芳' }
  expect(await rows()).toEqual([
    { ...row, ipath: first.path },
    { ...row, ipath: second.path },
  ])
  await retry(first)
  expect(await rows()).toEqual([{ ...row, ipath: second.path }])
  await remove(second)
  expect(await rows()).toEqual([])
})

test.each([
  [{ x: 20, y: 60 }, 0],
  [{ x: 359, y: 60 }, 3],
  [{ x: 100, y: 140 }, 5],
  [{ x: 300, y: 900 }, 5],
  [{ x: 100, y: -900 }, 0],
])('a picture dropped at %j takes place %d', (point, place) =>
  expect(placeAt(point, { left: 9, top: 50, cell: 86 }, 6)).toBe(place),
)
