import { shallowRef, watch } from 'vue'
import { all } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { ownTasks, UNSENT } from '@/common/tasks'
import type { ListRow } from '@/engines/lists'
import { refusalOf } from '@/engines/outbox'
import { onPageShow } from '@/platform/navigation'
import { runningUpload } from './running'

/** The readings that the server refused as they stand. Who was put right and sent is gone. */
export function useRefusedReadings() {
  const readings = shallowRef<(ListRow & { rowid: number; reason: string })[]>([])

  async function load() {
    const { sql, values } = all(UNSENT, 'refusal is not null', ownTasks('tb_task'))
    const rows = await selectSql<ListRow & { rowid: number }>(
      `select rowid, clientId, clientName, address, meterNo, sheetNo, copyId, refusal from tb_task
        where ${sql} order by rowid`,
      'smartphone',
      values,
    )
    readings.value = rows.flatMap((row) => {
      const reason = refusalOf(row)
      return reason ? [{ ...row, reason }] : []
    })
  }

  onPageShow(load)
  watch(runningUpload, load)
  return readings
}
