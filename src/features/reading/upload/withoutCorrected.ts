import { all, type Condition } from '@/common/sqllite_utils/condition'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, ownTasks, UNSENT, unsavedFigures, type Unsaved } from '@/common/tasks'
import { onlyFrom, type Outbox, type Sent } from '@/engines/outbox'
import { storedText } from '@/platform/storage'
import type { ReadingTable } from '../row'

/** Saved readings over which those who made them have typed other figures. */
async function corrected(table: ReadingTable, only: Condition) {
  const waiting = all(only, UNSENT, ownTasks(table))
  const makers = await selectSql<{ copyUser: unknown }>(
    `select distinct copyUser from ${table} where ${waiting.sql}`,
    'smartphone',
    waiting.values,
  )
  const people = [...new Set(makers.map(({ copyUser }) => text(copyUser) || storedText('userno')))]
  const found = await Promise.all(
    people.map((maker) => unsavedFigures(table, all(waiting, isOwn('copyUser', maker)), maker)),
  )
  return found.flat()
}

/** Sends no reading over which its reader has typed another figure: that would be lost, and the wrong one billed. */
export const withoutCorrected =
  (table: ReadingTable, send: Outbox['send']): Outbox['send'] =>
  async (only = { sql: 'true' }, reached) => {
    const held = await corrected(table, only).catch(() => [])
    if (!held.length) return send(only, reached)
    const rowids = JSON.stringify(held.map(({ row }) => row.rowid))
    const others = { sql: 'rowid not in (select value from json_each(?))', values: [rowids] }
    const sent = await send(all(only, others), reached)
    const own = held.filter(({ maker }) => maker === storedText('userno'))
    const theirs = held.filter((each) => !own.includes(each))
    await together(theirs.map(({ row, maker }) => leaveTo(maker, table, row))).catch(() => {})
    return {
      ...sent,
      left: [...sent.left, ...own.map(leftFor)],
      awaited: [...new Set([...sent.awaited, ...theirs.map(({ maker }) => maker)])],
    }
  }

/** As if the server had asked for himself: it forbids nobody else the next download. */
const leaveTo = (maker: string, table: ReadingTable, { rowid }: Unsaved['row']): Change => ({
  sql: `update ${table} set refusal = ? where rowid = ? and coalesce(refusal, '') = '' and ${UNSENT}`,
  values: [onlyFrom(maker), rowid],
})

const leftFor = ({ row, label, typed }: Unsaved): Sent['left'][number] => ({
  rowid: row.rowid,
  name: text(row.clientId),
  reason: `录入的${label}${typed}尚未保存`,
})
