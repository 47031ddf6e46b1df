/*
 * Routes for starting a bill: they list the flows, describe the columns a new bill asks for,
 * prefill them from a customer, take uploads and store the finished application. Apart from
 * '/down', each handler is wrapped by `mis` together with the encoding and fields its route takes,
 * and turns a request down by throwing a `Refusal`. The shared state is `bills(world)`. Uploads go
 * into its `files` map under an id that '/down' later looks up, and `begin` adds bills that
 * '/getApplyList' then reads.
 */
import { Router, type Request, type Response } from 'express'
import type {
  Application,
  ColumnChoice,
  FileId,
  StartableFlow,
  Wrapped,
} from '../../src/api/billForms'
import type { NewBillColumn } from '../../src/api/bills'
import { drawPicture } from '../business/pictures'
import { customerOf } from '../business/identity'
import { mis, Refusal, Reply, sha1, type Call } from '../strict'
import { utility } from '../utility'
import type { World } from '../world'
import { bills } from './allBills'
import { applicationColumns, flowOf, knownOf } from './columns'
import { dynamicList, listBelow, workflowDictionary } from './dictionary'
import { flows } from './flows'
import { own } from './billLists'
import { asker } from './members'
import { update } from '../update'

/** What forms are made of: columns of new bills, lists of names, and files. */
const router = Router()
export default router

/** A new bill goes to whoever has its second step. */
function begin(call: Call): void {
  // The flow, the customer and the required columns are dealt with before `add`, so a refusal
  // raised here leaves no half-made bill behind.
  const { body, user, world } = call
  const { flowcode, cardno } = body
  const flow = flowOf(flowcode)
  if (!flow) throw new Refusal(`流程 ${flowcode} 不存在`)
  const customer = customerOf(call, cardno)
  const columns = applicationColumns(flowcode).filter(({ isrd }) => isrd === '0')
  // `isblank` '1' means the column must be filled in. Only the first gap is reported: a price
  // change without `newwatertype` is refused with 新用水性质未填写.
  const missing = columns.find(({ columncode, isblank }) => isblank === '1' && !body[columncode])
  if (missing) throw new Refusal(`${missing.columnname}未填写`)
  // Sending the form counts as the first step, so the bill starts at index 1. A flow with a single
  // step would throw here.
  const stepname = flow.stepname[1].stepname
  const bill = bills(world).add({ formcode: flowcode, stepname, days: 0, handler: '1004' })
  // Columns left out are stored as '' and not as the text 'undefined'. Read-only columns were
  // filtered out above, so values sent for them are not kept.
  const values = columns.map(({ columncode }) => [columncode, String(body[columncode] ?? '')])
  update(bill, { customer, title: body.reason, values: Object.fromEntries(values) })
  // The history is cut to one entry, the application itself, ended at the moment the bill began to
  // wait. '/getApplyList' finds the applicant through this `userno`.
  bill.done = [{ ...bill.done[0], userno: user.userno, endtime: bill.since }]
}

router.post(
  '/getFlowList',
  mis(
    () => flows.map(({ formcode, flowname }): StartableFlow => ({ flowcode: formcode, flowname })),
    {
      encoding: 'form',
      fields: asker,
    },
  ),
)
router.post(
  '/getGridInfo',
  mis(
    ({ body, world }): Wrapped<NewBillColumn[]> => {
      // An unknown flow is refused, but an unknown customer is not: the form then comes with null
      // in each `columnvalue`.
      if (!flowOf(body.flowcode)) throw new Refusal(`流程 ${body.flowcode} 不存在`)
      const customer = utility(world).customer(body.cardno)
      const known = customer ? knownOf(customer) : {}
      const columns = applicationColumns(body.flowcode)
      return {
        data: columns.map((one) => {
          // Values are matched by column code. `reason`, for one, has no counterpart in `knownOf`
          // and gets null.
          const held: Partial<NewBillColumn> = { columnvalue: known[one.columncode] ?? null }
          return { ...one, ...held }
        }),
      }
    },
    {
      encoding: 'form',
      fields: { ...asker, flowcode: 'filled', cardno: 'text', source: 'filled' },
    },
  ),
)
router.post(
  '/getUserFormByCardno',
  mis((call) => knownOf(customerOf(call, call.body.cardno)), {
    encoding: 'form',
    fields: { cardno: 'filled', ltdno: 'text' },
  }),
)
// `cardno`, `reason` and the flow's own columns are not named here; the '*' entry stands for them,
// and `begin` checks the required ones.
router.post(
  '/submit',
  mis(begin, {
    encoding: 'json1',
    fields: {
      userno: 'filled',
      flowcode: 'filled',
      appuserno: 'filled',
      bustype: 'filled',
      clientid: 'filled',
      key: 'filled',
      ltdno: 'text',
      columnname: 'text',
      fieldids: 'text',
      '*': 'any?',
    },
  }),
)
router.post(
  '/getApplyList',
  mis(
    (call) => {
      // Applications are picked by who did their first step, which `begin` sets to the user who
      // submitted.
      const userno = own(call)
      return bills(call.world)
        .all.filter(
          ({ flow, done }) => flow.formcode === 'FeePriceChange' && done[0]?.userno === userno,
        )
        .map(({ customer }): Application => ({
          户号: customer.clientId,
          主体名称: customer.clientName,
          地址: customer.address,
          表身号: customer.meterNo,
        }))
    },
    { encoding: 'form', fields: { userno: 'filled', flowcode: 'filled' } },
  ),
)
router.post(
  '/getDynamicdDictionary',
  mis(({ body }): Wrapped<ColumnChoice[]> => ({ data: dynamicList(body.wbname) }), {
    encoding: 'form',
    fields: { ...asker, wbname: 'text' },
  }),
)
// `wbname` may hold several names: 'caliber,user' gives the entries of both, in the order of the
// dictionary and not of the request.
router.post(
  '/getOqDynamicdDictionary',
  mis(({ body }) => workflowDictionary.filter(({ pan }) => body.wbname.split(',').includes(pan)), {
    encoding: 'form',
    fields: { userno: 'filled', wbname: 'text' },
  }),
)
router.post(
  '/getCascadeDataForNew',
  mis(({ body }) => listBelow(body.parentValue), {
    encoding: 'json1',
    fields: { type: 'filled', parentValue: 'text', bColumn: 'filled' },
  }),
)
router.post(
  '/upload',
  mis(
    ({ world, files }) => {
      // One file under another field name refuses the whole batch before anything is stored.
      if (!files.length || files.some(({ fieldname }) => fieldname !== 'files'))
        throw new Refusal('未收到文件')
      const stored = files.map(({ buffer, mimetype, originalname }): FileId => {
        // The id comes from the content, so sending the same bytes twice gives the same id, and
        // the later type and name replace the earlier ones.
        const fileid = sha1(buffer).slice(0, 24)
        bills(world).files.set(fileid, { type: mimetype, bytes: buffer, name: originalname })
        return { fileid }
      })
      return new Reply<FileId[]>(stored)
    },
    {
      encoding: 'multipart',
      access: 'anyone',
      fields: { appId: 'uuid?', ltdNo: 'text?', userNo: 'text?', filename: 'text?' },
    },
  ),
)
// `down` is a function declaration and therefore already usable here. `emptyPlan` is a constant
// further down, but it is read only once a request arrives.
router.get('/down', down)

/** A file that was sent, or one that came with the bill. Images carry no headers. */
function down(request: Request, response: Response): void {
  const world = request.app.locals.world as World
  const id = String(request.query.fileid ?? '')
  const sent = bills(world).files.get(id)
  if (sent) return void response.type(sent.type).send(sent.bytes)
  // Ids that aren't uploads carry their meaning: 'scene-B7-2' asks for view 2 of bill B7. A bill
  // number must hold no '-', or it would be cut short.
  const [kind, billno, view] = id.split('-')
  const bill = bills(world).all.find((one) => one.billno === billno)
  if (!bill) return void response.status(404).json({ code: 404, msg: '文件不存在' })
  if (kind === 'scene') response.type('svg').send(drawPicture(bill.customer, 1, view))
  else response.type('pdf').send(emptyPlan)
}

/**
 * A single page without content, 595 by 842 points, which is A4.
 */
const emptyPlan = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]>>endobj
trailer<</Root 1 0 R>>`
