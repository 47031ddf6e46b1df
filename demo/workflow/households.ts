/*
 * Lists the households of a bill, records meters on them and takes the result of their check. The
 * handlers reach a bill by passing the request's body to bills(world).find, and then work on the
 * household objects of that bill themselves. Whether a household has a 表身号 decides which lists
 * show it: recording one moves it to the built side, and a check result of 1 clears it again.
 */
import { Router } from 'express'
import type { Households } from '../../src/api/households'
import { pageOf } from '../business/identity'
import type { Fields } from '../fields'
import { mis, Refusal, Reply, type Call } from '../strict'
import { bills } from './allBills'
import { isBuilt, type Household } from './neighbours'
import { asker, atStep } from './members'
import { update } from '../update'

/** The households of installation bills. */
const router = Router()
export default router

/**
 * Builds a filter in which number, name and address must all be contained in the household's own
 * values, so 12 finds the 户号 3120. An absent or empty search member matches everything, since
 * includes('') is true. The two lists name the number differently, hence hh first and cardno only
 * where hh is absent.
 */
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
      // State 2 asks for the households that have a 表身号, any other state for those that have none.
      const found = all
        .filter((one) => isBuilt(one) === (String(body.state) === '2'))
        .filter(matches(body))
      const data = pageOf(found, body.page, body.pagenum)
      // totalcount counts the matches before paging, while totalsumcount counts the whole bill,
      // whatever the state and the search.
      return new Reply<Households>({
        success: true,
        msg: '操作成功',
        data,
        totalcount: found.length,
        totalsumcount: all.length,
      })
    },
    {
      encoding: 'json1',
      fields: {
        ...asker,
        ...atStep,
        state: 'number',
        flowcode: 'text',
        page: 'number',
        pagenum: 'number',
        hh: 'text?',
        bch: 'text?',
        bsh: 'text?',
        address: 'text?',
        cardname: 'text?',
        isbchorder: 'text?',
        bscode: 'text?',
        stepname: 'text?',
        nodetype: 'text?',
        issplitpage: 'text?',
        ifbackfill: 'text?',
      },
    },
  ),
)
router.post(
  '/getUserWaterList',
  mis(
    ({ body, world }) => {
      const built = bills(world).find(body).households.filter(isBuilt)
      // Recording a meter sets 验收结果 back to null, so a household that was built again after a
      // check returns to this list.
      const found = built.filter(({ 验收结果 }) => !验收结果).filter(matches(body))
      // This list travels as text, and leaves out which bill was asked for.
      const rows = found.map((one) => ({ ...one, 单据编号: undefined }))
      // JSON.stringify drops members that are undefined, so 单据编号 does not appear in the text at
      // all.
      return JSON.stringify(pageOf(rows, body.pages, body.pagenums))
    },
    {
      encoding: 'form',
      fields: {
        ...asker,
        ...atStep,
        stepid: 'text',
        tbillno: 'filled',
        isSearch: 'text',
        start: 'number',
        limit: 'number',
        cardno: 'text',
        cardname: 'text',
        caliber: 'text',
        ifbuildfiles: 'text',
        checkresult: 'text',
        importype: 'text',
        pages: 'number',
        pagenums: 'number',
        isSplitPage: 'text',
        address: 'text?',
      },
    },
  ),
)

/** The members of a record that change a household, by its captions. */
const recorded = {
  表身号: 'meterno',
  新表起度: 'newdegree',
  口径: 'caliber',
  厂家: 'factory',
  型号: 'model',
  类型: 'metertype',
  户主名称: 'cardname',
  手机号码: 'mobileno',
  施工图片: 'filename',
  申请原因: 'applyinfo',
} satisfies Partial<Record<keyof Household, string>>

/**
 * The index signature lets build read the members named in recorded through a variable.
 */
interface MeterRecord {
  billno: string
  processid: string
  clientno?: string
  meterno?: string
  filename: string
  [member: string]: unknown
}

/** Keeps what was recorded about one household of a bill. */
function build(world: Call['world'], record: MeterRecord): void {
  // Every refusal in this function comes before the first assignment, so a refused record leaves
  // its household as it was.
  const { households } = bills(world).find(record)
  // Both sides fall back to '', so a household whose 客户编号 is still null is found by an empty or
  // absent clientno.
  const household = households.find(({ 客户编号 }) => (客户编号 ?? '') === (record.clientno ?? ''))
  if (!household) throw new Refusal(`客户编号 ${record.clientno} 不存在`)
  const { meterno } = record
  // An absent meterno is accepted and leaves the meter as it is; only an empty one is refused.
  if (meterno === '') throw new Refusal('表身号不能为空')
  // A 表身号 must be unique over the households of all bills, not just this one. The household itself
  // is left out of the comparison, so its own number can be saved again.
  const others = bills(world).all.flatMap((bill) => bill.households)
  if (meterno && others.some((one) => one !== household && one.表身号 === meterno))
    throw new Refusal(`表身号 ${meterno} 已被使用`)
  // The ids come separated by commas. An empty filename splits into one empty string, which the
  // filter removes, so a record without photos passes.
  const sent = record.filename.split(',').filter(Boolean)
  if (sent.some((id) => !bills(world).files.has(id))) throw new Refusal('施工图片不存在')
  // Only members with a value overwrite: an empty caliber keeps the old 口径, whereas a newdegree of
  // '0' is a non-empty string and is written.
  for (const [caption, member] of Object.entries(recorded))
    if (record[member]) household[caption as keyof Household] = String(record[member])
  // A result belongs to the meter that was checked, so recording a meter clears it and its remark.
  if (meterno) update(household, { 验收结果: null, 验收备注: null })
}

const meterRecord: Fields = {
  ...asker,
  ...atStep,
  formname: 'filled',
  formcode: 'filled',
  clientno: 'text?',
  workno: 'text?',
  meterno: 'text?',
  caliber: 'text?',
  factory: 'text?',
  model: 'text?',
  metertype: 'text?',
  meteruse: 'text?',
  newdegree: 'text?',
  ifvalidbsh: 'number',
  filename: 'text',
  cardname: 'text?',
  mobileno: 'text?',
  installdeptno: 'text?',
  gpspoint: 'text?',
  oldtime: 'text?',
  newtime: 'text?',
  applyinfo: 'text?',
}
const takesOne = ({ world, body }: Call<MeterRecord>) => {
  build(world, body)
  return new Reply({ success: true, msg: '保存成功' })
}

// This route and the next share handler and fields and differ only in how the packet is encoded.
router.post('/updateProjectData', mis(takesOne, { encoding: 'json', fields: meterRecord }))
router.post('/updateProjectDataNew', mis(takesOne, { encoding: 'json1', fields: meterRecord }))
router.post(
  '/batchUpdateProjectData',
  mis(
    ({ world, body }: Call<MeterRecord[]>) => {
      // Records are built in order, so each is checked against the numbers that those before it
      // have just taken.
      for (const record of body) build(world, record)
      return new Reply({ success: true, code: 200, msg: '保存成功' })
    },
    { encoding: 'json', fields: [meterRecord], whole: true },
  ),
)
router.post(
  '/updateUserWaterList',
  mis(
    ({ world, body }) => {
      const { households } = bills(world).find(body)
      const household = households.find(({ 表身号 }) => 表身号 === body.meterno)
      if (!household) throw new Refusal(`表身号 ${body.meterno} 不存在`)
      // A result of 1 also clears the 表身号 below, which makes isBuilt false and puts the household
      // back among those to be built; with another result it keeps its meter.
      update(household, { 验收结果: body.checkresult, 验收备注: body.checkremark })
      // It has to be built again.
      if (body.checkresult === '1') household.表身号 = null
      return new Reply({ code: 200, msg: '验收结果已提交' })
    },
    {
      encoding: 'form',
      fields: {
        ...asker,
        ...atStep,
        formname: 'filled',
        meterno: 'filled',
        checkresult: 'number',
        checkremark: 'text',
        checkfiles: 'text',
      },
    },
  ),
)
