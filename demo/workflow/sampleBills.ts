/*
 * Lays down the sample bills: the flow of each, the step at which it stands, its age and, for
 * some, its handler. plan joins rows written by hand with rows that more repeats from common, and
 * titleOf picks a title by flow and index. Flows and steps are plain strings here, so the types do
 * not catch one that flows.ts lacks.
 */
import type { Customer } from '../utility'

export interface Planned {
  formcode: string
  stepname: string
  /** Since it was taken in. */
  days: number
  /**
   * Undefined in ofTheReader and in more(20), so whoever reads plan has to settle on a handler
   * there.
   */
  handler?: string
  mark?: 'late' | 'warned'
  /** Why it came back to this step. */
  remark?: string
}

/** Reader 1001 has more of them than a list shows at first, in every state. */
const ofTheReader: Planned[] = [
  { formcode: 'XZYH', stepname: '工程施工', days: 21, mark: 'late' },
  { formcode: 'YHBX', stepname: '维修', days: 3, mark: 'warned' },
  { formcode: 'XZYH', stepname: '现场查勘', days: 9, remark: '缺少管线走向照片，请补拍' },
  { formcode: 'YHBX', stepname: '派工', days: 1 },
  { formcode: 'HBSQ', stepname: '换表', days: 2 },
  { formcode: 'GHYH', stepname: '任务领取', days: 1 },
  { formcode: 'BTFY', stepname: '现场处理', days: 2 },
  { formcode: 'SLTZ', stepname: '审批', days: 4 },
  { formcode: 'XZYH', stepname: '查勘设计', days: 6 },
  { formcode: 'XZYH', stepname: '工程验收', days: 30 },
  { formcode: 'XZYH', stepname: '通水', days: 34 },
  { formcode: 'RXGD', stepname: '派单', days: 0 },
  { formcode: 'RXGD', stepname: '接单', days: 0 },
  { formcode: 'RXGD', stepname: '到场', days: 1, mark: 'warned' },
  { formcode: 'RXGD', stepname: '处理', days: 1 },
]

const common: Planned[] = [
  { formcode: 'YHBX', stepname: '维修', days: 1 },
  { formcode: 'HBSQ', stepname: '换表', days: 4 },
  { formcode: 'SLTZ', stepname: '核实', days: 5 },
  { formcode: 'BTFY', stepname: '现场处理', days: 6 },
  { formcode: 'XZYH', stepname: '工程施工', days: 12 },
]

/** The same again and again, a day older each time. */
export const more = (count: number, handler?: string): Planned[] =>
  Array.from({ length: count }, (_, index) => {
    // Index 7 takes common[2], SLTZ with 5 days, and adds floor(7 / 5) = 1, which gives 6 days.
    // The spread makes a new object, so common stays unchanged.
    const planned = common[index % common.length]
    return { ...planned, handler, days: planned.days + Math.floor(index / common.length) }
  })

/**
 * Makes 15 + 20 + 6 + 6 + 4 = 51 bills, of which the first 35 name no handler.
 */
export const plan = [
  ...ofTheReader,
  ...more(20),
  ...more(6, '1002'),
  ...more(6, '1005'),
  ...more(4, '1004'),
]

/**
 * XZYH is left out on purpose of the lookup: titleOf then builds the title from the customer's
 * name.
 */
const titles: Record<string, string[]> = {
  YHBX: ['表后接头漏水', '家中无水，邻居正常', '阀门关不严', '水表不走字'],
  HBSQ: ['水表起雾看不清，申请换表', '水表玻璃破损，申请换表'],
  SLTZ: ['本期水量异常偏高，申请核减', '表后漏水，申请调整水量'],
  GHYH: ['房屋出售过户'],
  BTFY: ['外出半年报停', '装修结束，申请复用'],
  RXGD: ['路面冒水', '水质发黄', '水压偏低'],
  FeePriceChange: ['住宅改为商铺，变更用水性质'],
}

/**
 * The index wraps around: YHBX has four titles, so index 5 gives the second one.
 */
export function titleOf(formcode: string, { clientName }: Customer, index: number): string {
  const known = titles[formcode]
  return known ? known[index % known.length] : `${clientName}用水报装`
}
