/*
 * Holds the bills of the demo utility and shapes them into what the app reads: list rows, step
 * details and histories. The sample plan fills the store once, and afterwards decisions move a
 * bill by changing its place, its handlers and its list of finished steps. The views derive the
 * current step, the returned mark and the submitter from these on each call, so nothing has to be
 * kept in step with them. A bill whose place lies beyond its flow is over.
 */
import type { BillColumn, BillFile, BillStep, FlowEntry } from '../../src/api/bills'
import type { BillRow } from '../../src/api/billLists'
import { bd09ToGcj02, bd09ToWgs84 } from '../../src/platform/datum'
import { Refusal } from '../strict'
import { utility, type Customer } from '../utility'
import type { World } from '../world'
import { columnsOf, filledColumns, type Column } from './columns'
import { flows, type Flow, type Step } from './flows'
import { householdsOf, type Household } from './neighbours'
import { colleagueOf, nameOf, people } from './people'
import { plan, titleOf, type Planned } from './sampleBills'
import { update } from '../update'

interface Done {
  stepname: string
  userno: string
  endtime: string
  dealremark: string
  /** As a decision has it: "1" agreed, "2" returned. */
  dealresult: string
}

export interface Bill {
  billno: string
  processid: string
  workno: string
  flow: Flow
  title: string
  customer: Customer
  since: string
  level: string
  late: boolean
  warned: boolean
  /** The place of its step in the flow; beyond the last one when it is over. */
  place: number
  /** Who may handle it now. */
  handlers: string[]
  /**
   * Texts by column code; for columns with files the text is a list of file ids parted by commas.
   */
  values: Record<string, string>
  /**
   * Oldest first. Returned marks, undo and the submitter all look at the last entry.
   */
  done: Done[]
  households: Household[]
}

const two = (value: number) => String(value).padStart(2, '0')

/** "2027-01-05 09:20", so many hours ago. */
function hoursAgo(hours: number): string {
  // Negative hours lie ahead: -48 is the day after tomorrow. The parts are in local time and
  // padded, so the texts sort as dates do.
  const at = new Date(Date.now() - hours * 3_600_000)
  const day = `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())}`
  return `${day} ${two(at.getHours())}:${two(at.getMinutes())}`
}

export const stepOf = (bill: Bill): Step | undefined => bill.flow.stepname[bill.place]

/** The bills of the utility, which the users' decisions move through their flows. */
export class Bills {
  readonly all: Bill[] = []
  /** Ids of the files that were sent. */
  readonly files = new Map<string, { type: string; bytes: Buffer; name: string }>()

  constructor(private readonly world: World) {
    // Numbers, customers and times follow from the position in the plan, so moving an entry
    // changes the bills after it.
    for (const planned of plan) this.add(planned)
  }

  add({ formcode, stepname, days, handler = '1001', mark, remark }: Planned): Bill {
    const index = this.all.length
    const flow = flows.find((one) => one.formcode === formcode)!
    const place = flow.stepname.findIndex((step) => step.stepname === stepname)
    const customers = utility(this.world).customersOf('1001')
    // Steps through the customers by 37 and wraps around: with 50 of them, bills 0, 1 and 2 get
    // customers 0, 37 and 24.
    const customer = customers[(index * 37) % customers.length]
    const since = hoursAgo(days * 24 + (index % 7))
    // "2027-01-05 09:20" becomes "270105", and the first bill 2701050001. The running number keeps
    // bills of one day apart.
    const day = since.slice(2, 10).replaceAll('-', '')
    // Steps before the current one count as agreed, at even distances: for two days and place 3
    // they ended 36, 24 and 12 hours ago. That keeps them in order and in the past.
    const bill: Bill = {
      billno: `${day}${String(index + 1).padStart(4, '0')}`,
      processid: `${880000 + index}`,
      workno: `${formcode.slice(0, 2)}${day}${String(index + 1).padStart(3, '0')}`,
      flow,
      title: titleOf(formcode, customer, index),
      customer,
      since,
      level: String(index % 4),
      late: mark === 'late',
      warned: mark === 'warned',
      place,
      handlers: [handler],
      values: {},
      done: flow.stepname.slice(0, place).map((step, at) => ({
        stepname: step.stepname,
        userno: at ? people[(index + at) % people.length].工号 : '1011',
        endtime: hoursAgo((days * 24 * (place - at)) / (place + 1)),
        dealremark: '同意',
        dealresult: '1',
      })),
      households: [],
    }
    // A remark marks a bill that came back: its own step was agreed and the next one returned it.
    // The place stays, so it waits at its step again. The flow must have a step after this one.
    if (remark) {
      const next = flow.stepname[place + 1].stepname
      const endtime = hoursAgo(days * 4)
      const returned = { dealremark: `退回${remark}`, dealresult: '2', endtime }
      bill.done.push({ stepname, userno: handler, endtime, dealremark: '同意', dealresult: '1' })
      bill.done.push({ stepname: next, userno: '1012', ...returned })
    }
    // Comes after the rest of the bill is set up, since the bill itself is passed in.
    bill.households = householdsOf(bill, customers)
    this.all.push(bill)
    return bill
  }

  /** The bill at its step, as a request names it. */
  find({ billno, processid }: { billno?: unknown; processid?: unknown }): Bill {
    const bill = this.all.find((one) => one.billno === String(billno))
    if (!bill) throw new Refusal(`单据 ${billno} 不存在`)
    // The processing number is checked only if the request names one; a missing or empty one
    // passes.
    if (processid !== undefined && processid !== '' && String(processid) !== bill.processid)
      throw new Refusal(`处理编号 ${processid} 与单据不符`)
    return bill
  }

  /**
   * Handlers may still be listed on a bill that is over, so the step is checked as well.
   */
  waitingFor = (userno: string) =>
    this.all.filter((bill) => stepOf(bill) && bill.handlers.includes(userno))

  /**
   * Sorted by the last decision on the bill, whoever made it, newest first. The filter leaves only
   * bills with at least one entry, so at(-1) finds one.
   */
  handledBy = (userno: string) =>
    this.all
      .filter(({ done }) => done.some((entry) => entry.userno === userno))
      .toSorted((one, other) => other.done.at(-1)!.endtime.localeCompare(one.done.at(-1)!.endtime))

  /** The user is done with the bill: it stands at another step now, and others have it. */
  move(
    bill: Bill,
    userno: string,
    { place, handlers, dealremark, dealresult }: Pick<Bill, 'place' | 'handlers'> & Partial<Done>,
  ): void {
    // Read before the place changes, since the entry belongs to the step being left. The bill must
    // not be over.
    const { stepname } = stepOf(bill)!
    // A move without a result counts as agreed.
    const how = { dealremark: dealremark ?? '', dealresult: dealresult ?? '1' }
    bill.done.push({ stepname, userno, endtime: hoursAgo(0), ...how })
    update(bill, { place, handlers, late: false, warned: false })
  }

  /** Takes the user's last decision back. */
  undo(bill: Bill, userno: string): void {
    const last = bill.done.at(-1)
    // Once someone else has decided, the last entry is theirs and the undo is refused. A bill
    // without entries is refused too.
    if (last?.userno !== userno) throw new Refusal('下一节点已处理，不能撤回')
    bill.done.pop()
    // Looked up by name, not one place back, because a move can lead to any place.
    bill.place = bill.flow.stepname.findIndex((step) => step.stepname === last.stepname)
    bill.handlers = [userno]
  }

  /** Whoever had the step before, else a colleague of the one who has it now. */
  handlerAt(bill: Bill, stepname: string, userno: string): string {
    // The latest entry counts if the step was passed more than once.
    return bill.done.findLast((entry) => entry.stepname === stepname)?.userno ?? colleagueOf(userno)
  }
}

export const bills = (world: World) => world.part('bills', () => new Bills(world))

/** Longitude and latitude; the utility keeps them in BD-09. Some customers have none. */
function pointOf({ customer }: Bill, convert: typeof bd09ToGcj02): [string, string] {
  // A missing point becomes an empty text, which leaves latitude undefined, and the result is two
  // empty texts. "118.5,32.1" gives both numbers, converted and cut to six decimals.
  const [longitude, latitude] = String(customer.basicgpspoint ?? '')
    .split(',')
    .map(Number)
  if (!latitude) return ['', '']
  const point = convert({ longitude, latitude })
  return [point.longitude.toFixed(6), point.latitude.toFixed(6)]
}

const isReturned = ({ done }: Bill) => done.at(-1)?.dealresult === '2'

/** As the lists have it. */
export function rowOf(bill: Bill) {
  const { customer, flow } = bill
  const step = stepOf(bill)
  // The list rows have GCJ-02, while lon and lat among the column values are WGS-84. The two must
  // not be mixed up, as the same place has different numbers in each.
  const [longitude, latitude] = pointOf(bill, bd09ToGcj02)
  // A bill that is over has no step and shows 已办结. The submitter is whoever decided last, or 1011
  // before any decision.
  return {
    单据编号: bill.billno,
    处理编号: bill.processid,
    流程编码: flow.formcode,
    流程名称: flow.flowname,
    流程类型: bill.households.length ? '2' : '1',
    节点类型: step?.nodetype ?? '',
    工作单号: bill.workno,
    工程编号: bill.workno,
    户号: customer.clientId,
    户名: customer.clientName,
    主体名称: customer.clientName,
    地址: customer.address,
    标题: bill.title,
    当前节点: step?.stepname ?? '已办结',
    当前步骤: step?.stepname ?? '已办结',
    上一处理结果: bill.done.at(-1)?.dealresult ?? null,
    提交人: nameOf(bill.done.at(-1)?.userno ?? '1011'),
    受理时间: bill.since,
    反应来源: '营业厅',
    是否超时: bill.late ? '1' : '0',
    是否预警: bill.warned ? '9' : '0',
    单据状态: isReturned(bill) ? '4' : '1',
    billlevel: bill.level,
    经度: longitude,
    纬度: latitude,
  } satisfies BillRow
}

/** What the columns of a bill hold, beside what its steps have filled in. */
function valuesOf(bill: Bill): Record<string, string | null> {
  const { customer, since } = bill
  const [lon, lat] = pointOf(bill, bd09ToWgs84)
  // The filled-in values are spread last, so they win over the defaults of the same code. The
  // completion limit is 48 hours from the moment of the call and moves with it.
  return {
    hostusername: String(customer.clientName),
    projectaddress: String(customer.address),
    mobileno: String(customer.mobileNo ?? customer.linkPhone),
    cardno: String(customer.clientId),
    applydate: since.slice(0, 10),
    reason: bill.title,
    protype: '1',
    lon,
    lat,
    place: pointOf(bill, bd09ToGcj02).join(),
    presentlimit: since,
    completelimit: hoursAgo(-48),
    ...bill.values,
  }
}

const file = (fileid: string, filename: string): BillFile => ({ fileid, filename })

function filesOf(bill: Bill, { columncode, columntype }: Column): BillColumn['fileData'] {
  // Without the filter an empty value would count as one file with an empty id.
  const sent = (bill.values[columncode] ?? '').split(',').filter(Boolean)
  // Names go by position: the ids "x,y" become 1.jpg and 2.jpg.
  const files = sent.map((id, at) => file(id, `${at + 1}.jpg`))
  if (columncode === 'scenepic')
    files.push(
      ...['a', 'b', 'c'].map((view) => file(`scene-${bill.billno}-${view}`, `${view}.jpg`)),
    )
  if (columncode === 'docs') files.push(file(`plan-${bill.billno}`, '总平面图.pdf'))
  // Photo columns get their files wrapped in one group with an empty name, other columns the plain
  // list.
  return columntype === 'photo' ? [{ name: '', data: files }] : files
}

/** The step that the bill is at, with all that the user may see and fill in. */
export function detailOf(bill: Bill): BillStep {
  // A bill that is over is shown at the last step of its flow.
  const step = stepOf(bill) ?? bill.flow.stepname.at(-1)!
  const values = valuesOf(bill)
  // The columns of this step come even when empty; those from filledColumns only if the bill has a
  // value for them.
  const columns = [
    ...columnsOf(bill.flow, step.stepname),
    ...filledColumns(bill.flow, step.stepname).filter(({ columncode }) => bill.values[columncode]),
  ]
  return {
    stepname: step.stepname,
    stepid: `${bill.flow.formcode}-${bill.place + 1}`,
    nodetype: { 1: '12', 3: '3' }[step.nodetype] ?? '2',
    bustype: '1',
    data: columns.map((column): BillColumn => {
      const held: Partial<BillColumn> = { columnValue: values[column.columncode] ?? null }
      // Other columns get no fileData at all, not an empty list.
      if (['photo', 'file'].includes(column.columntype)) held.fileData = filesOf(bill, column)
      return { ...column, ...held }
    }),
  }
}

export function historyOf(bill: Bill): FlowEntry[] {
  // Several handlers share the one open entry, their names joined by commas.
  const names = bill.handlers.map(nameOf).join()
  const now = stepOf(bill)
  // The finished steps come first and the open one last, without an end time. Once the bill is
  // over there is no open entry.
  return [
    ...bill.done.map(({ stepname, userno, endtime, dealremark, dealresult }): FlowEntry => ({
      stepname,
      statusname: '已完成',
      dealname: nameOf(userno),
      endtime,
      dealremark,
      dealresult,
    })),
    ...(now
      ? [{ stepname: now.stepname, statusname: '未完成', dealname: names, endtime: null }]
      : []),
  ]
}
