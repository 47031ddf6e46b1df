import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { thisArea } from '@/config/thisArea'
import { person } from '@/engines/forms/person.fake'
import { postWorkflow } from '@/http/mis'
import { confirm, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { useUser } from '@/store/user'
import { openedBill } from '../handOver'
import { decisionsInApp } from './buttons'
import { openBill } from './openBill'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const row = {
  ...{ 单据编号: 'B1', 处理编号: 'P1', 流程编码: 'XZYH', 工作单号: 'W1' },
  ...{ 标题: '许望舒用水报装', 主体名称: '许望舒', 地址: '青石巷', 当前节点: '工程施工' },
}
const open = () =>
  openBill({ billno: 'B1', processid: 'P1', flowcode: 'XZYH', showd: '1', key: '1' })
const at = (stepname: string) =>
  vi.mocked(postWorkflow).mockResolvedValue({ code: 200, data: [{ stepname, data: [] }] })

beforeEach(async () => {
  storage.set('userno', '1001')
  for (const [key, value] of Object.entries(openedBill(row))) storage.set(key, value)
  await newPhone()
  at('工程施工')
})
afterEach(() => (thisArea.isShowAgency = false))

it('a bill that a list only shows leads to the same as a to-do, with the rights of its step', async () => {
  const goToWork = async () => {
    await (await person(async () => decisionsInApp(await open()))).taps('去处理')
    return vi.mocked(navigation.redirect).mock.lastCall
  }
  const rights = { key: 1, billno: 'B1', processid: 'P1', workno: 'W1', butShow: 1, taskCoupon: 1 }
  const page = '/pages/data/dataDetail'
  expect(await goToWork()).toMatchObject([page, { ...rights, showd: 1, currentstep: '工程施工' }])

  thisArea.isShowAgency = true
  const kept = { billno: 'B1', userno: '1001', processid: 'P1', workno: 'W1', stepname: '工程施工' }
  await onPhone('tb_sys_data', { ...kept, finished: 0, paramdata: '[]' })
  expect(await goToWork()).toMatchObject([page, { ...rights, showd: 2 }])

  at('非绿色通道')
  expect(decisionsInApp(await open()).actions).toEqual([])
})

it("leads to no copy of a step that the bill has left since the phone's list was read", async () => {
  thisArea.isShowAgency = true
  const kept = { billno: 'B1', userno: '1001', processid: 'P1', workno: 'W1', stepname: '缴费' }
  await onPhone('tb_sys_data', { ...kept, finished: 0, paramdata: '["old"]' })
  vi.mocked(postWorkflow).mockImplementation(async (path) => {
    if (path === 'getSelfUserTask') return { code: 200, data: [row], totalcount: 1 }
    return { code: 200, data: [{ stepname: '工程施工', data: [] }] }
  })
  await (await person(async () => decisionsInApp(await open()))).taps('去处理')
  expect(storage.get('billDateda')).toContain('工程施工')
})

it('a bill keeps its own name while one of its households is looked at', async () => {
  storage.set('billDate', { 单据编号: 'B1', 业主名称: '汪文博' })
  expect(await open()).toMatchObject({ title: '许望舒用水报装', owner: '许望舒' })
})

it('a bill that has moved on while its list was shown opens before its contents are on the phone', async () => {
  storage.set('billDateda', '')
  const opened = openBill({ billno: 'B1', processid: 'P1', showd: '2', key: '1' })
  expect(await opened).toMatchObject({ step: { stepname: '工程施工' } })
})

const listed = { billno: 'B1', showd: '1', key: '1', butShow: '1', taskCoupon: '3' }
const claims = async () =>
  (await person(async () => decisionsInApp(await openBill(listed)))).taps('领取')

it('a bill that was just claimed has its form next, though a slow list still shows it unclaimed', async () => {
  vi.mocked(confirm).mockResolvedValue(true)
  at('任务领取')
  await claims()
  at('现场处理')
  expect(decisionsInApp(await openBill(listed)).actions.at(-1)?.text).toBe('处理')
})

const done = (stepname: string) => ({ stepname, statusname: '已完成' })
const waits = (stepname: string) => ({ stepname, statusname: '未完成' })

it.each([
  ['claimed on another phone', '现场处理', [done('任务领取'), waits('现场处理')], '该任务已被领取'],
  [
    'claimed there and worked on',
    '回访',
    [done('任务领取'), done('现场处理'), waits('回访')],
    '该任务已被领取',
  ],
  ['called otherwise by the list', '领取', [waits('任务领取')], '同意!'],
  [
    'called otherwise, and back to be claimed again',
    '领取',
    [done('任务领取'), waits('任务领取')],
    '同意!',
  ],
  ['called otherwise, without a record', '领取', [], '同意!'],
])('a bill that the list shows unclaimed: %s', async (_, stepname, record, words) => {
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(postWorkflow).mockClear()
  storage.remove('sentDecisions')
  vi.mocked(postWorkflow).mockImplementation(async (path) =>
    path === 'getDealProcessInfo'
      ? { success: 1, data: record }
      : { code: 200, data: [{ stepname, data: [] }] },
  )
  await claims()
  expect(vi.mocked(toast).mock.lastCall?.[0]).toBe(words)
  const sent = vi.mocked(postWorkflow).mock.calls.filter(([path]) => path === 'dealBill')
  expect(sent).toHaveLength(words === '同意!' ? 1 : 0)
})

it("a claim goes out in nobody else's name, though a colleague takes the phone while its bill is asked about", async () => {
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(postWorkflow).mockClear()
  storage.remove('sentDecisions')
  vi.mocked(postWorkflow).mockImplementation(async (path) => {
    if (path === 'getDealProcessInfo') useUser().login({ userno: '1002' })
    return { code: 200, data: [{ stepname: '领取', data: [] }] }
  })
  await claims()
  const asked = vi.mocked(postWorkflow).mock.calls.map(([path]) => path)
  expect(asked).toContain('getDealProcessInfo')
  expect(asked).not.toContain('dealBill')
})
