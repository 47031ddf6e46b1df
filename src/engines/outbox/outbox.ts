import type { Condition } from '@/common/sqllite_utils/condition'
import { problemText } from '@/common/problemText'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { SqlValue } from '@/platform/database'
import { aloneWith, isBusy, places } from './alone'
import { doubtsOf } from './doubts'
import type { Column, Outgoing } from './outgoing'
import type { ListedRow } from './rows'
import { startRun } from './run'
import type { Sent } from './sent'
import { statementsOf, type NamedRow } from './statements'

export type Progress = (place: number, total: number) => void

/** The user hears of his own rows, and of his colleagues' only how many went out and who must sign in for them. */
const withColleagues = (own: Sent, theirs: Sent): Sent => ({
  ...own,
  taken: own.taken + theirs.taken,
  left: [...own.left, ...theirs.left],
  awaited: [...own.awaited, ...theirs.awaited],
  message: own.message || theirs.message,
  unanswered: own.unanswered + theirs.unanswered,
})

/**
 * What came of changing a row that waits. `unclear`: it was sent and no answer came, so that only who is `sure` changes
 * it. Nobody changes what is a colleague's, or gives up what is on its way.
 */
export type ChangeOutcome = 'done' | 'sent' | 'unclear' | 'colleague' | 'running'

/** What waits in a table, as pages and rounds see it. */
export interface Outbox {
  title: string
  /** Sends all that waits, or only some of it. No row travels twice at a time. */
  send(only?: Condition, reached?: Progress): Promise<Sent>
}

/** Rows for which this is the same may share a packet. */
const togetherWith = ({ turn, colleague }: ListedRow) => [turn, colleague].join()

export function outbox<
  T extends TableName,
  C extends Column<T> = Column<T>,
  G extends string = never,
>(kind: Outgoing<T, C, G>) {
  const { title, table, singly, givenUp } = kind
  const { refusal } = statementsOf(kind)
  const inLine = places(singly ?? 1)
  const doubts = doubtsOf(table)

  /** Of the rows that wait, those that may have arrived although no answer came. */
  async function doubtful(only: Condition = { sql: 'true' }): Promise<NamedRow[]> {
    const waiting = await startRun(kind).list(only)
    return waiting.filter(doubts.current())
  }

  /** Each begins after the row that was the last to get no answer: the same ones could hold up the others for ever. */
  function packetsOf(listed: ListedRow[]): ListedRow[][] {
    const lastSent = doubts.order()
    const groups = [...new Set(listed.map(togetherWith))].map((place) => {
      const rows = listed.filter((row) => togetherWith(row) === place)
      const latest = Math.max(...rows.map(lastSent))
      const start = latest && rows.findIndex((row) => lastSent(row) === latest) + 1
      return [...rows.slice(start), ...rows.slice(0, start)]
    })
    return singly ? groups.flat().map((row) => [row]) : groups
  }

  /** Never rejects. */
  async function send(only: Condition = { sql: 'true' }, reached?: Progress): Promise<Sent> {
    const own = startRun(kind)
    const runs = new Map([['', own]])
    let trouble: Partial<Sent> = {}
    try {
      const packets = packetsOf(await own.list(only))
      for (const [{ colleague }] of packets)
        if (!runs.has(colleague)) runs.set(colleague, startRun(kind, colleague))
      let ended = 0
      const take = async (packet: ListedRow[]) => {
        const run = runs.get(packet[0].colleague)!
        if (own.isOver() || run.isOver()) run.leave(packet)
        else await run.send(packet)
        reached?.(++ended, packets.length)
      }
      if (packets.length) reached?.(ended, packets.length)
      await Promise.all(packets.map((packet) => inLine(() => take(packet))))
    } catch (error) {
      trouble = { message: problemText(error), stop: true }
    }
    const results = [...runs.values()].map((run) => run.result())
    return { ...results.reduce(withColleagues), ...trouble }
  }

  /** Changes a row that waits, or deletes it. While it is on its way this waits for the answer. */
  const change = (
    row: NamedRow,
    becomes: (waiting: TableRow<T>) => object | undefined,
    sure: boolean,
    signal?: AbortSignal,
  ): Promise<ChangeOutcome> =>
    aloneWith(table, [row.rowid], async () => {
      if (signal?.aborted) return 'unclear'
      const { whose, ifWaiting } = statementsOf(kind)
      const { sql, values: named } = whose(row)
      const [waiting] = await selectSql<TableRow<T> & { own: number }>(sql, 'smartphone', named)
      if (!waiting) return 'sent'
      if (!waiting.own) return 'colleague'
      if (doubts.current()(row) && !sure) return 'unclear'
      await together([ifWaiting(row, becomes(waiting))])
      doubts.settle([row])
      return 'done'
    })

  const isOnItsWay = ({ rowid }: Pick<NamedRow, 'rowid'>) => isBusy(table, rowid)

  return {
    title,
    send,
    isOnItsWay,
    doubtful,

    /** Changes a row back as long as the server hasn't got it. `signal` tells that nobody waits for that any more. */
    takeBack: (
      row: NamedRow,
      values: Partial<Record<Column<T>, SqlValue>>,
      { sure = false, signal }: { sure?: boolean; signal?: AbortSignal } = {},
    ): Promise<ChangeOutcome> => change(row, () => ({ ...refusal(null), ...values }), sure, signal),

    /**
     * The same for a row that is of no use: what becomes of it is the kind's affair. It waits for no answer, as its user
     * could correct the row meanwhile.
     */
    async giveUp(row: NamedRow, { sure = false } = {}): Promise<ChangeOutcome> {
      if (isOnItsWay(row)) return 'running'
      const becomes = (waiting: TableRow<T>) => {
        const open = typeof givenUp === 'function' ? givenUp(waiting) : givenUp
        return open === 'gone' ? undefined : { ...refusal(null), ...open }
      }
      return change(row, becomes, sure)
    },
  }
}
