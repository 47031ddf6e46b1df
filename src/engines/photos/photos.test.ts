import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, selectSql } from '@/common/sqllite_utils/sqlutil'
import type { Reply } from '@/http/client'
import { uploadFiles } from '@/http/upload'
import { pickImages } from '@/platform/camera'
import { useMemoryDatabase } from '@/platform/database.memory'
import { confirm, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { billPhotos, photoSet, workflowPhotos, type Photo, type PhotoSettings } from '.'
import { gridPlaceAt, useGridDrag } from './view/useGridDrag'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/network')

const answers = (...replies: object[]) => {
  for (const reply of replies) vi.mocked(uploadFiles).mockResolvedValueOnce(reply as Reply)
}
const taken = (fileid: string) => ({ statusCode: 200, data: [{ fileid, size: 9 }] })
const picks = (count: number) =>
  vi.mocked(pickImages).mockResolvedValueOnce(Array.from({ length: count }, () => new Blob(['x'])))

/** Takes each photo that it has been sent once it is told to. */
function slowServer() {
  const line: (() => void)[] = []
  vi.mocked(uploadFiles).mockImplementation(
    () => new Promise((answer) => line.push(() => answer(taken('F') as Reply))),
  )
  return line
}

const words = () => vi.mocked(toast).mock.calls.map(([text]) => text)

function start(settings: Partial<PhotoSettings> = {}, photos: Photo[] = []) {
  const list = reactive(photos)
  return { list, ...photoSet({ album: workflowPhotos('B7'), ...settings }, () => list) }
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(networkType).mockReturnValue('none')
  storage.set('userno', '1001')
})

describe('a set', () => {
  it('lets no form go before the server has every photo, and keeps its whole answer', async () => {
    const { list, add, ready, swap } = start()
    picks(3)
    answers(taken('F1'), { statusCode: 500 }, taken('F3'))
    await add()
    expect(new Set(list.map(({ path }) => path)).size).toBe(3)
    await new Promise((answered) => setTimeout(answered))
    answers({})
    expect(await ready()).toBe(false)
    expect(list.map(({ state }) => state)).toEqual(['sent', 'failed', 'sent'])

    swap(0, 2)
    answers(taken('F2'))
    expect(await ready()).toBe(true)
    expect(list.map(({ name }) => name)).toEqual(['F3', 'F2', 'F1'])
    expect(list[1].answer).toEqual({ fileid: 'F2', size: 9 })
  })

  it('refuses a picture that nobody could open, and keeps those picked with it', async () => {
    const { list, add } = start()
    const types = ['image/heic', 'image/jpeg']
    vi.mocked(pickImages).mockResolvedValueOnce(types.map((type) => new Blob(['x'], { type })))
    await add()
    expect(list).toHaveLength(1)
    expect(words()).toEqual([expect.stringContaining('HEIC')])
  })

  it('sends two photos at a time, and none that was deleted before its turn', async () => {
    const { list, add, remove, ready } = start()
    const line = slowServer()
    picks(5)
    await add()
    await vi.waitFor(() => expect(line).toHaveLength(2))
    await remove(list[2])
    const isReady = ready()
    line[0]()
    await vi.waitFor(() => expect(line).toHaveLength(3))
    for (const answer of line) answer()
    await vi.waitFor(() => expect(line).toHaveLength(4))
    line[3]()
    expect(await isReady).toBe(true)
    expect(uploadFiles).toHaveBeenCalledTimes(4)
    expect(words()).toEqual(Array(4).fill('上传成功'))
  })

  it('keeps nobody waiting for a minute with each photo on a silent line', async () => {
    vi.useFakeTimers({ toFake: ['performance'] })
    onTestFinished(() => void vi.useRealTimers())
    const { list, add, ready } = start()
    const silent: (() => void)[] = []
    vi.mocked(uploadFiles).mockImplementation(
      () => new Promise((end) => silent.push(() => end({} as Reply))),
    )
    picks(5)
    await add()
    const isReady = ready()
    await vi.waitFor(() => expect(silent).toHaveLength(2))
    vi.advanceTimersByTime(60_000)
    for (const end of silent) end()
    expect(await isReady).toBe(false)
    expect(silent).toHaveLength(2)

    vi.mocked(uploadFiles).mockResolvedValue(taken('F') as Reply)
    expect(await ready()).toBe(true)
    expect(list.every(({ state }) => state === 'sent')).toBe(true)
  })

  it('sends no photo in the name of whoever has signed in before its turn', async () => {
    const { list, add, ready } = start()
    const line = slowServer()
    storage.set('hasLogin', true)
    onTestFinished(() => storage.remove('hasLogin'))
    picks(3)
    await add()
    await vi.waitFor(() => expect(line).toHaveLength(2))
    const isReady = ready()
    storage.set('userno', '1002')
    for (const answer of line) answer()
    expect(await isReady).toBe(false)
    expect(uploadFiles).toHaveBeenCalledTimes(2)
    expect(list[2].state).toBe('waiting')
  })

  it('waits for the form where the login has run out', async () => {
    storage.set('loginRunOut', true)
    onTestFinished(() => storage.remove('loginRunOut'))
    const { list, add, ready } = start()
    picks(1)
    await add()
    expect(uploadFiles).not.toHaveBeenCalled()
    expect(list[0].state).toBe('waiting')
    answers(taken('F1'))
    expect(await ready()).toBe(true)
  })

  it('gives a deleted photo back for five seconds, and keeps those that a done task needs', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const { list, add, remove, tiles } = start({ keeps: 1, sends: 'with the form' })
    picks(3)
    await add()
    const [first, second, third] = [...list]
    await remove(first)
    await remove(second)
    expect(list).toEqual([third])
    expect(tiles().map(({ photo }) => photo)).toEqual([first, second, third])
    tiles()[1].undo!()
    await vi.waitFor(() => expect(list).toEqual([second, third]))

    vi.advanceTimersByTime(5000)
    await vi.waitFor(async () => expect(await files.exists(first.path)).toBe(false))
    expect(tiles()).toHaveLength(2)
    await remove(third)
    await remove(second)
    expect(list).toEqual([second])
    expect(toast).toHaveBeenLastCalledWith('至少保留1张图片，请先补拍再删除')
    expect(await files.exists(second.path)).toBe(true)
  })

  it('takes none of more photos than still fit, and begins anew only after a question', async () => {
    const old = Array.from({ length: 7 }, (_, at) => ({ path: `${at}`, name: '', state: 'sent' }))
    const { list, add } = start({ max: 9, whenFull: 'clear' }, old as Photo[])
    picks(3)
    await add()
    expect(toast).toHaveBeenCalledWith('图片总数限制为9张，当前还可以选2张')
    picks(2)
    answers(taken('F8'), taken('F9'))
    await add()
    expect(list).toHaveLength(9)
    vi.mocked(confirm).mockResolvedValueOnce(false)
    await add()
    expect(list).toHaveLength(9)
    vi.mocked(confirm).mockResolvedValueOnce(true)
    await add()
    expect(list).toHaveLength(0)
    expect(pickImages).toHaveBeenCalledTimes(2)
  })
})

it("a bill's photos wait on the phone, each for its own user, and hold up no form", async () => {
  await useMemoryDatabase()
  await createTable(createStatement('pht_record_billno'))
  const rows = () => selectSql('select cardno, isupload, fileid from pht_record_billno')
  const album = billPhotos({ billno: 'B7', household: 'K1', owner: '王芳' })

  const { list, add, ready, send, remove } = start({ album })
  picks(2)
  answers({}, taken('F2'))
  await add()
  await vi.waitFor(() => expect(list.map(({ state }) => state)).toEqual(['waiting', 'sent']))
  expect(words()).toEqual(['已保存，联网后上传', '上传成功'])
  expect(await ready()).toBe(true)
  expect(await rows()).toEqual([
    { cardno: 'K1', isupload: '0', fileid: null },
    { cardno: 'K1', isupload: '1', fileid: 'F2' },
  ])
  expect(await album.earlier!()).toMatchObject([
    { state: 'waiting' },
    { name: 'F2', state: 'sent' },
  ])
  storage.set('userno', '1002')
  expect(await album.earlier!()).toEqual([])
  storage.set('userno', '1001')

  answers(taken('F1'))
  await send(list[0])
  await remove(list[1])
  expect(await rows()).toEqual([{ cardno: 'K1', isupload: '1', fileid: 'F1' }])
})

test.each([
  [{ x: 20, y: 60 }, 0],
  [{ x: 359, y: 60 }, 3],
  [{ x: 100, y: 140 }, 5],
  [{ x: 300, y: 900 }, 5],
  [{ x: 100, y: -900 }, 0],
])('a photo dropped at %j takes place %d', (point, place) =>
  expect(gridPlaceAt(point, { left: 9, top: 50, cell: 86 }, 6)).toBe(place),
)

test.each([
  [3, false],
  [90, true],
])('a photo on which a finger rests is carried once that moves: by %d pixels', (way, isCarried) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const dropped = vi.fn()
  const drag = useGridDrag(() => ({ left: 0, top: 0, cell: 86 }), dropped)
  const at = (clientX: number) =>
    ({ clientX, clientY: 40, currentTarget: { setPointerCapture() {} } }) as unknown as PointerEvent
  drag.start(at(84), 0)
  vi.advanceTimersByTime(300)
  drag.move(at(84 + way))
  drag.end(3)
  expect([drag.wasDrag(), dropped.mock.calls.length]).toEqual([isCarried, Number(isCarried)])
})
