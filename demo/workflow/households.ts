import { Router } from 'express'
import { pageOf } from '../business/identity'
import { mis, Reply, type Call } from '../strict'
import { bills } from './allBills'
import { isBuilt, type Household } from './neighbours'

/** The households of installation bills. */
const router = Router()
export default router

const matches = ({ cardname, address, ...also }: Call['body']) => {
  const number = also.hh ?? also.cardno ?? ''
  return (one: Household) =>
    `${one.户号}`.includes(number) &&
    `${one.业主名称}`.includes(cardname ?? '') &&
    `${one.地址}`.includes(address ?? '')
}

router.post(
  '/getProjectList',
  mis(
    (call) => {
      const { body, world } = call
      const all = bills(world).find(body).households
      const found = all
        .filter((one) => isBuilt(one) === (String(body.state) === '2'))
        .filter(matches(body))
      const data = pageOf(found, body.page, body.pagenum)
      const counts = { totalcount: found.length, totalsumcount: all.length }
      return new Reply({ success: true, data, msg: '操作成功', ...counts })
    },
    {
      encoding: 'json1',
      fields: {
        ...{ billno: 'filled', processid: 'filled', state: 'number', userno: 'filled' },
        ...{ flowcode: 'text', ltdno: 'text', page: 'number', pagenum: 'number' },
        ...{ hh: 'text?', bch: 'text?', bsh: 'text?', address: 'text?', cardname: 'text?' },
        ...{ isbchorder: 'text?', bscode: 'text?', stepname: 'text?', nodetype: 'text?' },
        ...{ issplitpage: 'text?', ifbackfill: 'text?' },
      },
    },
  ),
)
router.post(
  '/getUserWaterList',
  mis(
    ({ body, world }) => {
      const found = bills(world).find(body).households.filter(isBuilt).filter(matches(body))
      // This list travels as text.
      return JSON.stringify(pageOf(found, body.pages, body.pagenums))
    },
    {
      encoding: 'form',
      fields: {
        ...{ billno: 'filled', processid: 'filled', userno: 'filled', ltdno: 'text' },
        ...{ stepid: 'text', tbillno: 'filled', isSearch: 'text', start: 'number' },
        ...{ limit: 'number', cardno: 'text', cardname: 'text', caliber: 'text' },
        ...{ ifbuildfiles: 'text', checkresult: 'text', importype: 'text', pages: 'number' },
        ...{ pagenums: 'number', isSplitPage: 'text', address: 'text?' },
      },
    },
  ),
)
