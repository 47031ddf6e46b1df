import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { draftOf } from '@/common/drafts'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import {
  createTables_process,
  insertSql,
  selectSql,
  together,
  updateSql,
} from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { alert, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import {
  clearNameless,
  clearSaved,
  DAMAGED_FOLDER,
  countPhotos,
  deletePhotos,
  findRecording,
  findTasksOfPhotos,
  forgetPhotosWithoutTask,
  forgetSentPhotos,
  inspectionPath,
  isNeededPhoto,
  listPhotos,
  newPhotoName,
  photographed,
  photoPath,
  recordBillPhoto,
  recordPhoto,
  releasePhotos,
  savedPath,
  savePhoto,
  saveRecording,
  showPictures,
  takePhotoAway,
  withoutLostPhotos,
  type PhotoFilter,
  type PhotoRecord,
} from '.'
import { kinds, workIn } from './photoKinds'
import { watermarkLayout } from './watermark'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/platform/dialogs')

const image = new Blob(['photo'])
/** As the server's answer does. */
const markSent = ({ ipath }: PhotoRecord) =>
  updateSql(`update pht_record set isupload = '1' where ipath = ?`, undefined, [ipath])

beforeEach(async () => {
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

test('a photo without its file waits no longer, and the user hears whose it was', async () => {
  const kept = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  const lost = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  const cleared = await savePhoto(image, { clientId: 'read', kind: 'zc' })
  await markSent(cleared)
  for (const { ipath } of [lost, cleared]) await files.remove(String(ipath))

  expect(await withoutLostPhotos(await listPhotos())).toEqual([kept])
  expect(await countPhotos()).toEqual({ waiting: 1, sent: 1, all: 2 })
  expect(await listOf('read', 'PhotoFile')).toBe(`${kept.iname},${cleared.iname}`)
  expect(alert).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ content: expect.stringMatching(/^1张照片.*户号：read$/) }),
  )
})

it("strikes a colleague's lost photo from his own result, whoever finds out", async () => {
  const task = { clientId: 'K1', id: '7', finished: 1, isupload: 0 }
  await onPhone('tb_task_pc', { ...task, copyUser: '1001' }, { ...task, copyUser: '1002' })
  const take = () =>
    savePhoto(image, { ...photographed('tb_task_pc', task), kind: 'pc1', listed: 'at once' })
  const own = await take()
  storage.set('userno', '1002')
  const [lost, kept] = [await take(), await take()]
  await files.remove(String(lost.ipath))
  storage.set('userno', '1001')
  await withoutLostPhotos(await listPhotos())
  const lists = await selectSql('select photoFile from tb_task_pc order by copyUser')
  expect(lists).toEqual([{ photoFile: own.iname }, { photoFile: kept.iname }])
})

describe('deleting', () => {
  it('leaves the photos in a list that came with the task', async () => {
    const place = await savePhoto(image, { clientId: 'read', kind: 'bwtp' })
    expect(await listOf('read', 'basicpicno')).toBe(`old.jpg,${place.iname}`)
    await deletePhotos([place])
    expect(await listOf('read', 'basicpicno')).toBe('old.jpg')
  })

  it('takes the own name alone out of the lists, and 撤销 puts it back in its place', async () => {
    const owner = { clientId: 'read', listed: 'never' } as const
    const first = await savePhoto(image, { ...owner, kind: 'zc' })
    const place = await savePhoto(image, { ...owner, kind: 'bwtp' })
    const last = await savePhoto(image, { ...owner, kind: 'zc' })
    const list = (...photos: (PhotoRecord | string)[]) =>
      photos.map((photo) => (typeof photo === 'string' ? photo : photo.iname)).join()
    const saved = [list('old.jpg', first, place, last), list('old.jpg', place)]
    await updateSql(
      `update tb_task set PhotoFile = ?, basicpicno = ? where clientId = 'read'`,
      undefined,
      saved,
    )
    const lists = async () => [
      await listOf('read', 'PhotoFile'),
      await listOf('read', 'basicpicno'),
    ]

    const { undo } = await takePhotoAway(first)
    expect(await lists()).toEqual([list('old.jpg', place, last), saved[1]])
    await undo()
    expect(await lists()).toEqual(saved)

    await deletePhotos([place, last])
    expect(await lists()).toEqual([list('old.jpg', first), 'old.jpg'])
    expect(await files.exists(String(last.ipath))).toBe(false)
    expect(await listPhotos()).toEqual([first])
  })

  it('leaves every reading of the customer that names the photo, and returns to each', async () => {
    const task = { clientId: 'both', copyId: 7, finished: 1, isupload: 0 }
    await onPhone('tb_task', task)
    const photo = await savePhoto(image, { ...photographed('tb_task', task), kind: 'zc' })
    await onPhone('tb_task_fh', { ...task, extendId: 'R', PhotoFile: `a,${photo.iname}` })
    const { undo } = await takePhotoAway(photo)
    expect(await listOf('both', 'PhotoFile')).toBe('')
    expect(await listOf('both', 'PhotoFile', 'tb_task_fh')).toBe('a')
    await undo()
    expect(await listOf('both', 'PhotoFile')).toBe(photo.iname)
    expect(await listOf('both', 'PhotoFile', 'tb_task_fh')).toBe(`a,${photo.iname}`)
  })

  it('sends a photo with its customer that comes back once the server has the reading', async () => {
    const photo = await savePhoto(image, { clientId: 'read', kind: 'zc' })
    const { undo } = await takePhotoAway(photo)
    await updateSql(`update tb_task set isupload = 1 where clientId = 'read'`)
    await undo()
    expect(await listOf('read', 'PhotoFile')).toBe('')
    expect(await listPhotos()).toEqual([{ ...photo, taskSent: 1 }])
  })
})

it.each([
  ['the only one of a reading', 'read', {}, true],
  ['the only one of a reading that was sent', 'sent', {}, true],
  ['of an open task', 'unread', {}, false],
  ["of the meter's place", 'read', { type: 'bwtp' }, false],
  ['a voice note', 'read', { imgtype: 'mp3' }, false],
  ['of a former period', 'read', { task: 'former' }, false],
])('a photo is needed or not: %s', async (_, clientId, columns, needed) => {
  const photo = { ...(await savePhoto(image, { clientId, kind: 'zc' })), ...columns }
  expect(await isNeededPhoto(photo)).toBe(needed)
  await savePhoto(image, { clientId, kind: 'zc' })
  expect(await isNeededPhoto(photo)).toBe(false)
})

it("a voice note is the user's own, and ends with the reading period", async () => {
  const note = await saveRecording(image, 'unread', 'mp3')
  storage.set('userno', '1002')
  expect(await findRecording('unread', 'mp3')).toBeUndefined()
  storage.set('userno', '1001')
  expect(await findRecording('unread', 'mp3')).toEqual(note)
  await together([releasePhotos({ sql: 'true' })])
  expect(await findRecording('unread', 'mp3')).toBeUndefined()
  // The server gets it all the same.
  expect(await countPhotos()).toMatchObject({ waiting: 1 })
})

describe('of a customer with several tasks', () => {
  const tasks = [7, 8].map((copyId) => ({
    clientId: 'two',
    copyId,
    scantime: '202606',
    isupload: 0,
  }))
  const [first, second] = tasks.map((task) => photographed('tb_task', task))
  const review = { clientId: 'two', extendId: 'R1', isupload: 0 }
  const lists = async (table = 'tb_task') =>
    (await selectSql(`select PhotoFile from ${table} where clientId = 'two' order by rowid`)).map(
      ({ PhotoFile }) => PhotoFile,
    )

  beforeEach(async () => {
    await onPhone('tb_task', ...tasks)
    await onPhone('tb_task_fh', review)
  })

  it('are listed, named and struck off with their own task alone', async () => {
    const mine = await savePhoto(image, { ...first, kind: 'zc' })
    const other = await savePhoto(image, { ...second, kind: 'zc' })
    const ofReview = await savePhoto(image, { ...photographed('tb_task_fh', review), kind: 'zc' })
    expect(await listPhotos(first)).toEqual([mine])
    expect(await lists()).toEqual([mine.iname, other.iname])
    expect(await lists('tb_task_fh')).toEqual([ofReview.iname])

    await deletePhotos([ofReview, mine])
    expect(await lists()).toEqual(['', other.iname])
    expect(await lists('tb_task_fh')).toEqual([''])
    expect(await listPhotos({ clientId: 'two' })).toEqual([other])
  })

  it('come back as they were, in their places', async () => {
    const take = () => savePhoto(image, { ...first, kind: 'zc' })
    const [sent, second] = [await take(), await take()]
    await markSent(sent)
    const before = await listPhotos(first)
    const { undo } = await takePhotoAway(before[0])
    expect([await listPhotos(first), await lists()]).toEqual([[second], [second.iname, null]])
    await undo()
    expect(await listPhotos(first)).toEqual(before)
    expect(await lists()).toEqual([`${sent.iname},${second.iname}`, null])

    // The next photo is given the number of the last one, which must come back all the same.
    const last = await takePhotoAway(second)
    const third = await take()
    await last.undo()
    expect(await listPhotos(first)).toEqual([before[0], third, second])
  })

  it('from before they named their task belong to the one that names them, else to the customer', async () => {
    const photo = { clientId: 'two', type: 'zc', imgtype: 'jpg' }
    await onPhone(
      'pht_record',
      { ...photo, iname: 'named' },
      { ...photo, iname: 'unnamed' },
      { ...photo, clientId: 'former two', iname: 'last month' },
    )
    await updateSql(`update tb_task set PhotoFile = 'a,named' where copyId = 8`)
    await together(findTasksOfPhotos())
    const names = async (whose: PhotoFilter) => (await listPhotos(whose)).map(({ iname }) => iname)
    expect(await names(first)).toEqual(['unnamed'])
    expect(await names(second)).toEqual(['named', 'unnamed'])
    expect(await names({ clientId: 'two' })).toEqual(['named', 'unnamed', 'last month'])
  })
})

test.each(
  Object.entries(kinds).flatMap(([kind, { of }]) => of.map((table) => [kind, table] as const)),
)('a sent %s photo stays on record as long as its result in %s waits', async (type, table) => {
  const result = { [workIn(table).key]: '7', finished: 1, isupload: 0 }
  await onPhone(table, result)
  const { clientId, task } = photographed(table, result)
  await onPhone('pht_record', { clientId, task, type, iname: 'sent', isupload: '1' })
  const forget = () => together([forgetSentPhotos({ sql: 'true' }), forgetPhotosWithoutTask(table)])
  await forget()
  expect(await selectSql('select iname from pht_record')).toHaveLength(1)
  await updateSql(`update ${table} set isupload = 1`)
  await forget()
  expect(await selectSql('select iname from pht_record')).toEqual([])
})

describe('watermark', () => {
  test.each([
    [1080, 1440, 15],
    [3000, 4000, 41.55],
    [4000, 3000, 55.5],
    [720, 1280, 9.9],
    [640, 480, 8.85],
    [3000, 700, 34.27],
  ])(
    'a photo of %d × %d keeps its shape and has its lines inside, one below the other',
    (width, height, font) => {
      const layout = watermarkLayout(width, height)
      expect(layout.font).toBeCloseTo(font)
      expect(layout.width / layout.height).toBeCloseTo(width / height)
      expect(layout.lines[0]).toBeGreaterThanOrEqual(font - 0.01)
      expect(layout.lines.at(-1)).toBeLessThan(layout.height)
      const distances = layout.lines.slice(1).map((line, index) => line - layout.lines[index])
      for (const distance of distances) expect(distance).toBeGreaterThanOrEqual(font - 1e-6)
    },
  )
})

const clearAll = async () => {
  for (const path of await files.list('_doc')) await files.remove(path)
}

test('clearing the phone spares what is unsent, and what has a watermark and a record', async () => {
  await clearAll()
  const sent = await savePhoto(image, { clientId: 'sent', kind: 'zc' })
  await markSent(sent)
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
  draftOf('form').keep({ photos: [{ path: savedPath('form.jpg') }] })
  expect(await clearSaved()).toEqual({ removed: 0, failed: 0 })

  for (const name of ['waits.jpg', 'sent.jpg']) await files.save(inspectionPath(name), image)
  await updateSql(
    `insert into tb_task_supply (id, datapacket, finished) values
      (1, '[{"value":[{"localUrl":"${inspectionPath('waits.jpg')}"}]}]', 0),
      (2, '[{"value":[{"localUrl":"${inspectionPath('sent.jpg')}"}]}]', 1)`,
  )
  expect(await clearSaved()).toEqual({ removed: 1, failed: 0 })
  expect(await files.exists(inspectionPath('waits.jpg'))).toBe(true)

  await markSent(waiting)
  vi.spyOn(files, 'remove').mockRejectedValueOnce(new Error('in use'))
  expect(await clearSaved()).toEqual({ removed: 0, failed: 1 })

  expect(await clearSaved({ isFull: true })).toEqual({ removed: 1, failed: 0 })
  expect(await files.exists('_doc/Oskarel/image/watermarked.jpg')).toBe(true) // unsent
  await updateSql(`update pht_record set isupload = '1' where iname = 'watermarked.jpg'`)
  expect(await clearSaved()).toEqual({ removed: 0, failed: 0 })
  expect(await clearSaved({ isFull: true })).toEqual({ removed: 1, failed: 0 })
})

test('who opens a photo that was cleared away hears that it is gone', async () => {
  await showPictures(['_doc/Oskarel/image/gone.jpg'])
  expect(toast).toHaveBeenCalledWith('图片不存在')
})

describe('a start', () => {
  const former = '20261201/1001-K1-2026121080000.jpg'
  const inspected = inspectionPath('1796083200000.jpg')
  const start = () => clearNameless(Promise.resolve())
  beforeEach(clearAll)

  it('clears away what nothing names any more, and leaves all else', async () => {
    for (const place of [savedPath, photoPath]) await files.save(place(former), image)
    const sent = await savePhoto(image, { clientId: 'sent', kind: 'zc' })
    await markSent(sent)
    const named = ['watermarked', 'bill', 'form', 'inspected'].map((name) => `20261201/${name}.jpg`)
    const [watermarked, bill, form, waiting] = named
    const paths = [
      photoPath(watermarked),
      savedPath(bill),
      savedPath(form),
      inspectionPath(waiting),
    ]
    for (const path of paths) await files.save(path, image)
    await recordPhoto(watermarked, { clientId: 'K9', kind: 'zc' })
    await recordBillPhoto({ billno: 'B7', household: '3' }, bill, savedPath(bill))
    storage.set('userno', '1002')
    draftOf('form').keep({ photos: [{ path: savedPath(form) }] })
    storage.set('userno', '1001')
    await insertSql('tb_task_supply', 'id,datapacket,finished', [
      { id: 1, finished: 0, datapacket: JSON.stringify([{ value: [{ localUrl: paths[4] }] }]) },
    ])
    await createTables_process()
    await insertSql('tb_sys_data', 'answers', [
      { answers: JSON.stringify({ pictures: [{ path: paths[3] }] }) },
    ])
    // Its record is still on the way, as is the form that shows the other one.
    const taken = savedPath(newPhotoName('K1'))
    await files.save(taken, image)

    await start()
    expect((await files.list('_doc')).sort()).toEqual([sent.ipath, taken, ...paths].sort())
  })

  it('leaves a photo that the user has just taken away and may want back', async () => {
    const photo = savedPath(former)
    await files.save(photo, image)
    const { undo } = await takePhotoAway(
      await recordPhoto(former, { clientId: 'read', kind: 'zc' }, photo),
    )
    await start()
    await undo()
    expect(await files.exists(photo)).toBe(true)
  })

  it('leaves a photo that the user has just taken out of an unfinished form', async () => {
    const photo = savedPath('20261201/form.jpg')
    await files.save(photo, image)
    draftOf('form').keep({ photos: [{ path: photo }] })
    let end = () => {}
    const clearing = clearNameless(new Promise<void>((over) => (end = over)))
    await selectSql('select 1') // by then it has looked for what is named
    draftOf('form').forget()
    end()
    await clearing
    expect(await files.exists(photo)).toBe(true)
  })

  it('leaves the pictures of an inspection app, which may name them later, for 14 days of use', async () => {
    await files.save(inspected, image)
    for (let day = 0; day < 14; day++) {
      vi.useFakeTimers({ now: new Date(2027, 0, 4 + day), toFake: ['Date'] })
      await start()
      expect(await files.exists(inspected)).toBe(true)
    }
    vi.setSystemTime(new Date(2027, 0, 18))
    await start()
    vi.useRealTimers()
    expect(await files.exists(inspected)).toBe(false)
  })

  it('leaves the photos of readings that only a damaged database knows', async () => {
    const [before, after] = ['202612', '202701'].map(
      (month) => `${month}01/1001-K2-${month}1080000.jpg`,
    )
    for (const name of [before, after]) await files.save(savedPath(name), image)
    const damage = `${DAMAGED_FOLDER}/smartphone-${+new Date(2026, 11, 24)}.db`
    await files.save(damage, image)
    await start()
    expect((await files.list('_doc')).sort()).toEqual([damage, savedPath(before)])
  })
})
