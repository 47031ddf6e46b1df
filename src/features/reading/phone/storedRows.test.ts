import { afterEach, beforeEach, expect, test } from 'vitest'
import { photographed } from '@/common/photos'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { deleteSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import { storage } from '@/platform/storage'
import { taskQuery, type ReadingTable, type TaskRow } from '../row'
import {
  findRow,
  photosOnRecord,
  readRow,
  readStops,
  writeColumns,
  writeReading,
} from './storedRows'

beforeEach(newPhone)

const book = { clientId: 'a', sheetNo: '01', finished: 0, isupload: 0 }

test.each<[string, ReadingTable, object[]]>([
  ['by their ids', 'tb_task', [{ copyId: 1 }, { copyId: 2 }, { copyId: 3 }]],
  ['by their meters', 'tb_task', [{ meterNo: 'A' }, { meterNo: 'B' }, { meterNo: 'C' }]],
  ['as reviews', 'tb_task_fh', [{ extendId: '1' }, { extendId: '2' }, { extendId: '3' }]],
])("a customer's tasks are told apart %s", async (_how, table, tasks) => {
  await onPhone(table, ...tasks.map((task) => ({ ...book, copyId: undefined, ...task })))
  const rows = await selectSql<TaskRow>(`select rowid, * from ${table}`)
  const stops = await readStops(table, '01')
  for (const [at, row] of rows.entries()) {
    expect(await findRow(table, taskQuery(row))).toEqual(row)
    expect(await readRow(table, stops[at])).toEqual(row)
    await writeColumns(table, row, { memoInfo: row.rowid })
  }
  const memos = await selectSql(`select rowid, cast(memoInfo as int) memo from ${table}`)
  expect(memos).toEqual([1, 2, 3].map((rowid) => ({ rowid, memo: rowid })))

  // A download puts another task in the row's place.
  await deleteSql(table, 'true')
  await onPhone(table, ...tasks.toReversed().map((task) => ({ ...book, ...task })))
  expect(await writeColumns(table, rows[0], { memoInfo: 'x' })).toBe(false)
  expect(await readRow(table, rows[0])).toMatchObject(tasks[0])
})

test.each([
  [true, undefined],
  [false, 'a'],
])("a colleague's task is found unless readers are kept apart (%s)", async (apart, clientId) => {
  thisArea.judgeCopyUser = apart
  await onPhone('tb_task', { ...book, copyUser: '1002' })
  const [row] = await selectSql<TaskRow>('select rowid, * from tb_task')
  const found = [await findRow('tb_task', taskQuery(row)), await readRow('tb_task', row)]
  expect(found.map((each) => each?.clientId)).toEqual([clientId, clientId])
})
afterEach(() => (thisArea.judgeCopyUser = false))

test('photos stay with a task whose meter turns out to have another number', async () => {
  await onPhone('tb_task', { ...book, meterNo: 'A' }, { ...book, meterNo: 'B' })
  const [row, other] = await selectSql<TaskRow>('select rowid, * from tb_task')
  for (const task of [row, other])
    await onPhone('pht_record', { ...photographed('tb_task', task), imgtype: 'jpg' })
  await writeColumns('tb_task', row, { meterNo: 'C' })
  expect(await photosOnRecord('tb_task', { ...row, meterNo: 'C' })).toMatchObject([
    { own: 1 },
    { own: 0 },
  ])
})

test.each([
  ['all', 'dial.jpg,place.jpg'],
  ['dial', 'dial.jpg'],
] as const)(
  "a reading names pictures, not the customer's voice note or video: %s",
  async (photos, names) => {
    await onPhone('tb_task', book)
    const records = { 'note.mp3': 'mp3', 'dial.jpg': 'jpg', 'film.mp4': 'mp4', 'place.jpg': 'jpg' }
    for (const [iname, imgtype] of Object.entries(records))
      await onPhone('pht_record', {
        clientId: 'a',
        iname,
        imgtype,
        type: iname === 'place.jpg' ? 'bwtp' : 'zc',
      })
    const [row] = await selectSql<TaskRow>('select rowid, * from tb_task')
    await writeReading('tb_task', row, { thisTO: '7' }, { photos })
    expect(await selectSql('select PhotoFile from tb_task')).toEqual([{ PhotoFile: names }])
  },
)

test.each([
  ['his own reading of it', '1001', ['7']],
  ["a colleague's", '1002', ['5', '7']],
])('a task that came twice is read anew beside %s', async (_whose, maker, readings) => {
  storage.set('userno', '1001')
  const task = { ...book, copyId: 1, copyUser: '1002' }
  await onPhone('tb_task', { ...task, finished: 1, thisTO: '5', copyUser: maker }, task)
  const [, open] = await selectSql<TaskRow>('select rowid, * from tb_task')
  expect(await writeReading('tb_task', { ...open, preTo: 'old' }, {}, { photos: 'all' })).toBe(
    false,
  )
  expect(await writeReading('tb_task', open, { thisTO: '7' }, { photos: 'all' })).toBe(true)
  const rows = await selectSql('select thisTO from tb_task')
  expect(rows.map(({ thisTO }) => thisTO)).toEqual(readings)
})
