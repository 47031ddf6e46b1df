import { shallowRef } from 'vue'
import { all } from '@/common/sqllite_utils/condition'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, UNSENT } from '@/common/tasks'
import { askToGiveUp } from '@/engines/outbox'
import { navigation } from '@/platform/navigation'
import { handOver } from '../handOver'
import { householdRecord, type KeptHousehold } from './households'
import { households } from './outboxes'

type Row = KeptHousehold & { rowid: number }

/** Built households that the engine refused as they stand, also when their bill has long moved on. */
export function useRefusedHouseholds() {
  const refused = shallowRef<ReturnType<typeof shown>[]>([])

  const shown = (row: Row) => ({
    row,
    key: `${row.rowid}`,
    name: text(row.cardname) || text(row.hostusername),
    address: text(row.wateraddress) || text(row.address),
    clientId: text(row.clientno),
    reason: text(row.refusal),
  })

  async function load() {
    const { sql, values } = all(UNSENT, `coalesce(refusal, '') <> ''`, isOwn('userno'))
    const rows = await selectSql<Row>(
      `select rowid, * from tb_data_list where ${sql} order by rowid`,
      'smartphone',
      values,
    )
    refused.value = rows.map(shown)
  }

  function correct({ row }: ReturnType<typeof shown>) {
    handOver({ billDate: { ...householdRecord(row), uparams: row.uparams } })
    void navigation.open('/pages/business/bnetcopy/ListSubstance')
  }

  async function giveUp({ row }: ReturnType<typeof shown>) {
    if (!(await askToGiveUp(households, { rowid: row.rowid, name: row.hostusername }))) return
    // They showed the work that is given up.
    await together([
      {
        sql: 'delete from pht_record_billno where billno = ? and cardno = ? and userno is ?',
        values: [row.billno, row.clientno, row.userno],
      },
    ])
    await load()
  }

  return { refused, load, correct, giveUp }
}
