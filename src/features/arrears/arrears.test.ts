import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { hasPaid, reminderFeeUpload } from '@/api/arrears'
import { photographed } from '@/common/photos'
import { onPhone } from '@/common/sqllite_utils/phone.fake'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, insertSql, selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { person } from '@/engines/forms/person.fake'
import { SEND_AGAIN } from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { useMemoryDatabase } from '@/platform/database.memory'
import { confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { monthsBefore } from './specialRequests'
import { findTask, taskVisitForm } from './taskVisitForm'
import { countWaiting, sendQuietly, sendWaiting, visits } from './visits'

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
  for (const key of storage.keys()) storage.remove(key)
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
  const content = '是否提交催费任务（电话催缴）'
  expect(confirm).toHaveBeenCalledExactlyOnceWith({ title: '提示', content })
  expect(toast).toHaveBeenLastCalledWith('未能上传，已保存在手机上')
  expect(await rows()).toEqual(['1,0,0,', '2,0,0,电话催缴'])

  storage.set('userno', '1002')
  expect(await countWaiting()).toBe(0)
  expect((await open('2')).form.value!.actions).toEqual([])

  storage.set('userno', '1001')
  vi.mocked(reminderFeeUpload).mockResolvedValueOnce({ code: 200, msg: 1 as never })
  await sendWaiting()
  expect(reminderFeeUpload).toHaveBeenLastCalledWith({
    remiderid: 2,
    cardno: '7',
    remindResult: '月底缴清',
    remidermode: '电话催缴',
    photofile: 'a.jpg,b.jpg',
  })
  expect(await rows()).toEqual(['1,0,0,', '2,1,1,电话催缴'])
})

it('a visit waits for the upload where the login has run out', async () => {
  storage.set('loginRunOut', true)
  onTestFinished(() => storage.remove('loginRunOut'))
  await (await open('1')).taps('提交')
  expect(reminderFeeUpload).not.toHaveBeenCalled()
  expect((await rows())[0]).toBe('1,0,0,通知单催缴')
})

it("a visit that is sent while its form is open never goes over a colleague's", async () => {
  await updateSql(`update tb_task_ck set visitor = '1001' where reminderid = 1`)
  const theirs = { reminderid: 1, clientid: '7', remidermode: '其他', visitor: '1002' }
  await onPhone('tb_task_ck', { ...theirs, isupload: 0, finished: 0 })
  vi.mocked(reminderFeeUpload).mockRejectedValueOnce(new RequestFailed({}))
  await (await open('1')).taps('提交')
  const { enters, taps } = await open('1')
  vi.mocked(reminderFeeUpload).mockResolvedValue({ code: 200, msg: '1' })
  await sendWaiting()
  await enters({ '备注：': '月底缴清' })
  await taps('提交')
  expect(toast).toHaveBeenLastCalledWith('任务已上传或已不在手机上', { icon: 'fail' })
  expect((await rows()).slice(0, 3)).toEqual(['1,1,1,通知单催缴', '2,0,0,', '1,0,0,其他'])
})

it('a visit that is put right after no answer came is another one, which has not gone out yet', async () => {
  vi.mocked(reminderFeeUpload).mockRejectedValue(new RequestFailed({}))
  await (await open('1')).taps('提交')
  expect(await visits.doubtful()).toHaveLength(1)
  const { enters, taps } = await open('1')
  await enters({ '备注：': '月底缴清' })
  vi.stubGlobal('navigator', { onLine: false })
  await taps('提交')
  vi.unstubAllGlobals()
  expect(confirm).toHaveBeenLastCalledWith({ title: '提示', content: SEND_AGAIN })
  expect(await visits.doubtful()).toEqual([])
})

it('a refused visit that is given up takes its own photos along', async () => {
  await updateSql(`update tb_task_ck set remidermode = '其他', refusal = '任务已撤销', visitor = '1001'
    where reminderid = 1`)
  const photo = { ...photographed('tb_task_ck', { clientid: '7', reminderid: 1 }), type: 'levyF' }
  const imgtype = 'jpg'
  for (const userno of ['1001', '1002'])
    await onPhone('pht_record', { ...photo, imgtype, userno, iname: userno })
  await (await open('1')).taps('放弃')
  expect((await rows())[0]).toBe('1,0,0,')
  const left = `select iname from pht_record where task is not null`
  expect(await selectSql(left)).toEqual([{ iname: '1002' }])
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

// A moment is one step of the program after the tap.
it.each([0, 10, 20, 30, 40, 50])(
  'a visit goes out once, although the network is back %i moments after the tap',
  async (moments) => {
    const answer = { code: 200, msg: 1 as never }
    vi.mocked(reminderFeeUpload).mockResolvedValueOnce(answer)
    vi.mocked(reminderFeeUpload).mockRejectedValueOnce(new RequestFailed({}))
    vi.mocked(reminderFeeUpload).mockResolvedValue(answer)
    for (const [at, says] of ['更新成功', '未能上传，已保存在手机上'].entries()) {
      const { taps } = await open(`${at + 1}`)
      const submitted = taps('提交')
      for (let moment = 0; moment < moments; moment++) await Promise.resolve()
      await Promise.all([submitted, sendQuietly()])
      expect(toast).toHaveBeenLastCalledWith(says)
      expect(reminderFeeUpload).toHaveBeenCalledTimes(at + 1)
    }
  },
)
