import { Router } from 'express'
import type { Area, AreaBook, AreaClient } from '../../src/api/areas'
import { mis, type Call } from '../strict'
import { utility, type Book } from '../utility'
import { pageOf, reader } from './identity'

/** Housing estates with their meter books and customers: each street is one. */
const router = Router()
export default router

const part = { queryAll: 'number', page: 'number', pageNum: 'number' } as const

const codeOf = ({ street }: Book) => `Q${street.charCodeAt(0)}`

/** Without `queryAll` only the user's own. */
function booksFor(call: Call): Book[] {
  const { userno } = reader(call, call.body.userNo)
  const all = utility(call.world)
  return Number(call.body.queryAll) ? all.books : all.booksOf(userno)
}

router.post(
  '/AppManage/getAreaName',
  mis(
    (call) => {
      const { areaName, page, pageNum } = call.body
      const streets = new Map(booksFor(call).map((book) => [book.street, book]))
      const areas = [...streets].map(([street, book]): Area => ({
        areaName: `${street}小区`,
        areaCode: codeOf(book),
      }))
      const found = areas.filter((area) => String(area.areaName).includes(areaName))
      return pageOf(found, page, pageNum)
    },
    { encoding: 'json', fields: { ...part, userNo: 'filled', areaName: 'text' } },
  ),
)

router.post(
  '/AppManage/getAreaSheetNo',
  mis(
    (call) => {
      const { areaCode, sheetName, page, pageNum } = call.body
      const { street } = utility(call.world).books.find((book) => codeOf(book) === areaCode) ?? {}
      const books = booksFor(call)
        .filter((book) => book.street === street && book.sheetName.includes(sheetName))
        .map((book): AreaBook => ({
          sheeNo: book.sheetNo,
          sheetName: book.sheetName,
          copyNum: book.size,
        }))
      return pageOf(books, page, pageNum)
    },
    {
      encoding: 'json',
      fields: { ...part, userNo: 'filled', areaCode: 'filled', sheetName: 'text' },
    },
  ),
)

router.post(
  '/AppManage/getSheetNoListCardNO',
  mis(
    ({ world, body }) => {
      const customers = utility(world)
        .customersIn(body.sheetNo)
        .filter((customer) => String(customer.address).includes(body.address))
        .map(({ clientName, clientId, address, copyNo }): AreaClient => ({
          cardName: clientName,
          cardNo: clientId,
          address,
          BlueCardNum: `LP${String(copyNo).padStart(4, '0')}`,
        }))
      return pageOf(customers, body.page, body.pageNum)
    },
    { encoding: 'json', fields: { ...part, sheetNo: 'filled', address: 'text' } },
  ),
)
