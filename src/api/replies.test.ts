import { expect, it, vi } from 'vitest'
import { accepted } from '@/http/mis'
import { getSheetList } from './copy'
import { dealBill, getTaskDetail, saveDealUser, undoProcesses } from './bills'
import { batchUpdateProjectData } from './households'
import { sendSms } from './projects'
import { getDelayedlist } from './specialApplications'
import { dealspecial } from './specialFees'

const body = vi.hoisted(() => vi.fn<() => unknown>())
vi.mock('@/platform/http', async (original) => ({
  ...(await original<object>()),
  send: async () => ({ statusCode: 200, data: body(), header: {} }),
}))

const bill = { billno: 'B1', processid: '7' }
const decide = () => dealBill(bill)
const withdraw = () => undoProcesses('B1')
const hand = () => batchUpdateProjectData([])
const judge = () =>
  accepted(dealspecial({ clientId: '1', requestId: 1, dealType: '1', dealResult: '1' }))
const assign = () => saveDealUser(bill, 'XZYH', '1002')
const message = () => sendSms('B1', '13800000000', '您好')

it.each([
  ['a decision, by its code', decide, { code: 500, success: true }, false],
  ['a decision, by its code', decide, { code: '200', success: false }, true],
  ['a decision without a code', decide, { success: 'true' }, true],
  ['a withdrawal, by success', withdraw, { code: 500, success: 1 }, true],
  ['a withdrawal, by success', withdraw, { code: 200, success: false }, false],
  ['a withdrawal without it', withdraw, { code: 200 }, true],
  ['households, by either', hand, { code: 500, success: true }, true],
  ['households, by either', hand, { code: 200, success: false }, true],
  ['households, by neither', hand, { code: 500, success: false }, false],
  ['a change of hands, by the text', assign, { success: 'true' }, true],
  ['a change of hands, by the text', assign, { code: 200, success: true }, false],
  ['a special fee, by the number', judge, { code: 200 }, true],
  ['a special fee, by the number', judge, { code: '200' }, false],
  ['a message that nobody comments on', message, {}, true],
  ['a message', message, { success: false, msg: '余额不足' }, false],
  ['a message', message, { code: 500 }, false],
])('takes %s: %o %o → %s', async (_name, ask, reply, agreed) => {
  body.mockReturnValue(reply)
  expect(await ask().then(Boolean, () => false)).toBe(agreed)
})

it('reads the marks of a step as numbers and as texts, and columns that are none', async () => {
  const column = { columncode: 'a', isrd: 1, ishidden: 0, isblank: '1' }
  const data = [
    { nodetype: 12, data: [column] },
    { nodetype: '3', data: '' },
  ]
  body.mockReturnValue({ code: 200, data })
  expect(await getTaskDetail(bill)).toEqual([
    { nodetype: '12', data: [{ columncode: 'a', isrd: '1', ishidden: '0', isblank: '1' }] },
    { nodetype: '3', data: [] },
  ])
})

it('knows a meter book by the same number as the phone, also where the server writes a number', async () => {
  body.mockReturnValue({ code: 200, data: [{ sheeNo: 210201, sheetName: '一册' }] })
  const books = await getSheetList({ sheetNo: '', copyUser: '1001', taskType: '1' })
  expect(books).toEqual([{ sheeNo: '210201', sheetName: '一册' }])
})

it('knows a list without applications, also where the engine tells none as a text', async () => {
  body.mockReturnValue({ code: 200, data: { rows: '' } })
  expect(await getDelayedlist('0', { page: 1, pagenum: 20 })).toEqual([])
})
