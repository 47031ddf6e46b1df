/*
 * Turns compact "code:name" strings into the options of the booking forms, and codes back into
 * names for meters and orders. It also holds the contracts that meters refer to.
 */
import type { WarehouseChoice, Contract } from '../../src/api/warehouse'

interface Option extends WarehouseChoice {
  code: string
}

/** The choices of the booking forms, each list as "code:name". */
const lists: Record<string, string> = {
  hv_wateruses: '1:居民生活 2:非居民 3:消防 4:绿化',
  hv_inttype: '1:新购入库 2:拆回入库 3:调拨入库',
  hv_outtype: '1:报装领用 2:换表领用 3:报废出库 4:工单捆绑领用',
  hv_inHandleKeeper: '881001:陈立国 881005:马志强',
  hv_outHandleKeeper: '881001:陈立国 881004:苏婷 881005:马志强',
  hv_storetype: '1:城东表库 2:河西表库 3:总库',
  storekeeper: '701:刘桂芳 702:孙海涛',
  hv_receivingUnit: '1:表务安装队 2:城东营业所 3:河西营业所',
  meterFactoryConvert: '1:青石水表厂 2:江岸仪表厂 3:清源智能',
  meterTypeConvert: '1:机械水表 2:远传水表 3:超声波水表',
  meterCaliberConvert:
    '15:DN15 20:DN20 25:DN25 40:DN40 50:DN50 65:DN65 100:DN100 125:DN125 250:DN250 300:DN300',
}

/**
 * An unknown list gives no options. Entries are split at spaces and then at the colon, so a name
 * can hold neither.
 */
export const optionsOf = (list: string): Option[] =>
  (lists[list]?.split(' ') ?? []).map((entry): Option => {
    const [code, info] = entry.split(':')
    return { info, code }
  })

/** The names of one or several codes: "1,2" -> "居民生活,非居民". */
export function nameOf(list: string, codes: unknown): string {
  // Null or undefined becomes an empty text, which matches no code. Names come in the order of the
  // list: "2,1" gives the same as "1,2", and unknown codes vanish.
  const chosen = String(codes ?? '').split(',')
  const names = optionsOf(list).filter(({ code }) => chosen.includes(code))
  return names.map(({ info }) => info).join(',')
}

/**
 * Deliveries point to these by position, so a new contract belongs at the end.
 */
export const contracts: Contract[] = [
  { id: 5018, contractNo: 'HT-2026-018', purchaseUnitText: '物资采购部' },
  { id: 5021, contractNo: 'HT-2026-021', purchaseUnitText: '物资采购部' },
  { id: 5033, contractNo: 'HT-2026-033', purchaseUnitText: '二次供水公司' },
]
