import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import {
  dealDelayedData,
  getDelayedlist,
  saveDelayed,
  updateDelayedById,
} from '@/api/specialApplications'
import { person } from '@/engines/forms/person.fake'
import { Refused, RequestFailed } from '@/http/failure'
import { confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { application, delay } from './apply'
import { approval, companyApproval } from './decide'
import { openApplications, ownApplications } from './applicationLists'

vi.mock('@/api/specialApplications')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const bill = { billno: 'B1', processid: 'P1' }

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers({ now: new Date('2027-01-05T09:00:00'), toFake: ['Date'] })
  const kinds = ['1 延期', '3 结束', '7 批表'].map((entry) => entry.split(' '))
  const entries = kinds.map(([pam, pav]) => ({ pan: 'verifiertype', pam, pav }))
  storage.set('dictionary', JSON.stringify(entries))
  vi.mocked(confirm).mockResolvedValue(true)
  const reply = { msg: '已提交' }
  for (const request of [saveDelayed, updateDelayedById, dealDelayedData])
    vi.mocked(request).mockResolvedValue(reply)
})

test('applications that nobody has decided come first, and all once more are asked for', async () => {
  vi.mocked(getDelayedlist).mockResolvedValue([])
  const asked = async (size: number, searched?: { verifierstatus?: string }) => {
    await ownApplications.load({ page: 1, size, tab: 0, searched })
    return vi.mocked(getDelayedlist).mock.lastCall![0]
  }
  expect([await asked(20), await asked(40), await asked(20, {})]).toEqual(['0', '', ''])
  expect(await asked(40, { verifierstatus: '2' })).toBe('2')
})

test('an application asks for the dates of its kind', async () => {
  const { enters, taps } = await person(() => application({ ...bill, currentstep: '到场' }))
  await enters({ 业务类型: '延期', 到场时限: '2027-01-06', 延时完成时间: '2027-01-12' })
  await expect(enters({ 结束时间: '2027-01-07' })).rejects.toThrow()
  await enters({ 申请原因: '降雨' })
  await taps('提交数据')
  expect(saveDelayed).toHaveBeenCalledWith({
    ...bill,
    advantime: '2027-01-06',
    oldtime: '2027-01-05',
    newtime: '2027-01-12',
    applyinfo: '降雨',
    verifiertype: '1',
  })
})

describe('a delay of a work order', () => {
  const limits = { presentlimit: '2027-01-05 10:00:00', completelimit: '2027-01-06 10:00:00' }

  it.each([
    ['到场', {}, '选择的时限要大于原时限！'],
    ['到场', { 到场时限: '2027-01-07 10:00:00' }, '完成时限要大于到场时限！'],
    ['到场', { 到场时限: '2027-01-06 10:00:00' }, '已提交'],
    ['处理', {}, '新完成时限时限要大于原完成时限!'],
    ['处理', { 完成时限: '2027-01-06 10:00:01' }, '已提交'],
  ])('at %s with %j: %s', async (currentstep, entered, told) => {
    const { enters, taps } = await person(() => delay({ ...bill, currentstep, ...limits }))
    await enters(entered as Record<string, string>)
    await taps('提交数据')
    expect(toast).toHaveBeenLastCalledWith(told)
    expect(saveDelayed).toHaveBeenCalledTimes(Number(told === '已提交'))
  })

  it.each([
    ['到场', { 到场时限: '2027-01-06 10:00:00' }, '已提交'],
    ['处理', { 完成时限: '2027-01-06 10:00:00' }, '新完成时限时限要大于原完成时限!'],
  ])('at %s with limits without seconds and %j: %s', async (currentstep, entered, told) => {
    const toTheMinute = { presentlimit: '2027-01-05 10:00', completelimit: '2027-01-06 10:00' }
    const { enters, taps } = await person(() => delay({ ...bill, currentstep, ...toTheMinute }))
    await enters(entered as Record<string, string>)
    await taps('提交数据')
    expect(toast).toHaveBeenLastCalledWith(told)
  })

  it('says nothing of an arrival that is over', async () => {
    const { enters, taps } = await person(() => delay({ ...bill, ...limits }))
    await enters({ 完成时限: '2027-01-08 10:00:00' })
    await taps('提交数据')
    expect(saveDelayed).toHaveBeenCalledWith({
      ...bill,
      oldtime: limits.completelimit,
      newtime: '2027-01-08 10:00:00',
      oldadvantime: '',
      advantime: '',
      applyinfo: '',
      verifiertype: '1',
    })
  })
})

describe('a decision grants the time that was applied for', () => {
  const applied = {
    延时编号: '7',
    单据编号: 'B1',
    处理编号: 'P1',
    业务类型: '1',
    审批结果: '未审批',
    申请时间: '2027-01-04 09:12',
    申请完成时间: '2027-01-12',
    申请原因: '降雨',
  }
  const decided = { ...bill, delayedid: '7', newtime: '2027-01-12' }

  it('once', async () => {
    storage.set('applyData', applied)
    const { enters, taps } = await person(approval)
    await enters({ 审批结果: '不同意', 审批内容: '工期已满' })
    await taps('提交数据')
    expect(confirm).toHaveBeenCalledExactlyOnceWith({ title: '提示', content: '确定不同意？' })
    const answer = { state: '0', verifyinfo: '工期已满', applyinfo: '降雨' }
    expect(updateDelayedById).toHaveBeenCalledWith({ ...decided, ...answer })

    storage.set('applyData', { ...applied, 审批结果: '同意' })
    expect((await person(approval)).form.value!.actions).toEqual([])
  })

  it.each([
    ['is done if the first was the same', '可以', '同意', '提交成功'],
    ['may lack its words', '先补图纸', '同意', '该申请已审批，您填写的审批内容可能未被接收'],
    ['is refused if somebody else decided otherwise', '可以', '不同意', '该申请已审批'],
  ])('and a second one after a lost answer %s', async (_, first, result, says) => {
    storage.set('applyData', applied)
    vi.mocked(updateDelayedById).mockRejectedValueOnce(new RequestFailed({ statusCode: 502 }))
    const before = await person(approval)
    await before.enters({ 审批内容: first })
    await before.taps('提交数据')
    const refusal = new Refused({ data: { code: 500, msg: '该申请已审批' } })
    vi.mocked(updateDelayedById).mockRejectedValue(refusal)
    const others = { ...applied, 延时编号: '8', 审批结果: '同意' }
    vi.mocked(getDelayedlist).mockResolvedValue([others, { ...applied, 审批结果: result }])
    const { enters, taps } = await person(approval)
    await enters({ 审批内容: '可以' })
    await taps('提交数据')
    expect(vi.mocked(toast).mock.lastCall![0]).toBe(says)
  })

  it('for the whole company, by the page that its address names', async () => {
    const { getOpenApplications } = await import('@/api/specialApplications')
    vi.mocked(getOpenApplications).mockResolvedValue([applied])
    const { rows = [] } = await openApplications.load({ page: 1, size: Infinity, tab: 0 })
    const { query } = openApplications.opens!(rows[0], 0)!
    expect(query).toMatchObject({ 业务类型: '延时处理' })
    const { taps } = await person(() => companyApproval(query as typeof applied))
    await taps('数据审批')
    const answer = { state: '1', verifyinfo: '', verifiertype: '1' }
    expect(dealDelayedData).toHaveBeenCalledWith({ ...decided, ...answer })
  })
})
