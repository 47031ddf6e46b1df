import { shallowRef, watch } from 'vue'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { Sent } from '@/engines/outbox'
import type { ListRow } from '@/engines/lists'
import { onPageShow } from '@/platform/navigation'
import { UNSENT } from '../unsent'

/** What the last upload of readings left behind because the server named it. */
export const refused = shallowRef<Sent['left']>([])

/** Their customers, as long as the readings wait: who was put right and sent is gone. */
export function useRefusedReadings() {
  const readings = shallowRef<(ListRow & { reason?: string })[]>([])

  async function load() {
    const reasons = new Map(refused.value.map(({ rowid, reason }) => [rowid, reason]))
    const rows = await selectSql<ListRow & { rowid: number }>(
      `select rowid, clientId, clientName, address, meterNo, sheetNo, copyId from tb_task
        where rowid in (select value from json_each(?)) and ${UNSENT} order by rowid`,
      'smartphone',
      [JSON.stringify([...reasons.keys()])],
    )
    readings.value = rows.map((row) => ({ ...row, reason: reasons.get(row.rowid) }))
  }

  onPageShow(load)
  watch(refused, load)
  return readings
}
