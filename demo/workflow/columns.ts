/*
 * Defines the columns that bills show and ask for. `column` builds one that can be filled in,
 * `fixed` a read-only one and `hidden` a read-only one that isn't displayed; the tables below are
 * made of these. `columnsOf` assembles the form for a step, `filledColumns` the entries of the
 * steps before it, and `applicationColumns` the form of a new bill. Routes use the flags `isrd`
 * and `isblank` to decide what to store and what to insist on.
 */
import type { BillColumn, NewBillColumn } from '../../src/api/bills'
import type { Customer } from '../utility'
import { flows, isInstallation, type Flow } from './flows'

/**
 * A column without its content: the value fields are left out here, and the rest must all be
 * present.
 */
export type Column = Required<Omit<BillColumn, 'columnValue' | 'cascadeColumnValue' | 'fileData'>>

/** `*` after the caption: must be filled in. */
function column(columncode: string, caption: string, columntype = 'text', datarule = ''): Column {
  // '户号*' becomes the name 户号 with `isblank` '1', while '地址' keeps its name and gets '0'. Despite
  // its name, '1' means that the column may not be left blank.
  const columnname = caption.replace('*', '')
  const isblank = caption.endsWith('*') ? '1' : '0'
  return {
    columncode,
    columnname,
    columntype,
    datarule,
    isblank,
    isrd: '0',
    ishidden: '0',
    defaultvalue: null,
  }
}

/**
 * `isrd` '1' makes a column read-only. Both submitting and deciding take only columns with '0', so
 * a value sent for a fixed one is ignored.
 */
const fixed = (...given: Parameters<typeof column>): Column => ({ ...column(...given), isrd: '1' })
/**
 * Hidden columns are read-only too. They carry information to the form, such as `showback`, and
 * are not stored from what it sends.
 */
const hidden = (code: string, caption: string, defaultvalue: string | null = null): Column => ({
  ...fixed(code, caption),
  ishidden: '1',
  defaultvalue,
})

/** What everybody who has the bill can see. */
const about = [
  fixed('hostusername', '业主名称'),
  fixed('projectaddress', '工程地址'),
  fixed('mobileno', '联系电话', 'phone'),
  fixed('cardno', '户号'),
  fixed('applydate', '申请日期', 'date'),
  fixed('reason', '申请原因', 'textarea'),
  hidden('lon', '经度'),
  hidden('lat', '纬度'),
  hidden('source', '反应来源', '营业厅'),
]
/**
 * Added by `columnsOf` for installation flows only.
 */
const ofInstallation = [
  fixed('protype', '工程类型', 'select', 'protype'),
  fixed('scenepic', '现场照片', 'photo'),
  fixed('docs', '报装资料', 'file'),
]
/**
 * Added by `columnsOf` only for flow RXGD.
 */
const limits = [
  fixed('presentlimit', '到场时限', 'dates'),
  fixed('completelimit', '完成时限', 'dates'),
  fixed('place', '现场经纬度'),
]

/** What has to be filled in at a step. */
const entries: Record<string, Column[]> = {
  // Every kind of column that the engine knows.
  现场查勘: [
    column('surveyresult', '查勘结果*', 'select', 'surveyresult'),
    column('metercaliber', '水表口径*', 'select', 'caliber'),
    column('surveywork', '施工内容*', 'dbleselect', 'surveywork'),
    column('surveydate', '查勘日期*', 'date'),
    column('builddate', '预约施工时间', 'dates'),
    column('totalmeter', '总表表身号'),
    column('pipelength', '管道长度*', 'number'),
    column('sitephone', '现场联系手机*', 'phone'),
    column('email', '电子邮箱', 'email'),
    column('district', '片区', 'select', 'district'),
    column('street', '街道', 'cascade', 'district-street'),
    column('lane', '巷弄', 'cascade', 'street-lane'),
    column('buildteam', '施工班组', 'select', 'buildteam'),
    column('surveyor', '查勘人', 'select', 'user'),
    column('watersource', '接水点位置', 'longtext'),
    column('drawingno', '图纸编号', 'textbutton'),
    column('sitepoint', '现场经纬度'),
    column('sitenote', '现场说明', 'textarea'),
    column('costtable', '造价明细', 'form'),
    column('routepic', '管线走向照片*', 'photo'),
  ],
  查勘设计: [
    column('designnote', '设计说明*', 'textarea'),
    column('designfile', '设计图纸', 'file'),
  ],
  工程施工: [column('buildstart', '开工日期', 'date'), column('buildnote', '施工说明', 'textarea')],
  通水: [column('opendate', '通水日期*', 'date')],
  维修: [
    column('repairresult', '维修结果*', 'select', 'repairresult'),
    column('repairparts', '更换配件', 'dbleselect', 'repairpart'),
    column('repairtime', '完成时间*', 'dates'),
    column('repairnote', '维修说明', 'textarea'),
    column('repairpic', '维修照片*', 'photo'),
  ],
  换表: [
    column('newmeterno', '新表表身号*'),
    column('newdegree', '新表起度*', 'number'),
    column('changer', '换表人员', 'select', 'changeuser'),
    column('changepic', '换表照片', 'photo'),
  ],
  核实: [
    column('checkedwater', '核实水量*', 'number'),
    column('checknote', '核实说明', 'textarea'),
  ],
  现场处理: [
    column('stopresult', '处理结果*', 'select', 'stopresult'),
    column('stopdegree', '水表读数*', 'number'),
  ],
  到场: [column('arrivepoint', '到场经纬度')],
  处理: [column('handlenote', '处理说明*', 'textarea'), column('handlepic', '处理照片*', 'photo')],
}

/**
 * The general columns come first and the step's own last. An installation at 通水 gets nine from
 * `about`, three from `ofInstallation`, `showback` and `opendate`, fourteen in all. A step without
 * an entry adds nothing, so step names must match the keys of `entries` exactly.
 */
export function columnsOf(flow: Flow, stepname: string): Column[] {
  return [
    ...about,
    ...(isInstallation(flow) ? ofInstallation : []),
    ...(flow.formcode === 'RXGD' ? limits : []),
    // A bill that a colleague has called for can't go back.
    hidden('showback', '是否显示退回按钮', stepname === '通水' ? '0' : '1'),
    ...(entries[stepname] ?? []),
  ]
}

/** All that the steps before have filled in, for one who reads the bill. */
export function filledColumns(flow: Flow, stepname: string): Column[] {
  const place = flow.stepname.findIndex((step) => step.stepname === stepname)
  // The slice ends before the current step, whose columns are still to be filled in. Each column
  // is copied before it becomes read-only, because the objects in `entries` are shared by all
  // bills and `columnsOf` needs them to stay editable.
  return flow.stepname
    .slice(0, place)
    .flatMap((step) => entries[step.stepname] ?? [])
    .map((one) => ({ ...one, isrd: '1' }))
}

/**
 * Spread over `newwatertype` for a price change, so the choices travel with the column, as code
 * and name.
 */
const waterTypes: Partial<NewBillColumn> = {
  data: { C01: '居民生活用水', C02: '非居民用水', O01: '特种行业用水' },
}

/** What a new bill asks for; its select brings its own names. */
export const applicationColumns = (formcode: string): NewBillColumn[] => [
  column('cardno', '户号*'),
  fixed('hostusername', '户名'),
  fixed('projectaddress', '地址'),
  column('mobileno', '联系电话*', 'phone'),
  column('applydate', '申请日期', 'date'),
  ...(formcode === 'FeePriceChange'
    ? [
        fixed('oldwatertype', '原用水性质', 'select', 'watertype'),
        { ...column('newwatertype', '新用水性质*', 'select', 'watertype'), ...waterTypes },
      ]
    : []),
  column('reason', '申请原因*', 'textarea'),
  column('proof', '证明材料', 'photo'),
]

/** What the engine knows of a customer, by the codes of those columns. */
export function knownOf(customer: Customer): Record<string, string | null> {
  // The keys must equal the column codes in `applicationColumns`, as '/getGridInfo' joins the two
  // by them. The water type is cut at the colon: 'C02:非居民用水' gives 'C02', the code that the select
  // works with. The phone falls back to `linkPhone` when there is no mobile number.
  const { clientId, clientName, address, mobileNo, linkPhone, waterType } = customer
  return {
    cardno: String(clientId),
    hostusername: String(clientName),
    projectaddress: String(address),
    mobileno: String(mobileNo ?? linkPhone),
    oldwatertype: String(waterType).split(':')[0],
  }
}

/**
 * Gives undefined for an unknown code; the routes for new bills turn that into a refusal.
 */
export const flowOf = (formcode: string) => flows.find((flow) => flow.formcode === formcode)
