import { expect, it, vi } from 'vitest'
import { createStatement } from '@/common/sqllite_utils/schema'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { createTable, selectSql } from '@/common/sqllite_utils/sqlutil'
import { alert } from '@/platform/dialogs'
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
  )
  await createTable(createStatement('tb_task').replaceAll('"tb_task', '"tb_task_next'))
  const names = ['waits', 'sent', 'given up', "a colleague's"]
  const columns = Object.keys(task('', 2)).join()
  for (const name of names) {
    const values = Object.values(task(name, 2)).map(
      (value) => `'${String(value).replace("'", "''")}'`,
    )
    await createTable(`insert into tb_task_next (${columns}) values (${values.join()})`)
  }

  await bringTasksSetAside()
  const sql = 'select clientId, scantime, preTo from tb_task order by scantime, clientId'
  expect((await selectSql(sql)).map((row) => Object.values(row).join(' '))).toEqual([
    "a colleague's 20271 100",
    'waits 20271 100',
    "a colleague's 20272 100",
    'given up 20272 100',
    'other 20272 100',
    'sent 20272 110',
  ])
  expect(vi.mocked(alert).mock.calls).toEqual([
    [{ title: '提示', content: 'waits册有新一期的抄表任务，上传抄表后请重新下载' }],
  ])
  expect(await selectSql(`select 1 from sqlite_schema where name = 'tb_task_next'`)).toEqual([])
})
