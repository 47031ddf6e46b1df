import { Router } from 'express'
import type { ReaderTotal, Sheet } from '../../src/api/copy'
import type { Fields } from '../fields'
import { mis, Refusal, type Call } from '../strict'
import { utility, zero, type Customer } from '../utility'
import { assignedRows, giveBack } from './assignments'
import { customerOf, identity, reader } from './identity'
import { uploadCopyData } from './readings'
import { update } from '../update'

const zeroFields: Fields = { ...identity, clientId: 'filled', copyId: 'text' }

/** The reader's books, his tasks and what he read. */
const router = Router()
export default router

router.post(
  '/copy/getSheetList',
  mis(
    (call) => {
      const { userno } = reader(call, call.body.copyUser)
      return utility(call.world)
        .booksOf(userno)
        .map(({ sheetNo, sheetName }): Sheet => ({ sheeNo: sheetNo, sheetName }))
    },
    {
      encoding: 'json',
      fields: { ...identity, sheetNo: 'text', copyUser: 'filled', taskType: 'number' },
    },
  ),
)
router.post(
  '/copy/getCopyData',
  mis(tasks, {
    encoding: 'json',
    fields: {
      ...identity,
      sheetNo: 'text',
      clientId: 'text',
      copyUser: 'filled',
      taskType: 'number',
    },
  }),
)
router.post(
  '/AppManage/getCopyMeterNums',
  mis(
    (call): ReaderTotal[] => {
      const { userno } = reader(call, call.body.userNo)
      return [{ totalNum: utility(call.world).customersOf(userno).length }]
    },
    { encoding: 'json', fields: { userNo: 'filled' } },
  ),
)
router.post('/copy/uploadCopyData', uploadCopyData)
router.post(
  '/copy/backAssign',
  mis(
    (call) => {
      const { userno } = reader(call, call.body.userNo)
      if (!giveBack(call.world, userno, call.body.id)) throw new Refusal('该任务不存在或已完成')
    },
    { encoding: 'json', fields: { ...identity, id: 'filled' } },
  ),
)
router.post(
  '/copy/manualZero',
  mis(
    (call) => {
      const customer = unread(call)
      zero(customer, Number(call.body.oldTo), Number(call.body.newTo))
    },
    { encoding: 'json', fields: { ...zeroFields, oldTo: 'number', newTo: 'number' } },
  ),
)
router.post(
  '/copy/cancelManualZero',
  mis(
    (call) => {
      const customer = unread(call)
      if (!String(customer.userState).includes('归零')) throw new Refusal('该用户未归零')
      update(customer, {
        userState: '01:正常',
        oldTo: null,
        newTo: null,
        changewater: '0',
      })
    },
    { encoding: 'json', fields: zeroFields },
  ),
)

function tasks(call: Call): object[] {
  const { sheetNo, clientId, copyUser, taskType } = call.body
  const { userno } = reader(call, copyUser)
  const type = Number(taskType)
  if (type === 4 || type === 5) return assignedRows(call.world, userno, type)
  if (type !== 1) throw new Refusal(`任务类型 ${taskType} 不存在`)
  const books = booksIn(sheetNo)
  return utility(call.world)
    .customersOf(userno)
    .filter((one) => !books || books.includes(String(one.sheetNo)))
    .filter((one) => !clientId || one.clientId === clientId)
}

/** Books are asked for as "@010203@"; an empty text means all of them. */
function booksIn(sheetNo: string): string[] | undefined {
  if (sheetNo === '') return undefined
  if (!/^@.+@$/.test(sheetNo)) throw new Refusal(`表册号 ${sheetNo} 格式不正确`)
  return sheetNo.split('@').filter(Boolean)
}

function unread(call: Call): Customer {
  reader(call, call.body.userNo)
  const customer = customerOf(call, call.body.clientId)
  const { copyId } = call.body
  if (copyId && String(customer.copyId) !== String(copyId)) throw new Refusal('抄表编号不符')
  if (customer.finished === 1) throw new Refusal('该用户本期已抄表')
  return customer
}
