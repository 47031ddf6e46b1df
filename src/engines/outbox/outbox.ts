import type { Condition } from '@/common/sqllite_utils/condition'
import { problemText } from '@/common/problemText'
import type { TableName } from '@/common/sqllite_utils/schema'
import { together } from '@/common/sqllite_utils/sqlutil'
import type { SqlValue } from '@/platform/database'
import { aloneWith, places } from './alone'
import { doubtsOf } from './doubts'
import type { Column, Outgoing } from './outgoing'
import { startRun, type Sent } from './run'
import { statementsOf } from './statements'

export type Progress = (place: number, total: number) => void

/** What waits in a table, as pages and rounds see it. */
export interface Outbox {
  title: string
  /** Sends all that waits, or only some of it. Never rejects, and no row travels twice at a time. */
  send(only?: Condition, reached?: Progress): Promise<Sent>
}

export function outbox<
  T extends TableName,
  C extends Column<T> = Column<T>,
  G extends string = never,
>(kind: Outgoing<T, C, G>) {
  const { title, table, alone } = kind
  const inLine = places(alone ?? 1)
  const doubts = doubtsOf(table)

  async function send(only: Condition = { sql: 'true' }, reached?: Progress): Promise<Sent> {
    const { sent, list, isOver, carry, leave } = startRun(kind)
    try {
      // What got no answer the last time goes last, else it could hold up the others for ever.
      const isDoubtful = doubts.current()
      const rows = (await list(only)).toSorted(
        (a, b) => Number(isDoubtful(a)) - Number(isDoubtful(b)),
      )
      const packets = alone ? rows.map((row) => [row]) : rows.length ? [rows] : []
      let ended = 0
      const take = async (packet: typeof rows) => {
        const rowids = packet.map(({ rowid }) => rowid)
        if (isOver()) leave(packet)
        else await aloneWith(table, rowids, () => carry(rowids))
        reached?.(++ended, packets.length)
      }
      if (packets.length) reached?.(ended, packets.length)
      await Promise.all(packets.map((packet) => inLine(() => take(packet))))
      sent.stop = isOver() || (!alone && !sent.taken && sent.left.length > 0)
    } catch (error) {
      Object.assign(sent, { message: problemText(error), stop: true })
    }
    return sent
  }

  /**
   * Changes a row back as long as the server hasn't got it. While it is on its way this waits for the answer.
   * `unclear`: it was sent and no answer came; `sure` changes it all the same.
   */
  function takeBack(
    row: { rowid: number; name: unknown },
    change: Partial<Record<Column<T>, SqlValue>>,
    { sure = false } = {},
  ): Promise<'done' | 'sent' | 'unclear'> {
    return aloneWith(table, [row.rowid], async () => {
      if (doubts.current()(row) && !sure) return 'unclear'
      const [{ rowsAffected }] = await together([statementsOf(kind).ifWaiting(row, change)])
      doubts.settle([row])
      return rowsAffected ? 'done' : 'sent'
    })
  }

  return { title, send, takeBack }
}
