import { expect, it, vi } from 'vitest'
import { createStatement } from '@/common/sqllite_utils/schema'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { createTable, selectSql } from '@/common/sqllite_utils/sqlutil'
import { alert } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { noteBooksToLoad, tellBooksToLoad } from './booksToLoadAgain'
import { bringTasksSetAside } from './tasksSetAside'

vi.mock('@/platform/dialogs')
vi.mock('./once')

it('brings the tasks that an older version set aside, unless a reading of the last period still waits', async () => {
  await newPhone()
  const task = (clientId: string, period: number, more: object = {}) => ({
    ...{ clientId, scantime: `2027${period}`, preTo: '100', finished: 0, isupload: 0 },
    ...{ copyUser: '1001', sheetName: `${clientId}册`, ...more },
  })
  const read = { finished: 1, thisTO: '110', thisCopyDate: '2027-01-05' }
  await onPhone(
    'tb_task',
    task('waits', 1, read),
    task('sent', 1, { ...read, isupload: 1 }),
    task('given up', 1),
    task("a colleague's", 1, { ...read, copyUser: '1002' }),
    task('other', 2),
    task('his', 1, { ...read, copyUser: '1002' }),
  )
  await createTable(createStatement('tb_task').replaceAll('"tb_task', '"tb_task_next'))
  const next = ['waits', 'sent', 'given up', "a colleague's"].map((name) => task(name, 2))
  const columns = Object.keys(task('', 2)).join()
  for (const row of [...next, task('his', 2, { copyUser: '1002' })]) {
    const values = Object.values(row).map((value) => `'${String(value).replace("'", "''")}'`)
    await createTable(`insert into tb_task_next (${columns}) values (${values.join()})`)
  }

  await bringTasksSetAside()
  const sql = 'select clientId, scantime, preTo from tb_task order by scantime, clientId'
  expect((await selectSql(sql)).map((row) => Object.values(row).join(' '))).toEqual([
    "a colleague's 20271 100",
    'his 20271 100',
    'waits 20271 100',
    "a colleague's 20272 100",
    'given up 20272 100',
    'other 20272 100',
    'sent 20272 110',
  ])
  expect(await selectSql(`select 1 from sqlite_schema where name = 'tb_task_next'`)).toEqual([])
  expect(storage.get('readingPeriod')).toBe('20272')
})

it('tells each reader which books he has to load again, until he has read it', async () => {
  noteBooksToLoad([
    { name: '一册', copyUser: '1001' },
    { name: '二册', copyUser: '1002' },
    { name: '三册', copyUser: '1001' },
  ])
  const told = async (reader: string) => {
    vi.mocked(alert).mockClear()
    storage.set('userno', reader)
    await tellBooksToLoad().catch(() => {})
    return vi.mocked(alert).mock.calls.map(([{ content }]) => content.split('有')[0])
  }
  vi.mocked(alert).mockRejectedValueOnce(new Error('The app was closed'))
  expect(await told('1001')).toEqual(['一册、三册'])
  expect(await told('1001')).toEqual(['一册、三册'])
  expect(await told('1001')).toEqual([])
  expect(await told('1002')).toEqual(['二册'])
  expect(await told('1002')).toEqual([])
})
