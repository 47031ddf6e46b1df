import type { TableName } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { distance, type Fix } from '@/platform/location'
import type { CardContent } from './card'
import { contains } from './query'
import type { Condition, ListRow } from './taskList'

export interface NearbyRow extends ListRow {
  metres: number
}

export interface NearbySearch {
  clientId: string
  address: string
  /** Metres, as typed. */
  reach: string
}

const TABLE: TableName = 'tb_task'
const tabs = [
  { where: 'finished is not 1', order: 'rowid', limit: 50 },
  { where: 'finished is 1', order: 'thisCopyDate desc', limit: -1 },
]

/** Where the reader last stood at the meter; until somebody has read it, where the meter is said to be. */
const POINT = `case when instr(gpspoint, ',') then gpspoint else basicgpspoint end`

async function select(
  { sql, values = [] }: Condition,
  order = 'rowid',
  limit = -1,
): Promise<ListRow[]> {
  return selectSql<ListRow>(
    `select clientId, clientName, sheetNo, meterNo, address, ${POINT} as gpspoint from ${TABLE}
      where ${sql} order by ${order} limit ?`,
    'smartphone',
    [...values, limit],
  )
}

/** The rows whose meter lies within reach, in the order in which they came. */
function within(
  rows: ListRow[],
  here: Fix,
  reach: string,
  { wholeMetres = true } = {},
): NearbyRow[] {
  return rows.flatMap((row) => {
    const [longitude, latitude] = text(row.gpspoint).split(',').map(Number)
    const metres = distance({ longitude, latitude }, here)
    return (wholeMetres ? Math.trunc(metres) : metres) <= Number(reach) ? [{ ...row, metres }] : []
  })
}

/** Meters near the phone that are still to be read (tab 0) or were read (tab 1). */
export async function nearbyMeters(tab: number, here: Fix, reach: string): Promise<NearbyRow[]> {
  const { where, order, limit } = tabs[tab]
  return within(await select({ sql: where }, order, limit), here, reach)
}

/** The same among all rows, narrowed by the account number or else by the address. */
export async function searchNearby(
  tab: number,
  here: Fix,
  { clientId, address, reach }: NearbySearch,
): Promise<NearbyRow[]> {
  const narrowed = clientId
    ? contains('clientId', clientId)
    : address
      ? contains('address', address)
      : undefined
  const { sql, values } = narrowed ?? { sql: 'true' }
  const rows = await select({ sql: `${tabs[tab].where} and ${sql}`, values })
  return within(rows, here, reach, { wholeMetres: !narrowed })
}

export const nearbyCard = (row: NearbyRow): CardContent => ({
  name: text(row.clientName),
  lines: [
    { label: '地\u2003址：', value: text(row.address), wide: true },
    { label: '户\u2003号：', value: text(row.clientId) },
    { label: '距离：', value: `${row.metres.toFixed(2)}米`, strong: true },
    { label: '表身号：', value: text(row.meterNo) },
  ],
})
