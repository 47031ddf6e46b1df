import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getWorkflowMeterCountInfoList, type Meter, type OrderCounts } from '@/api/warehouse'
import { RequestFailed } from '@/http/failure'
import { decide, toast } from '@/platform/dialogs'
import {
  bindingMembers,
  bindingProblem,
  BY_NUMBER,
  BY_ORDERS,
  chooseOrders,
  enterNumber,
  knowsNeeds,
  loadNeeds,
  mayAdd,
  maySave,
  misfitOf,
  tick,
  unbound,
  type Binding,
} from './binding'

vi.mock('@/api/warehouse')
vi.mock('@/platform/dialogs')

const remote = { meterType: '2', meterTypeText: '远传水表', caliberText: 'DN20' }
const needs: OrderCounts = {
  meterTotalNum: 3,
  outboundNum: 1,
  waitOutboundNum: 2,
  tbWorkflowMeterInfoDTOS: [{ ...remote, meterTotalNum: 3, outboundNum: 1, waitOutboundNum: 2 }],
}
const meters = (...numbers: string[]): Meter[] => numbers.map((meterNo) => ({ meterNo, ...remote }))

let binding: Binding
beforeEach(() => {
  vi.mocked(getWorkflowMeterCountInfoList).mockResolvedValue(needs)
  binding = unbound()
})

it('lets a stock-out for work orders go only with exactly the meters that they wait for', async () => {
  tick(binding, BY_ORDERS, '4')
  binding.workflowIdS = ['A', 'B']
  expect(bindingProblem(binding, [])).toBe('请绑定工单或输入捆绑编号！')
  await loadNeeds(binding, '4')

  expect(misfitOf(binding, meters('1'), { meterNo: '2', ...remote })).toBe('')
  expect(misfitOf(binding, meters('1', '2'), { meterNo: '3', ...remote })).toContain('已满')
  expect(misfitOf(binding, [], { meterNo: '3', ...remote, caliberText: 'DN15' })).toBe(
    '水表类型不符',
  )

  const other = { meterNo: '9', ...remote, caliberText: 'DN15' }
  const mismatch = '本次出库数量与待出库数不符！'
  expect(bindingProblem(binding, meters('1'))).toBe(mismatch)
  expect(bindingProblem(binding, [...meters('1', '2'), other])).toBe(mismatch)
  expect(bindingProblem(binding, meters('1', '2'))).toBe('')
  expect(bindingMembers(binding)).toEqual({
    bindingMeterTotal: 3,
    bindingType: '2',
    bindingOutMeterTotal: 1,
    workflowIdS: 'A,B',
  })
})

it('lets a stock-out by a binding number go with fewer', async () => {
  tick(binding, BY_NUMBER, '4')
  binding.bindingNum = 'KB-61'
  await loadNeeds(binding, '4')
  expect(bindingProblem(binding, meters('1'))).toBe('')
  expect(bindingMembers(binding)).toMatchObject({ bindingNumS: 'KB-61', bindingType: '1' })
})

it('empties a number that the warehouse refuses, but none that it could not be asked for', async () => {
  tick(binding, BY_NUMBER, '4')
  binding.bindingNum = 'KB-61'
  vi.mocked(getWorkflowMeterCountInfoList).mockRejectedValueOnce(new RequestFailed({}))
  await loadNeeds(binding, '4')
  expect(binding.bindingNum).toBe('KB-61')
  const refusal = new RequestFailed({ statusCode: 400 })
  vi.mocked(getWorkflowMeterCountInfoList).mockRejectedValueOnce(refusal)
  await loadNeeds(binding, '4')
  expect(binding.bindingNum).toBe('')
})

it('keeps what was chosen by one kind until the other is ticked', async () => {
  tick(binding, BY_ORDERS, '4')
  binding.workflowIdS = ['A']
  await loadNeeds(binding, '4')
  tick(binding, '', '4')
  tick(binding, BY_ORDERS, '4')
  expect(binding).toMatchObject({ workflowIdS: ['A'], needs })
  tick(binding, BY_NUMBER, '4')
  expect(binding).toMatchObject({ workflowIdS: [], needs: undefined })
})

describe('orders whose needs are not known', () => {
  const lost = () =>
    vi.mocked(getWorkflowMeterCountInfoList).mockRejectedValueOnce(new RequestFailed({}))

  beforeEach(async () => {
    vi.mocked(getWorkflowMeterCountInfoList).mockClear()
    tick(binding, BY_ORDERS, '4')
    lost()
    await chooseOrders(binding, ['A', 'B'], '4')
  })

  it('are asked about again before a meter is added or the stock-out saved', async () => {
    lost()
    expect(await mayAdd(binding, '4')).toBe(false)
    expect(toast).not.toHaveBeenLastCalledWith('请绑定工单或输入捆绑编号！')
    expect(await mayAdd(binding, '4')).toBe(true)
    binding.needs = undefined
    expect(await knowsNeeds(binding, '4')).toBe(true)
    expect(bindingProblem(binding, meters('1', '2'))).toBe('')
  })

  it('are asked about once they are ticked, and never before', async () => {
    vi.mocked(decide).mockResolvedValue(true)
    tick(binding, '', '4')
    await chooseOrders(binding, ['A'], '4')
    expect(getWorkflowMeterCountInfoList).toHaveBeenCalledTimes(1)
    expect(await maySave(binding)).toBe(false) // nobody may miss that they don't count
    tick(binding, BY_ORDERS, '4')
    expect(getWorkflowMeterCountInfoList).toHaveBeenLastCalledWith(
      { workflowIdS: ['A'] },
      { outboundType: '4', bindingType: BY_ORDERS },
    )
    await vi.waitFor(() => expect(binding.needs).toBe(needs))
  })
})

it('waits for the answer about a number before meters are added, and drops one for the other kind', async () => {
  tick(binding, BY_NUMBER, '4')
  void enterNumber(binding, 'KB-61', '4')
  expect(await mayAdd(binding, '4')).toBe(true)

  const late = enterNumber(binding, 'KB-62', '4')
  tick(binding, BY_ORDERS, '4')
  await late
  expect(binding).toMatchObject({ bindingNum: '', needs: undefined })
})

it('forgets what the orders need with their number, and knows none by an empty table', async () => {
  tick(binding, BY_NUMBER, '4')
  await enterNumber(binding, 'KB-61', '4')
  expect(bindingProblem(binding, [])).toBe('')
  await enterNumber(binding, '', '4')
  expect(bindingProblem(binding, [])).toBe('请绑定工单或输入捆绑编号！')

  const none = { ...needs, tbWorkflowMeterInfoDTOS: [] }
  vi.mocked(getWorkflowMeterCountInfoList).mockResolvedValue(none)
  await enterNumber(binding, 'KB-99', '4')
  expect(toast).toHaveBeenLastCalledWith('该捆绑编号不存在！')
  expect(binding).toMatchObject({ bindingNum: '', needs: undefined })
})

it('asks before a stock-out that was bound goes out unbound', async () => {
  vi.mocked(decide).mockResolvedValue(true)
  expect(await maySave(binding)).toBe(true)
  expect(await maySave({ ...binding, wasBound: true })).toBe(false)
})
