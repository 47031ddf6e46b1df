import { beforeEach, expect, it, vi } from 'vitest'
import { hasPaid, reminderFeeUpload } from '@/api/arrears'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { person } from '@/engines/forms/person.fake'
import { RequestFailed } from '@/http/failure'
import { useMemoryDatabase } from '@/platform/database.memory'
import { confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { monthsBefore } from './specialRequests'
import { findTask, taskVisitForm } from './taskVisitForm'
import { countWaiting, sendWaiting } from './visits'

vi.mock('@/api/arrears')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const open = (reminderid: string) =>
  person(async () => {
    const task = await findTask({ clientid: '7', reminderid })
    return task && taskVisitForm(task)
  })
const rows = async () =>
  (
    await selectSql<object>('select reminderid, isupload, finished, remidermode from tb_task_ck')
  ).map((row) => Object.values(row).join())

beforeEach(async () => {
  vi.resetAllMocks()
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  await useMemoryDatabase()
  for (const table of ['tb_task_ck', 'pht_record'] as const)
    await createTable(createStatement(table))
  const owes = { clientid: '7', isupload: 0, finished: 0 }
  await insertSql('tb_task_ck', 'reminderid, clientid, isupload, finished', [
    { reminderid: 1, ...owes },
    { reminderid: 2, ...owes },
  ])
  await insertSql('pht_record', 'clientId, type, iname, isupload', [
    { clientId: '7', type: 'levyF', iname: 'a.jpg', isupload: 1 },
    { clientId: '7', type: 'levyF', iname: 'b.jpg', isupload: 1 },
    { clientId: '7', type: 'zc', iname: 'c.jpg', isupload: 1 },
  ])
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(hasPaid).mockResolvedValue(undefined)
})

it('a visit that does not get through waits in its own row and is sent later', async () => {
  vi.mocked(reminderFeeUpload).mockRejectedValueOnce(new RequestFailed({}))
  const { enters, taps } = await open('2')
  await enters({ '催缴方式：': '电话催缴', '备注：': '月底缴清' })
  await taps('提交')
  expect(toast).toHaveBeenLastCalledWith('未能上传，已保存在手机上')
  expect(await rows()).toEqual(['1,0,0,', '2,0,0,电话催缴'])

  storage.set('userno', '1002')
  expect(await countWaiting()).toBe(0)
  expect((await open('2')).form.value!.actions).toEqual([])

  storage.set('userno', '1001')
  vi.mocked(reminderFeeUpload).mockResolvedValueOnce({ code: 200, msg: 1 as never })
  await sendWaiting()
  expect(reminderFeeUpload).toHaveBeenLastCalledWith({
    ...{ remiderid: 2, cardno: '7', remindResult: '月底缴清' },
    ...{ remidermode: '电话催缴', photofile: 'a.jpg,b.jpg' },
  })
  expect(await rows()).toEqual(['1,0,0,', '2,1,1,电话催缴'])
})

it.each([
  [{ code: 200, msg: '操作成功' }, '更新失败'],
  [{ code: 500, msg: '任务已撤销' }, '更新失败：任务已撤销'],
])('an answer of %o is no success', async (reply, words) => {
  vi.mocked(reminderFeeUpload).mockResolvedValueOnce(reply)
  const { taps } = await open('1')
  await taps('提交')
  expect(toast).toHaveBeenLastCalledWith(words, { icon: 'fail' })
  expect((await rows())[0]).toBe('1,0,0,通知单催缴')
})

it.each([
  ['2027-01-15', '2026-10-15'],
  ['2026-05-31', '2026-02-28'],
])('three months before %s is %s', (now, then) => {
  expect(monthsBefore(3, new Date(`${now}T12:00`))).toBe(then)
})
