import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { drafts } from '@/common/drafts'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import { insertSql, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { Reply } from '@/http/client'
import { uploadFiles } from '@/http/upload'
import { useMemoryDatabase } from '@/platform/database.memory'
import { alert } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import {
  clearSaved,
  countPhotos,
  deletePhotos,
  listPhotos,
  newPhotoName,
  recordBillPhoto,
  recordPhoto,
  releaseFormerPhotos,
  savedPath,
  savePhoto,
  sendPhotos,
  sendTogether,
  withoutLostPhotos,
} from '.'
import { watermarkLayout } from './watermark'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/dialogs')

const image = new Blob(['photo'])
const accepted = { statusCode: 200, data: { code: 200 } }
const answer = (reply: { statusCode?: number; data?: unknown }) => reply as Reply

beforeEach(async () => {
  vi.mocked(uploadFiles).mockReset().mockResolvedValue(answer(accepted))
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  await newPhone()
  const columns = 'clientId,PhotoFile,basicpicno,finished,isupload'
  const task = { PhotoFile: '', basicpicno: 'old.jpg', finished: 0, isupload: 0 }
  await insertSql('tb_task', columns, [
    { ...task, clientId: 'unread' },
    { ...task, clientId: 'read', finished: 1 },
    { ...task, clientId: 'sent', finished: 1, isupload: 1 },
  ])
  await insertSql('tb_task_fh', columns, [{ ...task, clientId: 'read' }])
})

const listOf = async (clientId: string, column: string, table = 'tb_task') => {
  const sql = `select "${column}" list from ${table} where clientId = ?`
  return (await selectSql<{ list: string }>(sql, 'smartphone', [clientId]))[0].list
}

describe('names', () => {
  it('never repeat, though the time in them is ambiguous', () => {
    const names = [
      newPhotoName('7', new Date(2024, 0, 5, 10, 1, 11)),
      newPhotoName('7', new Date(2024, 0, 5, 10, 11, 1)),
      newPhotoName('7', new Date(2024, 0, 5, 10, 11, 1)),
      newPhotoName('8', new Date(2024, 0, 5, 10, 11, 1)),
      newPhotoName(null, new Date(2024, 0, 5, 10, 11, 1)),
    ]
    expect(names).toEqual([
      '20240105/1001-7-2024010510111.jpg',
      '20240105/1001-7-2024010510112.jpg',
      '20240105/1001-7-2024010510113.jpg',
      '20240105/1001-8-2024010510111.jpg',
      '20240105/1001-2024010510111.jpg',
    ])
  })
})

describe('saving', () => {
  it('keeps the file, its record and its place in the list of the task', async () => {
    const photos = []
    for (let count = 0; count < 2; count++)
      photos.push(await savePhoto(image, { clientId: 'read', kind: 'zc' }))
    const [first, second] = photos
    expect(await files.exists(`_doc/saved/${first.iname}`)).toBe(true)
    expect(await listPhotos({ clientId: 'read', kind: 'zc', sent: false })).toEqual(photos)
    expect(await listOf('read', 'PhotoFile')).toBe(`${first.iname},${second.iname}`)
  })

  test.each([
    ['unread', 'zc', 'at once', true],
    ['sent', 'zc', 'at once', false],
    ['unread', 'bwtp', 'when done', false],
    ['read', 'bwtp', 'when done', true],
    ['sent', 'bwtp', 'when done', false],
    ['read', 'zc', 'never', false],
  ] as const)(
    'the %s task lists a new %s photo (%s): %s',
    async (clientId, kind, listed, grows) => {
      const column = kind === 'zc' ? 'PhotoFile' : 'basicpicno'
      const before = await listOf(clientId, column)
      const { iname } = await savePhoto(image, { clientId, kind, listed })
      const after = before ? `${before},${iname}` : iname
      expect(await listOf(clientId, column)).toBe(grows ? after : before)
    },
  )

  it('leaves no file behind that has no record', async () => {
    await useMemoryDatabase()
    const before = await files.list('_doc')
    await expect(savePhoto(image, { clientId: 'read', kind: 'zc' })).rejects.toThrow()
    expect(await files.list('_doc')).toEqual(before)
  })
})

describe('sending', () => {
  const take = async (count: number) => {
    for (let index = 0; index < count; index++)
      await savePhoto(image, { clientId: `${index}`, kind: 'zc' })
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
    vi.mocked(uploadFiles).mockResolvedValue(answer(reply))
    const photos = await take(1)
    expect(await sendPhotos(photos)).toEqual(taken ? [] : photos)
    expect(await countPhotos()).toEqual({ sent: +taken, waiting: +!taken, all: 1 })
  })

  it('keeps few photos under way, none of them twice, and tells how far it is', async () => {
    const photos = await take(9)
    let now = 0
    let most = 0
    vi.mocked(uploadFiles).mockImplementation(async (_url, [part], _fields, options) => {
      most = Math.max(most, ++now)
      options?.onProgress?.(0.5)
      await new Promise((done) => setTimeout(done, 5))
      now--
      return answer(part.filename.includes('-4-') ? { statusCode: 500 } : accepted)
    })
    const progress: number[] = []
    const [waiting] = await Promise.all([
      sendPhotos(photos, { onProgress: (ended) => progress.push(ended) }),
      sendPhotos(photos.slice(0, 3)),
    ])
    expect(most).toBe(3)
    expect(uploadFiles).toHaveBeenCalledTimes(9)
    expect(progress).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9])
    expect(waiting.map((photo) => photo.clientId)).toEqual(['4'])
    expect(await countPhotos()).toMatchObject({ sent: 8, waiting: 1 })
  })

  it('marks a photo whose customer was released by a new period meanwhile', async () => {
    const photos = await take(1)
    vi.mocked(uploadFiles).mockImplementation(async () => {
      await together([releaseFormerPhotos({ sql: 'true' })])
      return answer(accepted)
    })
    expect(await sendPhotos(photos)).toEqual([])
    expect(await countPhotos()).toMatchObject({ sent: 1, waiting: 0 })
  })

  it('takes the checksum of one photo for that one alone', async () => {
    vi.mocked(uploadFiles).mockResolvedValue(
      answer({ statusCode: 200, data: { code: 500, data: [{ sha1: 'ab' }] } }),
    )
    expect(await sendTogether(await take(2))).toBe(false)
    expect(await countPhotos()).toMatchObject({ sent: 0, waiting: 2 })
  })

  it('sends several photos as one form', async () => {
    const photos = await take(3)
    expect(await sendTogether(photos, { unknown: '100' })).toBe(true)
    const [url, parts, fields] = vi.mocked(uploadFiles).mock.calls[0]
    expect(url).toMatch(/interface\/file\/upload$/)
    expect(parts.map((part) => part.name)).toEqual(['file[0]', 'file[1]', 'file[2]'])
    expect(fields).toMatchObject({
      ltdNo: '100',
      userNo: '1001',
      filename: photos.map((photo) => photo.iname).join(','),
    })
    expect(await countPhotos()).toMatchObject({ sent: 3, waiting: 0 })
  })
})

test('a photo without its file waits no longer, and the user hears whose it was', async () => {
  const kept = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  const lost = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  const cleared = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  await sendPhotos([cleared])
  for (const { ipath } of [lost, cleared]) await files.remove(String(ipath))

  expect(await withoutLostPhotos(await listPhotos())).toEqual([kept])
  expect(await countPhotos()).toEqual({ waiting: 1, sent: 1, all: 2 })
  expect(await listOf('read', 'PhotoFile')).toBe(`${kept.iname},${cleared.iname}`)
  expect(alert).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ content: expect.stringMatching(/^1张照片.*户号：read$/) }),
  )
})

describe('deleting', () => {
  it('leaves the photos in a list that came with the task', async () => {
    const place = await savePhoto(image, { clientId: 'read', kind: 'bwtp' })
    expect(await listOf('read', 'basicpicno')).toBe(`old.jpg,${place.iname}`)
    await deletePhotos([place])
    expect(await listOf('read', 'basicpicno')).toBe('old.jpg')
  })

  it("writes the lists anew from each list's own photos", async () => {
    const owner = { clientId: 'read', listed: 'never' } as const
    const first = await savePhoto(image, { ...owner, kind: 'zc' })
    const second = await savePhoto(image, { ...owner, kind: 'zc' })
    const place = await savePhoto(image, { ...owner, kind: 'bwtp' })
    const voice = { clientId: 'read', iname: 'a.mp3', ipath: 'a', type: 'zc', imgtype: 'mp3' }
    await insertSql('pht_record', Object.keys(voice).join(','), [voice])

    await deletePhotos([first])
    expect(await listOf('read', 'PhotoFile')).toBe(second.iname)
    expect(await listOf('read', 'basicpicno')).toBe('old.jpg')
    expect(await files.exists(String(first.ipath))).toBe(false)
    expect(await listPhotos()).toEqual([second, place])

    await deletePhotos([second], 'tb_task_fh')
    expect(await listOf('read', 'PhotoFile', 'tb_task_fh')).toBe('')
    expect(await listOf('read', 'PhotoFile')).toBe(second.iname)
  })
})

describe('watermark', () => {
  test.each([
    [1080, 1440, 15],
    [3000, 4000, 41.55],
    [4000, 3000, 55.5],
    [720, 1280, 9.9],
  ])(
    'a photo of %d × %d keeps its shape and has its lines inside, one below the other',
    (width, height, font) => {
      const layout = watermarkLayout(width, height)
      expect(layout.font).toBeCloseTo(font)
      expect(layout.width / layout.height).toBeCloseTo(width / height)
      expect(layout.lines[0]).toBeGreaterThan(font)
      expect(layout.lines.at(-1)).toBeLessThan(layout.height)
      const distances = layout.lines.slice(1).map((line, index) => line - layout.lines[index])
      for (const distance of distances) expect(distance).toBeGreaterThanOrEqual(font - 1e-6)
    },
  )
})

test('clearing the phone spares what is unsent, and what has a watermark and a record', async () => {
  await clearSaved() // what other tests left
  const sent = await savePhoto(image, { clientId: 'sent', kind: 'zc' })
  await sendPhotos([sent])
  const waiting = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  await recordPhoto('watermarked.jpg', { clientId: 'read', kind: 'zc' })
  for (const path of [
    '_doc/Oskarel/image/watermarked.jpg',
    '_doc/Oskarel/image/of a former period.jpg',
    savedPath('of a deleted task.jpg'),
  ])
    await files.save(path, image)

  expect(await clearSaved()).toEqual({ removed: 3, failed: 0 })
  expect(await files.list('_doc')).toEqual([waiting.ipath, '_doc/Oskarel/image/watermarked.jpg'])

  await files.save(savedPath('bill.jpg'), image)
  await recordBillPhoto({ billno: 'B7' }, 'bill.jpg', savedPath('bill.jpg'))
  await files.save(savedPath('form.jpg'), image)
  drafts.keep('form', { photos: [{ path: savedPath('form.jpg') }] })
  expect(await clearSaved()).toEqual({ removed: 0, failed: 0 })

  await sendPhotos([waiting])
  vi.spyOn(files, 'remove').mockRejectedValueOnce(new Error('in use'))
  expect(await clearSaved()).toEqual({ removed: 0, failed: 1 })
})
