/*
 * Unpacks the compact table of coded values once, when the module loads, into flat entries that
 * all lookups share. `dictionary` hands out whole kinds, while `entryOf` finds a single entry and
 * `coded` writes it as task rows need it. The entries themselves are returned, not copies, so a
 * caller that changed one would change it for everybody.
 */
import type { DictionaryEntry } from '../../src/common/dictionary'

/** Every kind of coded value: its caption, then its entries as "code:name". */
const kinds: Record<string, string> = {
  sfdj: '水费单价 C01:3.15 C011:3.35 C02:4.60 O01:16.80 J1:3.15 J2:4.11 J3:6.99',
  cardlocation: '水表位置 1:厨房 2:卫生间 3:楼道管井 4:户外表井 5:地下室 6:绿化带内 7:门前左侧',
  checkManner: '查抄方式 1:现场抄见 2:远传核对 3:用户自报 4:估抄',
  waterstatusgc: '估抄状态 2:估抄 3:门锁 4:埋压',
  installmode: '安装方式 1:明装 2:暗装 3:立管 4:井下',
  ysxz: '用水性质 1:居民 2:非居民 3:特种行业 4:临时施工',
  startcopyrange: '开始抄表距离 300:开始抄表距离',
  copyrange: '抄表范围 500:抄表范围',
  clerktype: '拆表类型 1:销户拆表 2:拆迁拆表 3:故障拆表 4:欠费拆表',
  cbtype: '抄表类型 1:正常抄表 4:复核 5:复抄',
  tsyy: '停水原因 0:未报停 1:用户申请 2:欠费停水 3:拆迁 4:长期无人',
  waterstatus:
    '用水状态 1:正常 2:估抄 3:门锁 4:埋压 5:污水 6:打不开井盖 7:盘污 8:圈占 9:井内埋压 10:倒转 11:表停 12:表坏 13:漏水 14:倒装 15:倒流',
  factory: '水表厂家 1:江岸仪表厂 2:恒流水表 3:清源智能 4:北川计量',
  model: '水表型号 1:LXS-15E 2:LXS-20E 3:LXS-25E 4:WPH-50 5:NB-15',
  metertype: '水表类型 1:旋翼机械表 2:光电直读表 3:无线远传表 4:超声波表 5:IC卡表',
  caliber: '水表口径 15:DN15 20:DN20 25:DN25 40:DN40 50:DN50 80:DN80 100:DN100 150:DN150',
  maintaintype: '维护类型 1:表前漏水 2:表后漏水 3:水表损坏 4:井盖缺失 5:无水 6:水压低',
  watertype: '用水类别 C01:居民生活用水 C011:居民合表用水 C02:非居民用水 O01:特种行业用水',
  accounttype: '账户类型 1:个人 2:单位 3:代扣',
  cailberstate: '口径情况 1:相符 2:不符',
  meterstate: '表身号状态 1:可见 2:部分可见 3:不可见',
  putmeterway: '挂表方式 1:水平 2:垂直 3:倾斜',
  otherproblen: '其他问题 0:无 1:井盖破损 2:井内积水 3:阀门锈死 4:表位被占',
  surveymeter: '普查类型 1:年度普查 2:专项普查 3:回退重查',
  watertypez: '用水类别 C01:居民生活用水 C02:非居民用水 O01:特种行业用水',
  inttype: '入库类型 1:新购入库 2:拆回入库 3:调拨入库',
  outtype: '出库类型 1:安装领用 2:换表领用 3:报废出库',
  storeid: '仓库 1:城东表库 2:河西表库 3:总库',
  rtableway: '拆表方式 1:卸表 2:现场封存 3:丢失 9:不处理',
  changetabletype: '换表类型 1:周期换表 2:故障换表 3:扩径换表 4:智能改造 FZ:复装 FJ:复检 KF:开封',
  tableclerk: '换表人员 1005:马志强 1006:刘大勇 1007:孙海涛',
  cardstatus: '用户状态 01:正常 02:新装 03:报停 04:换表 05:归零 06:销户',
  feespecialtype: '特殊费用类型 1:漏水减免 2:水量调整 3:违约金减免',
  changetablemodel: '换表方式 HX:换新表 BC:不处理 YT:原表退回 KF:开封复用 FZ:复装',
  rtableway1: '旧表处理 1:回收 2:报废 3:送检',
  stopwateruser: '停水人员 1004:苏婷 1005:马志强',
  wellstatus: '井状态 1:完好 2:破损 3:积水 4:掩埋',
  copyarea: '抄表区域 01:河东片区 02:河西片区 03:城北片区',
  userstate: '用户状态 01:正常 02:新装 03:报停 06:销户',
  userstatus: '户内状态 1:常住 2:空置 3:出租 4:装修',
  cardtype: '用户类型 1:居民户 2:商户 3:机关事业 4:工业企业 5:低保户',
  yesno2: '是否 1:是 2:否',
  gwmaintaintype: '管网报修类型 1:爆管 2:暗漏 3:阀门故障',
  matermaintaintype: '水表报修类型 1:表停 2:表坏 3:表漏 4:远传无信号',
  hang_method: '普查挂表方式 墙表:墙表 地表:地表 表箱:集中表箱 管井:管井挂表',
  metercondition: '表身号情况 相符:相符 不相符:不相符 看不清:看不清',
  calibercondition: '普查口径情况 相符:相符 不相符:不相符',
  runcondition: '运行情况 无:无 停走:停走 倒走:倒走 空转:空转 水量异常:水量异常 有表无户:有表无户',
  secondflate: '二次加压 0:无 1:有',
  ifelse: '汉字是否 是:是 否:否',
  calcreson: '驳回原因 1:照片不清 2:信息不全 3:读数有误',
  tranmode: '远传方式 1:无 2:NB-IoT 3:LoRa 4:集中器',
  copyuser: '抄表员 1001:陈立国 1002:周晓梅 1003:何建平',
  valueMold: '阀门类型 1:闸阀 2:蝶阀 3:球阀 4:锁闭阀',
  linkWay: '连接方式 1:法兰 2:丝扣 3:沟槽',
  valueList: '阀门材质 1:铜 2:铸铁 3:不锈钢',
  valueState: '阀门状态 1:开启 2:关闭 3:损坏',
  valuepitMold: '阀井类型 1:砖砌 2:混凝土 3:成品井',
  verifiertype: '审核类型 1:水量审核 2:照片审核 3:费用审核',
  violationswater: '违章用水 1:无 2:私接 3:绕表 4:转供水',
  waterqualityproblem: '水质问题 1:无 2:浑浊 3:异味',
  waterpressure: '水压 1:正常 2:偏低 3:偏高',
  totalbrake: '总闸 1:完好 2:损坏 3:无',
  pushovervalve: '推拉阀 1:完好 2:损坏 3:无',
  meterwelltype: '表井类型 1:砖井 2:塑料井 3:铸铁箱',
  sealstate: '铅封状态 1:完好 2:缺失 3:破坏',
  meterwellcondition: '表井情况 1:完好 2:需清理 3:需维修',
  partitionname1: '一级分区 1:河东 2:河西',
  partitionname2: '二级分区 11:青石巷片 12:河东路片 21:城北片',
  partitionname3: '三级分区 111:青石巷北 112:青石巷南 121:河东路东',
  sbxz: '水表性质 1:普通表 2:总表 3:分表 4:考核表',
  credtype: '证件类型 身份证:身份证 营业执照:营业执照 护照:护照 机构代码证:机构代码证',
  surveyfactory: '厂家 1:江岸仪表厂 2:恒流水表 3:清源智能 4:北川计量',
  surveytranmode: '传输方式 1:无 2:NB-IoT 3:LoRa 4:集中器',
  surveyarea: '片区 01:河东片区 02:河西片区 03:城北片区',
  stopway: '停水方式 1:关阀 2:锁阀 3:关闸门',
}

/** Kinds that nobody asks for: they come along with another one. */
const companions: Record<string, string> = {
  tsyy: 'stopway',
  factory: 'surveyfactory',
  tranmode: 'surveytranmode',
  copyarea: 'surveyarea',
}

/**
 * The key of a line becomes `pan` and its first word the caption `xm`, repeated on every entry.
 * The line of `waterpressure` gives three entries, the first with `pam` "1", `pav` "正常" and `xm`
 * "水压".
 */
const entries: DictionaryEntry[] = Object.entries(kinds).flatMap(([pan, line]) => {
  // Spaces part the entries, so neither a caption nor a name may contain one.
  const [xm, ...coded] = line.split(' ')
  return coded.map((entry) => {
    // Codes stay text, which keeps the zero of "01". Anything after a second colon would be lost.
    const [pam, pav] = entry.split(':')
    return { pan, pam, pav, xm }
  })
})

/**
 * The result follows the order of the table, not that of `wanted`. A kind asked for twice comes
 * once, and an unknown kind adds nothing.
 */
export function dictionary(wanted: readonly string[]): DictionaryEntry[] {
  // Asking for `tsyy` brings `stopway` along. A kind without a companion adds undefined here,
  // which matches no entry. The local name hides the table of the same name.
  const kinds = wanted.flatMap((kind) => [kind, companions[kind]])
  return entries.filter((entry) => kinds.includes(entry.pan))
}

/** The entry that a code, a name or "code:name" means. */
export function entryOf(kind: string, value: unknown): DictionaryEntry | undefined {
  // Numbers are welcome: 15 finds the caliber "15". Null and undefined become an empty text, which
  // no entry has.
  const text = String(value ?? '')
  // The kind must match too, since codes such as "1" recur in many kinds. For `cardstatus`, "01",
  // "正常" and "01:正常" all find the same entry, but "1" finds none because texts are compared whole.
  return entries.find(
    ({ pan, pam, pav }) => pan === kind && [pam, pav, `${pam}:${pav}`].includes(text),
  )
}

/** "code:name", as task rows carry it. */
export function coded(kind: string, code: string): string {
  // As the lookup also takes names and finished pairs, "C01:居民生活用水" comes back unchanged and
  // coding twice does no harm. A code that the kind lacks is returned bare, without a colon.
  const entry = entryOf(kind, code)
  return entry ? `${entry.pam}:${entry.pav}` : code
}
