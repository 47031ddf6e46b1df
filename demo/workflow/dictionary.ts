import { people } from './people'

/** Every kind of coded value: its caption, then its entries as "code:name". */
const kinds: Record<string, string> = {
  billlevel: '单据级别 0:急 1:高 2:中 3:低',
  billstatus: '单据状态 1:待办 2:在办 3:办结 4:作废',
  handleresult: '处理结果 1:同意 2:退回 3:转派',
  repairtype: '报修类型 1:表前漏水 2:表后漏水 3:水表损坏 4:无水',
  paytype: '缴费方式 1:现金 2:转账 3:扫码',
  credtype: '证件类型 1:身份证 2:营业执照 3:护照',
  verifiertype: '审核类型 1:水量审核 2:照片审核 3:费用审核',
  surveyresult: '查勘结果 1:可施工 2:不可施工',
  surveywork: '施工内容 1:沟槽开挖 2:管道安装 3:路面恢复 4:阀门井砌筑 5:水表安装 6:打压冲洗',
  repairresult: '维修结果 1:已修复 2:需更换水表 3:转管网抢修 4:用户自修',
  stopresult: '处理结果 1:已停水 2:已复水 3:用户不在',
  caliber: '水表口径 15:DN15 20:DN20 25:DN25 40:DN40 50:DN50 80:DN80',
  protype: '工程类型 1:一户一表 2:商业用水 3:消防用水',
  watertype: '用水性质 C01:居民生活用水 C011:居民合表用水 C02:非居民用水 O01:特种行业用水',
  changeway: '换表方式 HX:换新表 BC:不处理 YT:原表退回 KF:开封复用',
  stopclerk: '停水员 1001:陈立国 1004:苏婷 1005:马志强',
  stopreason: '停水原因 1:用户申请 2:欠费停水 3:管道维修',
  stopway: '停水方式 1:关阀 2:锁阀 3:关闸门',
  district: '片区 E:河东 W:河西 N:城北',
}

const staffKinds = ['Tableclerk', 'changeuser', 'copyuser', 'stopwateruser', 'user']

export const workflowDictionary = [
  ...Object.entries(kinds).flatMap(([pan, line]) => {
    const [xm, ...entries] = line.split(' ')
    return entries.map((entry) => {
      const [pam, pav] = entry.split(':')
      return { xm, pan, pam, pav }
    })
  }),
  ...staffKinds.flatMap((pan) =>
    people.map(({ 工号, 用户名 }) => ({ xm: '人员', pan, pam: 工号, pav: 用户名 })),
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

const listed = (line = '') =>
  line
    .split(' ')
    .filter(Boolean)
    .map((entry) => {
      const [code, info] = entry.split(':')
      return { code, info }
    })

export const dynamicList = (name: string) => listed(dynamic[name])
export const listBelow = (value: string) => listed(below[value])
