import { beforeEach, expect, it, onTestFinished, test, vi } from 'vitest'
import { listPhotos } from '@/common/photos'
import { drawWatermark } from '@/common/photos/watermark'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { insertSql, selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import type { Reply } from '@/http/client'
import { uploadFiles } from '@/http/upload'
import { takePhoto } from '@/platform/camera'
import { useMemoryDatabase } from '@/platform/database.memory'
import { showLoading, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { myNewUpload, photoOutbox } from '.'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/common/photos/watermark')

const close = vi.fn()
const image = new Blob(['photo'])

beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(showLoading).mockReturnValue({ say: () => {}, close })
  vi.mocked(takePhoto).mockResolvedValue(image)
  vi.mocked(drawWatermark).mockResolvedValue(image)
  vi.mocked(uploadFiles).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as Reply)
  await newPhone()
})

const task = (isupload: number) => ({ clientId: '7', meterNo: 'A1', address: '河东路', isupload })

test.each([
  [0, 'file/upload', true],
  [1, 'file/copyFileUpload', false],
])('the photo of a task with isupload %d goes to %s; the task lists it: %s', async (...row) => {
  const [isupload, path, listed] = row
  await insertSql('tb_task', 'clientId,isupload,PhotoFile', [{ ...task(isupload), PhotoFile: '' }])
  const shown = vi.fn()
  await myNewUpload(undefined, task(isupload), shown)
  await vi.waitFor(async () => expect(await listPhotos({ sent: true })).toHaveLength(1))

  const [photo] = await listPhotos()
  expect(shown.mock.calls).toEqual([[photo.ipath]])
  const [url, , fields] = vi.mocked(uploadFiles).mock.calls[0]
  expect(url.endsWith(path)).toBe(true)
  expect(fields).toMatchObject({ clientId: '7', fileType: 'jpg', filename: photo.iname })
  expect(await selectSql('select PhotoFile from tb_task')).toEqual([
    { PhotoFile: listed ? photo.iname : '' },
  ])
})

test.each([
  ['known by then', Promise.resolve('118.8,32.1'), '118.8,32.1'],
  ['still looked for', new Promise<string>(() => {}), undefined],
])('the place on a photo is that of the meter: %s', async (_, place, written) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const taken = myNewUpload(undefined, { ...task(0), place })
  await vi.advanceTimersByTimeAsync(3000)
  await taken
  expect(drawWatermark).toHaveBeenCalledWith(image, expect.anything(), written)
})

it('remembers until it is sent that the server had the reading before', async () => {
  await onPhone('tb_task', task(1))
  vi.mocked(uploadFiles).mockResolvedValueOnce({ statusCode: 500 } as Reply)
  await myNewUpload(undefined, task(0))
  await vi.waitFor(() => expect(uploadFiles).toHaveBeenCalledOnce())
  await updateSql('update tb_task set isupload = 0')
  await photoOutbox({ unknown: '100' }).send()
  const requests = vi.mocked(uploadFiles).mock.calls
  expect(requests.map(([url]) => url.split('/').at(-1))).toEqual(Array(2).fill('copyFileUpload'))
  expect(requests[1][2]).toMatchObject({ clientId: '7', fileType: 'jpg' })
})

test.each([
  [
    'the picture',
    () => vi.mocked(drawWatermark).mockRejectedValue(new Error()),
    '获取目标文件失败!',
  ],
  [
    'the file',
    () => vi.spyOn(files, 'save').mockRejectedValueOnce(new Error()),
    '移动文件文件失败！',
  ],
  ['the record', () => useMemoryDatabase(), '图片保存失败'],
])('when %s fails, the user is told and can go on', async (_, breakIt, text) => {
  await breakIt()
  await myNewUpload(undefined, task(0))
  expect(toast).toHaveBeenCalledExactlyOnceWith(text)
  expect(close).toHaveBeenCalled()
  expect(uploadFiles).not.toHaveBeenCalled()
})

it('does nothing when the user cancels', async () => {
  vi.mocked(takePhoto).mockResolvedValue(undefined)
  await myNewUpload(undefined, task(0))
  expect(showLoading).not.toHaveBeenCalled()
})
