import { beforeEach, expect, it, vi } from 'vitest'
import { patrolDataDown, patrolTaskUpdate } from '@/api/inspection'
import { createTables_xj, selectSql } from '@/common/sqllite_utils/sqlutil'
import { person } from '@/engines/forms/person.fake'
import { downloadTasks } from '@/features/tasks'
import { RequestFailed } from '@/http/failure'
import { useMemoryDatabase } from '@/platform/database.memory'
import { alert, confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { useUser } from '@/store/user'
import { inspectionRun } from './inspectionRun'
import { inspectionDownload, inspections, resumeTrack, trackOf } from './inspections'
import { inspectorsReport } from './projectReport'

vi.mock('@/api/inspection')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')
vi.mock('@/platform/phone')
vi.mock('@/platform/wakeLock', () => ({ keepScreenOn: () => () => {} }))

const task = (checkId: string) => ({
  checkId,
  checkType: '管网',
  checkContent: '青石巷',
  finished: 0,
  isupload: 0,
})
const states = async () =>
  (
    await selectSql<object>(
      'select checkid, finished, isupload, isSuspend from tb_task_xj order by checkid',
    )
  ).map((row) => Object.values(row).join())
const stopTrack = () => useUser().setSuginspaceGps({ sugInspecTionGps: 2, checkid: '' })

beforeEach(async () => {
  vi.resetAllMocks()
  storage.set('userno', '1001')
  stopTrack()
  await useMemoryDatabase()
  await createTables_xj()
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(patrolDataDown).mockResolvedValue({ code: 200, data: [task('A'), task('B')] })
  await downloadTasks(inspectionDownload)
})

it('runs one inspection at a time, and ends it with a remark that the server has taken', async () => {
  const first = await person(() => inspectionRun('A'))
  await first.taps('工程上报')
  expect(toast).toHaveBeenLastCalledWith('请点击巡检开始')
  await first.enters({ '巡检备注：': '从南门开始' })
  await first.taps('巡检开始')
  expect(trackOf('A')).toBeDefined()

  const second = await person(() => inspectionRun('B'))
  await second.taps('巡检开始')
  expect(toast).toHaveBeenLastCalledWith('请去结束或暂停已巡检的任务')
  expect(await states()).toEqual(['A,1,0,1', 'B,0,0,'])

  vi.mocked(patrolTaskUpdate).mockResolvedValueOnce({ code: 500, msg: '系统繁忙' })
  await first.taps('巡检结束')
  expect(trackOf('A')).toBeDefined()
  vi.mocked(patrolTaskUpdate).mockResolvedValueOnce({ code: 200 })
  await first.taps('巡检结束')
  expect(patrolTaskUpdate).toHaveBeenLastCalledWith('A', '从南门开始')
  expect(trackOf('A')).toBeUndefined()
  expect(await states()).toEqual(['A,1,1,0', 'B,0,0,'])
  expect(first.form.value!.actions).toEqual([])
})

it('warns before it ends an inspection whose report was not sent', async () => {
  const { enters, taps } = await person(() => inspectionRun('A'))
  await taps('巡检开始')
  await enters({ '巡检备注：': '一处已上报' })
  await taps('工程上报')
  const report = await person(inspectorsReport)
  for (const [address, question] of [
    ['河东路', '有工程上报尚未提交，巡检结束后无法再提交。是否结束巡检'],
    ['', '是否结束巡检'],
  ]) {
    await report.enters({ '地址：': address })
    vi.mocked(confirm).mockReset().mockResolvedValue(false)
    await taps('巡检结束')
    expect(confirm).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ content: question }))
  }
  expect(patrolTaskUpdate).not.toHaveBeenCalled()
})

it('ends an inspection that the server ended already, though nobody heard of it', async () => {
  const { enters, taps } = await person(() => inspectionRun('A'))
  await taps('巡检开始')
  await enters({ '巡检备注：': '无异常' })
  vi.mocked(patrolTaskUpdate)
    .mockRejectedValueOnce(new RequestFailed({ statusCode: 502 }))
    .mockResolvedValue({ code: 500, msg: '巡检任务已结束' })
  await taps('巡检结束')
  await taps('巡检结束')
  expect(toast).toHaveBeenLastCalledWith('巡检任务已结束', expect.anything())
  expect(trackOf('A')).toBeDefined()
  const over = { ...task('A'), finished: 1, isupload: 1 }
  vi.mocked(patrolDataDown).mockResolvedValue({ code: 200, data: [over, task('B')] })
  await taps('巡检结束')
  expect(trackOf('A')).toBeUndefined()
  expect(await states()).toEqual(['A,1,1,0', 'B,0,0,'])
})

it.each<[string, string[], boolean]>([
  ['has the same remark', ['无异常'], true],
  ['may have an earlier remark', ['正常', '无异常'], false],
  ['was told by somebody else', [], false],
])('an inspection that is over at the server, which %s', async (_, lost, isKnown) => {
  const first = await person(() => inspectionRun('A'))
  await first.taps('巡检开始')
  for (const remark of lost) {
    vi.mocked(patrolTaskUpdate).mockRejectedValueOnce(new RequestFailed({ statusCode: 500 }))
    await first.enters({ '巡检备注：': remark })
    await first.taps('巡检结束')
  }
  const { enters, taps } = await person(() => inspectionRun('A'))
  await enters({ '巡检备注：': '无异常' })
  // A clear refusal says nothing about the earlier tries.
  vi.mocked(patrolTaskUpdate).mockResolvedValue({ code: 500, msg: '巡检任务已结束' })
  await taps('巡检结束')
  const over = { ...task('A'), finished: 1, isupload: 1 }
  vi.mocked(patrolDataDown).mockResolvedValue({ code: 200, data: [over, task('B')] })
  await taps('巡检结束')
  expect(vi.mocked(toast).mock.lastCall?.[0] === '提交成功').toBe(isKnown)
  expect(vi.mocked(alert).mock.lastCall?.[0].title === '巡检已结束').toBe(!isKnown)
  expect(
    await selectSql('select checkremark, isupload from tb_task_xj where finished = 1'),
  ).toEqual([{ checkremark: '无异常', isupload: 1 }])
})

it("a colleague's inspection neither hinders nor shows, and goes on when he is back", async () => {
  await (await person(() => inspectionRun('A'))).taps('巡检开始')
  storage.set('userno', '1002')
  expect((await person(() => inspectionRun('A'))).missing.value).toBe(true)
  vi.mocked(patrolDataDown).mockResolvedValue({ code: 200, data: [task('B')] })
  await downloadTasks(inspectionDownload)
  const { rows } = await inspections().load({ page: 1, size: 9, tab: 0 })
  expect(rows).toMatchObject([{ checkid: 'B' }])
  await (await person(() => inspectionRun('B'))).taps('巡检开始')
  expect(trackOf('B')).toBeDefined()
  expect(await states()).toEqual(['A,1,0,1', 'B,1,0,1'])

  storage.set('userno', '1001')
  await person(() => inspectionRun('A'))
  expect(trackOf('A')).toBeDefined()
})

it('a download leaves the running inspection as it is, and its track goes on after a restart', async () => {
  const { taps } = await person(() => inspectionRun('A'))
  await taps('巡检开始')
  vi.mocked(patrolDataDown).mockResolvedValue({ code: 200, data: [task('A'), task('C')] })
  await downloadTasks(inspectionDownload)
  expect(await states()).toEqual(['A,1,0,1', 'C,0,0,'])
  stopTrack()
  await resumeTrack()
  expect(trackOf('A')).toBeDefined()
})
