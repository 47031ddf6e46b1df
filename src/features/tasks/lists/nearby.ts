/*
 * Lists the meters near the phone. metersNear takes the unread or read tasks from the database and
 * then, in memory, keeps those within reach; nearbyMeters wraps it as a list for the engine, gets
 * the phone's position and supplies search fields and cards. Distance isn't part of the SQL, so a
 * row limit there would lose near meters that stand far down the table.
 */
import { all, contains, type Condition } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { Problem } from '@/common/problemText'
import { text } from '@/common/stored'
import { ownTasks } from '@/common/tasks'
import { checkOpenGPSServiceByAndroid } from '@/common/util'
import { waitForPoint } from '@/common/waitForPoint'
import type { List, ListRow, Searched } from '@/engines/lists'
import { taskQuery } from '@/features/reading'
import { distance, type Fix } from '@/platform/location'

export interface NearbyRow extends ListRow {
  metres: number
}

type Name = 'clientId' | 'address' | 'reach'

const TABLE = 'tb_task'
/**
 * The first condition also takes a finished of null as unread; with <> such a task would be in
 * neither tab.
 */
const tabs = [
  { where: 'finished is not 1', order: 'rowid' },
  { where: 'finished is 1', order: 'thisCopyDate desc' },
]
const start: Searched<Name> = { reach: '100' }

/** Where the reader last stood at the meter; until somebody has read it, where the meter is said to be. */
const POINT = `case when instr(gpspoint, ',') then gpspoint else basicgpspoint end`

/**
 * The order goes into the SQL as it stands, so it must be a constant; typed text goes through
 * values.
 */
async function select(condition: Condition, order = 'rowid'): Promise<ListRow[]> {
  const { sql, values } = all(condition, ownTasks(TABLE))
  return selectSql<ListRow>(
    `select clientId, clientName, sheetNo, copyId, meterNo, address, ${POINT} as gpspoint from ${TABLE}
      where ${sql} order by ${order}`,
    'smartphone',
    values,
  )
}

/** The rows whose meter lies within reach, in the order in which they came. */
function within(
  rows: ListRow[],
  here: Fix,
  reach: string | undefined,
  { wholeMetres = true } = {},
): NearbyRow[] {
  return rows.flatMap((row) => {
    const [longitude, latitude] = text(row.gpspoint).split(',').map(Number)
    const metres = distance({ longitude, latitude }, here)
    // A distance or reach that is NaN fails the comparison, and the row drops out. Cutting lets
    // 100.08 m pass a reach of 100, while the row keeps the full 100.08.
    return (wholeMetres ? Math.trunc(metres) : metres) <= Number(reach) ? [{ ...row, metres }] : []
  })
}

/** Meters near the phone that are still to be read (tab 0) or were read (tab 1). */
export async function metersNear(
  here: Fix,
  tab: number,
  searched?: Searched<Name>,
): Promise<NearbyRow[]> {
  const { where, order } = tabs[tab]
  if (!searched) return within(await select({ sql: where }, order), here, start.reach)
  const { clientId, address, reach = '0' } = searched
  // A clientId goes before an address: with both typed, the address is ignored.
  const narrowed = clientId
    ? contains('clientId', clientId)
    : address
      ? contains('address', address)
      : undefined
  const rows = await select(all(where, narrowed ?? 'true'))
  return within(rows, here, reach, { wholeMetres: !narrowed })
}

/** The meters around the phone: those still to be read, and those that were. */
export function nearbyMeters(): List<NearbyRow, Name> {
  /** One fix serves the whole visit. */
  let here: Promise<Fix | undefined> | undefined

  // The promise is kept rather than the fix, so loads that overlap share one wait. When it brings
  // no fix it is forgotten, and the next load asks again.
  async function locate(): Promise<Fix> {
    here ??= checkOpenGPSServiceByAndroid().then((isOff) => (isOff ? undefined : waitForPoint()))
    const fix = await here
    if (fix) return fix
    here = undefined
    throw new Problem('定位失败，请重试')
  }

  return {
    tabs: ['未抄表用户', '已抄表用户'],
    readsAhead: true,
    search: {
      fields: [
        { name: 'clientId', label: '户\u2003\u2003号：', kind: 'number' },
        { name: 'address', label: '地\u2003\u2003址：' },
        {
          name: 'reach',
          label: '距\u2003\u2003离：',
          placeholder: '请输入距附近的范围',
          kind: 'number',
        },
      ],
      start,
    },
    async load({ tab, searched }) {
      const { clientId, address, reach = '0' } = searched ?? start
      const rows = await metersNear(await locate(), tab, searched)
      // The advice to widen the distance is given only when distance was the sole condition.
      const says = clientId || address ? '' : `${reach}米内没有用户，可扩大距离`
      return { rows, says: rows.length ? '' : says }
    },
    // Counts the rows already loaded; a tab without rows yet counts 0.
    counts: async (shown) => shown.map((rows) => rows?.length ?? 0),
    card: (row) => ({
      name: text(row.clientName),
      lines: [
        { label: '地\u2003址：', value: text(row.address), wide: true },
        { label: '户\u2003号：', value: text(row.clientId) },
        { label: '距离：', value: `${row.metres.toFixed(2)}米`, strong: true },
        { label: '表身号：', value: text(row.meterNo) },
      ],
    }),
    opens: (row) => ({ page: '/pages/data/copyMeterDetail', query: taskQuery(row) }),
  }
}
