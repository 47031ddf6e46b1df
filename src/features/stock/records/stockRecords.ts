/*
 * Describes the searchable list of a user's stock bookings in one direction, and the lines that
 * show a single record. Inbound and outbound records name the same things differently, so
 * membersOf picks the member names by type, and the card's head, the search fields, the filters
 * and the link to the record's meters are built from them. Each list keeps its own kinds of
 * booking, which load fills after the first records and the search form reads later.
 */
import type { StockRecord } from '@/api/warehouse'
import { text } from '@/common/stored'
import type { Option } from '@/engines/forms'
import type { List, Searched, SearchField } from '@/engines/lists'
import type { Line } from '@/engines/records'
import { options } from '../booking/booking'
import { RECORD_METERS, sideOf, type SideSettings } from '../booking/sides'

/** The members of a direction's records, whose names begin with it. */
const membersOf = ({ type }: SideSettings) =>
  type === '1'
    ? ({
        id: 'inboundId',
        batch: 'inboundBatch',
        date: 'inboundDate',
        kind: 'inboundType',
      } as const)
    : ({
        id: 'outboundId',
        batch: 'outboundBatch',
        date: 'outboundDate',
        kind: 'outboundType',
      } as const)

/** What a record's card has at its head. */
export function headOf(side: SideSettings, record: StockRecord) {
  const { batch, date } = membersOf(side)
  // Ten characters keep the day: "2024-01-05 09:05:07" becomes "2024-01-05".
  return { batch: text(record[batch]), date: text(record[date]).slice(0, 10) }
}

/** The user's own bookings in one direction. */
export function stockRecords(side: SideSettings): List<StockRecord> {
  const { type, word, requests } = side
  const { id, date, kind } = membersOf(side)
  // load replaces this array, so the search field gets a function that reads it afresh instead of
  // the array itself.
  let kinds: Option[] = []
  const fields: SearchField[] = [
    { name: id, label: `${word}批次` },
    { name: date, label: `${word}时间`, kind: 'date' },
    { name: kind, label: `${word}类型`, options: () => kinds },
    ...(type === '1' ? [{ name: 'contractNo', label: '合同编号' }] : []),
  ]

  // The order of the spreads matters: empty entries come first, so that what was searched
  // overwrites them. Without a search, inbound gives inboundId, inboundType, contractNo and
  // inboundDateStart, all empty.
  function filtersFor(searched: Searched = {}): Record<string, string> {
    // The kind in this filter is the field's own and hides the member name of the same name
    // outside.
    const typed = fields.filter(({ kind }) => kind !== 'date').map(({ name }) => [name, ''])
    // Finds nothing until the kinds are loaded; the filters then go without the text of the chosen
    // kind.
    const chosen = kinds.find(({ value }) => value === searched[kind])
    return {
      ...Object.fromEntries(typed),
      [`${date}Start`]: '',
      ...searched,
      ...(searched[date] && { [`${date}Text`]: searched[date] }),
      ...(chosen && { [`${kind}Text`]: chosen.text }),
    }
  }

  return {
    async load({ searched }) {
      const { records } = await requests.records(filtersFor(searched))
      // Asked for after the records and kept once there. A failure leaves the list empty, so the
      // records still show and the next load tries again.
      if (!kinds.length) {
        kinds = await options(type === '1' ? 'hv_inttype' : 'hv_outtype').catch(() => [])
      }
      return { rows: records }
    },
    loads: 'opened',
    search: { opener: '高级搜索', button: '确定', beginsEmpty: true, fields },
    opens: (record) => ({ page: RECORD_METERS, query: { type, boundId: text(record[id]) } }),
  }
}

/**
 * '1' is inbound and '0' outbound, as in membersOf. The outbound date goes through headOf, so that
 * it is cut to the day just as on the card.
 */
export const detailLines: Record<SideSettings['type'], readonly Line<StockRecord>[]> = {
  '1': [
    { label: '入库类型', shows: 'inboundTypeText' },
    { label: '入库数量', shows: 'quantity' },
    { label: '入库经手人', shows: 'handleKeeperText' },
    { label: '库存点位', shows: 'warehouseText' },
    { label: '仓库保管员', shows: 'warehouseKeeperText' },
    { label: '合同编号', shows: 'contractNo' },
    { label: '采购单位', shows: 'purchaseUnitText' },
    { label: '水表用途', shows: 'meterUsage' },
    { label: '备注', shows: 'remark' },
  ],
  '0': [
    { label: '出库批次', shows: 'outboundBatch' },
    { label: '出库日期', shows: (record) => headOf(sideOf('0'), record).date },
    { label: '出库类型', shows: 'outboundTypeText' },
    { label: '出库数量', shows: 'quantity' },
    { label: '出库经手人', shows: 'handleKeeperText' },
    { label: '接收单位', shows: 'useUnitText' },
    { label: '仓库保管员', shows: 'warehouseKeeperText' },
    { label: '合同编号', shows: 'contractNos' },
    { label: '水表用途', shows: 'meterUsage' },
    { label: '备注', shows: 'remark' },
  ],
}
