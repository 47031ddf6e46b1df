/*
 * Reckons pay from the customers whose finished is 1, a mark that uploadOrRefuse sets when it
 * takes a reading. The amount for one customer comes from pay, and total adds the amounts up. The
 * query routes show this by book, for the reader as a whole and by customer; two more give a
 * customer's water bill and pictures.
 */
import { Router } from 'express'
import type {
  HistoryPictures,
  SalaryTotal,
  SheetSalary,
  UserSalary,
  WaterFee,
} from '../../src/api/salary'
import { mis } from '../strict'
import { utility, type Customer } from '../utility'
import { bill } from './fees'
import { customerOf, pageOf, reader } from './identity'
import { picturesOf } from './pictures'
import { uploadOrRefuse } from './readings'

const paged = { userNo: 'filled', page: 'number', pageNum: 'number', sheetNo: 'text' } as const

/** What a reader earns by the customers he reads, and the upload that counts for it. */
const router = Router()
export default router

router.post('/api/salary/hv/uploadCopyData', uploadOrRefuse)
router.post(
  '/api/salary/querySheetNoList',
  mis(
    (call) => {
      const { userNo, sheetNo, page, pageNum } = call.body
      const known = utility(call.world)
      // An empty sheetNo keeps all books, as includes('') is true; '0102' keeps 010201 and 010202.
      const books = known
        .booksOf(reader(call, userNo).userno)
        .filter((book) => book.sheetNo.includes(sheetNo))
      // Pages first and counts afterwards, so customers are looked up only for the books on the
      // page asked for.
      return pageOf(books, page, pageNum).map((book): SheetSalary => {
        const customers = known.customersIn(book.sheetNo)
        // Of 20 customers with 8 finished, the reply counts 8 and 12, and only the 8 enter
        // salaryTotal.
        const read = customers.filter((one) => one.finished === 1)
        return {
          sheetCode: book.sheetNo,
          sheetNo: book.sheetNo,
          sheetName: book.sheetName,
          endSalaryCount: read.length,
          unSalaryCount: customers.length - read.length,
          salaryTotal: total(read),
        }
      })
    },
    { encoding: 'json', fields: paged },
  ),
)
router.post(
  '/api/salary/querySalaryTotal',
  mis(
    (call): SalaryTotal[] => {
      const { userno } = reader(call, call.body.userNo)
      const read = utility(call.world)
        .customersOf(userno)
        .filter((one) => one.finished === 1)
      // A list of one, even when nothing has been read; the sum is then '0.00'.
      return [{ salaryTotal: total(read) }]
    },
    { encoding: 'json', fields: { userNo: 'filled' } },
  ),
)
router.post(
  '/api/salary/queryUserList',
  mis(
    (call) => {
      const { userNo, sheetNo, clientId, page, pageNum } = call.body
      // Called for itself: the customers below come from the sheet number, not from the reader.
      reader(call, userNo)
      const found = utility(call.world)
        .customersIn(sheetNo)
        .filter((one) => String(one.clientId).includes(clientId))
      // The salary is given for unread customers too; copyMark tells which of them already count
      // in the totals.
      return pageOf(found, page, pageNum).map((one): UserSalary => ({
        clientName: String(one.clientName),
        clientId: String(one.clientId),
        address: String(one.address),
        salary: pay(one).toFixed(2),
        copyMark: String(one.finished),
      }))
    },
    { encoding: 'json', fields: { ...paged, clientId: 'text' } },
  ),
)
router.post(
  '/api/salary/queryWaterFee',
  mis(
    (call): WaterFee[] => {
      const customer = customerOf(call, call.body.clientId)
      // Bills the usage stored in byyl, which take writes with each reading of the period.
      return [bill(customer, Number(customer.byyl))]
    },
    { encoding: 'json', fields: { clientId: 'filled', copyId: 'filled' } },
  ),
)
router.post(
  '/api/salary/queryHistoryPic',
  mis(
    (call): HistoryPictures[] => {
      const customer = customerOf(call, call.body.clientId)
      // All picture ids go into one text, parted by commas.
      return [{ fileId: picturesOf(customer, Number(call.body.type)).join(',') }]
    },
    { encoding: 'json', fields: { clientId: 'filled', type: 'number' } },
  ),
)

/** A customer's pay in yuan: meters in wells and main meters take longer. */
function pay(customer: Customer): number {
  // The limit itself is excluded: a cliber of 25 earns 0.45, one of 40 earns 0.8. The position
  // raises the pay whatever the cliber.
  return Number(customer.cliber) > 25 || customer.sbwz === '户外表井' ? 0.8 : 0.45
}

/**
 * Rounds once, after adding: two customers at 0.8 and one at 0.45 give '2.05'.
 */
function total(customers: Customer[]): string {
  return customers.reduce((sum, one) => sum + pay(one), 0).toFixed(2)
}
