/*
 * Holds the coded values behind the selects as compact lines of text and parses them into entries.
 * The general kinds and the staff lists are expanded once, on loading, into `workflowDictionary`,
 * which the routes filter by `pan`. Lists fetched when a field opens, and those that depend on a
 * choice above, stay as text and are parsed by `listed` at each request.
 */
import type { ColumnChoice } from '../../src/api/billForms'
import type { DictionaryEntry } from '../../src/common/dictionary'
import { people } from './people'

/** Every kind of coded value: its caption, then its entries as "code:name". */
const kinds: Record<string, string> = {
  billlevel: '单据级别 0:急 1:高 2:中 3:低',
  billstatus: '单据状态 1:待办 2:在办 3:办结 4:作废',
  handleresult: '处理结果 1:同意 2:退回 3:转派',
  repairtype: '报修类型 1:表前漏水 2:表后漏水 3:水表损坏 4:无水',
  paytype: '缴费方式 1:现金 2:转账 3:扫码',
  credtype: '证件类型 1:身份证 2:营业执照 3:护照',
  verifiertype: '业务类型 1:单据延期 2:单据暂停 3:强制结束 4:单据恢复 7:批表审批',
  surveyresult: '查勘结果 1:可施工 2:不可施工',
  surveywork: '施工内容 1:沟槽开挖 2:管道安装 3:路面恢复 4:阀门井砌筑 5:水表安装 6:打压冲洗',
  repairresult: '维修结果 1:已修复 2:需更换水表 3:转管网抢修 4:用户自修',
  stopresult: '处理结果 1:已停水 2:已复水 3:用户不在',
  caliber: '水表口径 15:DN15 20:DN20 25:DN25 40:DN40 50:DN50 80:DN80',
  factory: '水表厂家 1:江岸仪表厂 2:恒流水表 3:清源智能 4:北川计量',
  model: '水表型号 1:LXS-15E 2:LXS-20E 3:LXS-25E 4:WPH-50 5:NB-15',
  metertype: '水表类型 1:旋翼机械表 2:光电直读表 3:无线远传表 4:超声波表 5:IC卡表',
  surveyitem: '查勘内容 1:接水点 2:管线走向 3:表位 4:水压',
  surveyverdict: '查勘结论 1:具备条件 2:需整改 3:不具备条件',
  waterclass: '用水类别 1:居民生活 2:非居民 3:特种行业 4:消防',
  deptcombox: '部门 D1:工程管理科 D2:表务安装队 D3:营业厅',
  checkitem: '验收项目 1:管道 2:水表 3:阀门井 4:水压试验',
  checkresult: '验收结论 1:合格 2:整改后合格 3:不合格',
  unituser: '施工单位 U1:河东安装公司 U2:青石管道工程队 U3:表务安装队',
  corsituat: '响应情况 1:按时响应 2:延迟响应 3:未响应',
  fsssesinfodata: `短信模板
    1:<hostusername>您好，您的工程<engName>（<projectaddress>）已具备接水条件，将于近日接线通水。
    2:<hostusername>您好，施工人员将于近日进场施工，工程编号<engName>，地址<projectaddress>。
    3:<hostusername>您好，您的用水工程<engName>已完工，感谢您的配合。`,
  protype: '工程类型 1:一户一表 2:商业用水 3:消防用水',
  watertype: '用水性质 C01:居民生活用水 C011:居民合表用水 C02:非居民用水 O01:特种行业用水',
  changeway: '换表方式 HX:换新表 BC:不处理 YT:原表退回 KF:开封复用',
  stopclerk: '停水员 1001:陈立国 1004:苏婷 1005:马志强',
  stopreason: '停水原因 1:用户申请 2:欠费停水 3:管道维修',
  stopway: '停水方式 1:关阀 2:锁阀 3:关闸门',
  district: '片区 E:河东 W:河西 N:城北',
}

/** Lists of the staff, each with its caption. */
const staffKinds = {
  Tableclerk: '表务员',
  changeuser: '换表员',
  copyuser: '抄表员',
  stopwateruser: '停水人员',
  user: '人员',
  pblman: '查勘人员',
  bookman: '操作人员',
}

/**
 * Each staff list holds all of `people`; only the caption and the name of the list differ.
 */
export const workflowDictionary = [
  ...Object.entries(kinds).flatMap(([pan, line]) => {
    // The first word is the caption, the rest are entries. Splitting at any whitespace lets a kind
    // run over several lines, but no caption or name may contain a space.
    const [xm, ...entries] = line.split(/\s+/)
    return entries.map((entry): DictionaryEntry => {
      // For `billlevel`, '0:急' becomes `pam` '0' and `pav` 急 under the caption 单据级别. A second
      // ASCII colon would cut the name short; the full-width one does no harm.
      const [pam, pav] = entry.split(':')
      return { xm, pan, pam, pav }
    })
  }),
  ...Object.entries(staffKinds).flatMap(([pan, xm]) =>
    people.map(({ 工号, 用户名 }): DictionaryEntry => ({ xm, pan, pam: 工号, pav: 用户名 })),
  ),
]

/** Lists that are asked for when a field is opened. */
const dynamic: Record<string, string> = {
  buildteam: 'T1:河东施工一班 T2:河东施工二班 T3:管网维修班',
  repairpart: 'P1:接头 P2:阀门 P3:水表 P4:胶垫',
}

/** By the field above and what is chosen there. */
const below: Record<string, string> = {
  E: 'E1:河东街道 E2:学府路街道',
  W: 'W1:河西街道 W2:老街街道',
  N: 'N1:园区街道',
  E1: 'E11:青石巷 E12:河东路 E13:粮站弄',
  E2: 'E21:学府路',
  W1: 'W11:滨河路',
  W2: 'W21:老街',
  N1: 'N11:园区北路',
}

/**
 * A name without a list arrives as undefined and falls back to ''. Splitting that leaves one empty
 * part, which the filter removes, so the answer is an empty list and not an error.
 */
const listed = (line = '') =>
  line
    .split(' ')
    .filter(Boolean)
    .map((entry): ColumnChoice => {
      const [code, info] = entry.split(':')
      return { code, info }
    })

export const dynamicList = (name: string) => listed(dynamic[name])
/**
 * One level at a time: 'E' gives E1 and E2, 'E1' gives the lanes E11 to E13, and 'E11' gives
 * nothing, which ends the cascade.
 */
export const listBelow = (value: string) => listed(below[value])
