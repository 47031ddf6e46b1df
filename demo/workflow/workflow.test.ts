/*
 * Plays two bills through the API as a signed-in user. A repair is refused while incomplete, then
 * passed on and taken back; a transfer is claimed and then returned to its first step. The checks
 * build on one another, as each decision changes the bills that the later calls see.
 */
import { expect, it } from 'vitest'
import { signedInApp } from '../app.fake'

signedInApp()

it('moves a bill through its flow as its handler decides', async () => {
  // These imports run after signedInApp() above, whereas static ones would be evaluated before it.
  const lists = await import('@/api/billLists')
  const api = await import('@/api/bills')
  const { uploadFiles } = await import('@/http/upload')
  const part = { page: 1, pagenum: 100 }
  const waiting = async () => (await lists.getSelfUserTask({}, part)).data || []
  // Picks the first waiting bill at a step. At least one must be there, or reading row fails; the
  // page of 100 keeps later bills from being cut off.
  const named = async (step: string) => {
    const row = (await waiting()).find(({ 当前节点 }) => 当前节点 === step)!
    return { billno: `${row.单据编号}`, processid: `${row.处理编号}` }
  }
  const stepOf = async (bill: { billno: string; processid: string }) =>
    (await api.getTaskDetail(bill))[0].stepname
  // also is spread last, so a test can replace the approving defaults, as the return below does.
  const decide = (bill: { billno: string; processid: string }, also: object) =>
    api.dealBill({
      userno: '1001',
      ltdno: '101',
      dealresult: '1',
      dealremark: '同意',
      dealuser: '1001',
      bustype: '1',
      ...bill,
      ...also,
    })

  const repair = await named('维修')
  // The refusal must leave the bill where it is, since the same bill is completed next.
  await expect(decide(repair, { repairresult: '', fieldids: '' })).rejects.toThrow('维修结果未填写')
  const url = `http://localhost/business/workflowN/api/appService/upload`
  const photo = { name: 'files', file: new Blob(['pipe']), filename: '1.jpg' }
  const { data } = await uploadFiles<{ fileid: string }[]>(url, [photo], {})
  const filled = { repairresult: '1', repairtime: '2027-01-05 10:00', repairpic: data[0].fileid }
  await decide(repair, { ...filled, fieldids: data[0].fileid })
  expect(await stepOf(repair)).toBe('回访')
  expect((await waiting()).some(({ 单据编号 }) => 单据编号 === repair.billno)).toBe(false)
  // The numbers are those of the step already done, so deciding again is refused until
  // undoProcesses brings the step back.
  await expect(decide(repair, {})).rejects.toThrow('已被处理')
  await api.undoProcesses(repair.billno)
  expect(await stepOf(repair)).toBe('维修')

  const claimed = await named('任务领取')
  await decide(claimed, {})
  // The same billno and processid turn up at the next step, so this bill stays with the user and
  // keeps its numbers.
  expect(await named('审核')).toEqual(claimed)
  // Result 2 together with a stepname sends the bill back to that step.
  await decide(claimed, { dealresult: '2', dealremark: '退回', stepname: '受理' })
  expect(await stepOf(claimed)).toBe('受理')
  const history = await api.getDealProcessInfo(claimed.billno)
  // The return itself counts as finished, and the step it reopened is the last, unfinished entry.
  expect(history.slice(-2).map(({ statusname }) => statusname)).toEqual(['已完成', '未完成'])
})
