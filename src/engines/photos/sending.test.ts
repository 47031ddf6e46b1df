import { beforeEach, expect, it, test, vi } from 'vitest'
import { countPhotos, listPhotos, releasePhotos, savePhoto } from '@/common/photos'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import { together } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import type { Reply } from '@/http/client'
import { uploadFiles } from '@/http/upload'
import { alert, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import {
  businessPhotos,
  photoOutbox,
  photoSet,
  sendFile,
  sendPhoto,
  tellPhotosLeft,
  type Photo,
} from '.'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/dialogs')

const accepted = { statusCode: 200, data: { code: 200 } } as Reply

beforeEach(async () => {
  vi.mocked(alert).mockClear()
  vi.mocked(toast).mockClear()
  vi.mocked(uploadFiles).mockReset().mockResolvedValue(accepted)
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  await newPhone()
})

const take = async (count: number) => {
  for (let index = 0; index < count; index++)
    await savePhoto(new Blob(['photo']), { clientId: `${index}`, kind: 'zc' })
  return listPhotos()
}

test.each([
  ['code 200', { statusCode: 200, data: { code: '200' } }, true],
  ['a checksum', { statusCode: 200, data: { data: [{ sha1: 'ab' }] } }, true],
  ['a refusal', { statusCode: 200, data: { code: 500, msg: '文件过大' } }, false],
  ['an error page', { statusCode: 500, data: { code: 200 } }, false],
  ['a proxy page', { statusCode: 200, data: '<html>' }, false],
  ['no answer', { data: undefined }, false],
])('%s marks the photo as sent: %s', async (_, reply, taken) => {
  vi.mocked(uploadFiles).mockResolvedValue(reply as Reply)
  const [photo] = await take(1)
  expect(await sendPhoto(photo)).toBe(taken)
  expect(await countPhotos()).toEqual({ sent: +taken, waiting: +!taken, all: 1 })
})

/** How many photos were under way at once, to a server that finds the fifth too large. */
function mostAtATime() {
  let now = 0
  let most = 0
  vi.mocked(uploadFiles).mockImplementation(async (_url, [part]) => {
    most = Math.max(most, ++now)
    await new Promise((done) => setTimeout(done, 5))
    now--
    return part.filename.includes('-4-') ? ({ statusCode: 413 } as Reply) : accepted
  })
  return () => most
}

it('keeps few photos under way, none of them twice, and tells who stayed behind', async () => {
  const photos = await take(9)
  const most = mostAtATime()
  const progress: number[] = []
  const [sent, first] = await Promise.all([
    photoOutbox({ unknown: '100' }).send(undefined, (ended) => progress.push(ended)),
    sendPhoto(photos[0]),
  ])
  expect(most()).toBe(3)
  expect(first).toBe(true)
  expect(uploadFiles).toHaveBeenCalledTimes(9)
  expect(vi.mocked(uploadFiles).mock.calls[0][2]).toMatchObject({ ltdNo: '100', userNo: '1001' })
  expect(progress).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9])
  expect(sent.left.map(({ name }) => name)).toEqual(['4'])
  expect(await countPhotos()).toMatchObject({ sent: 8, waiting: 1 })
})

it('leaves one of six lines free where photos are taken while others are uploaded', async () => {
  const photos = await take(10)
  const most = mostAtATime()
  const earlier = { sql: `clientId < '4'` }
  const [upload, ...sent] = await Promise.all([
    photoOutbox().send(earlier),
    ...photos.slice(4).map((photo) => sendPhoto(photo)),
  ])
  expect(most()).toBe(5)
  expect(upload).toMatchObject({ taken: 4 })
  expect(sent).toEqual([false, true, true, true, true, true])
})

it('leaves it free also where a form sends its photos', async () => {
  const photos = await take(8)
  const most = mostAtATime()
  const list = photos
    .slice(4)
    .map<Photo>(({ ipath, iname }) => ({ path: `${ipath}`, name: `${iname}`, state: 'waiting' }))
  const { ready } = photoSet({ album: businessPhotos() }, () => list)
  await Promise.all([photoOutbox().send({ sql: `clientId < '4'` }), ready()])
  expect(most()).toBe(5)
})

it('sends no photo by itself once a colleague has signed in before its turn', async () => {
  const photos = await take(3)
  vi.mocked(uploadFiles).mockImplementation(async () => {
    storage.set('userno', '1002')
    return accepted
  })
  const sent = await Promise.all(photos.map((photo) => sendPhoto(photo)))
  expect(sent).toEqual([true, true, undefined])
  expect(uploadFiles).toHaveBeenCalledTimes(2)
})

test.each([
  ['by code', { statusCode: 200, data: { code: 500, msg: '文件名不合法' } }, 5, ''],
  ['by status', { statusCode: 500, data: { msg: '文件名不合法' } }, 5, ''],
  ['by a gateway alone', { statusCode: 502 }, 0, '服务器暂时无法访问，请稍后重试'],
  ['by nobody', { errMsg: 'request:fail' }, 0, '网络异常，请检查网络后重试'],
])('photos that are answered %s leave the others their way', async (_, reply, taken, why) => {
  await take(7)
  let requests = 0
  vi.mocked(uploadFiles).mockImplementation(async () =>
    taken && requests++ > 1 ? accepted : (reply as Reply),
  )
  const sent = await photoOutbox().send()
  expect(sent).toMatchObject({ taken, stop: !taken })
  tellPhotosLeft(sent)
  if (taken) {
    const content = '2张图片未上传成功\n文件名不合法。户号：0、1'
    expect(alert).toHaveBeenCalledExactlyOnceWith({ title: '提示', content })
  } else expect(toast).toHaveBeenCalledExactlyOnceWith(`7张图片未上传成功，${why}`)
})

it('marks a photo whose customer was released by a new period meanwhile', async () => {
  const [photo] = await take(1)
  vi.mocked(uploadFiles).mockImplementation(async () => {
    await together([releasePhotos({ sql: 'true' })])
    return accepted
  })
  expect(await sendPhoto(photo)).toBe(true)
  expect(await countPhotos()).toMatchObject({ sent: 1, waiting: 0 })
})

it('sends nothing in the name of who signs in while the phone reads the file', async () => {
  const [photo] = await take(1)
  const read = vi.spyOn(files, 'read').mockImplementationOnce(async () => {
    storage.set('userno', '1002')
    return new Blob(['photo'])
  })
  expect(await sendPhoto(photo)).toBe(false)
  read.mockRestore()
  expect(uploadFiles).not.toHaveBeenCalled()
})

it("doesn't call a colleague's photo sent that waits for him", async () => {
  const [photo] = await take(1)
  storage.set('userno', '1002')
  thisArea.judgeCopyUser = true
  expect(await sendPhoto(photo)).toBe(false)
  expect(await sendFile(String(photo.ipath))).toBe('须由工号1001本人登录后上传')
  thisArea.judgeCopyUser = false
  expect(uploadFiles).not.toHaveBeenCalled()
})

it('names the colleague for whom a refused photo waits, and says nothing when all went out', async () => {
  await take(1)
  storage.set('userno', '1002')
  vi.mocked(uploadFiles).mockResolvedValueOnce({ statusCode: 200, data: { code: 500 } } as Reply)
  expect(tellPhotosLeft(await photoOutbox().send())).toBe(true)
  expect(toast).toHaveBeenCalledExactlyOnceWith('有照片须由工号1001本人登录后上传')
  expect(tellPhotosLeft(await photoOutbox().send())).toBe(false)
})

it('leaves a photo without its file to those who can tell the user', async () => {
  const [photo] = await take(1)
  await files.remove(String(photo.ipath))
  expect(await sendPhoto(photo)).toBe(false)
  expect(uploadFiles).not.toHaveBeenCalled()
})
