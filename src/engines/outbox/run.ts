import type { Condition } from '@/common/sqllite_utils/condition'
import { problemText } from '@/common/problemText'
import { isUnanswered, Refused, RequestFailed } from '@/http/failure'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'
import { storage, storedText } from '@/platform/storage'
import { judge } from './answer'
import { doubtsOf } from './doubts'
import type { Column, Outgoing, Parcel } from './outgoing'
import { statementsOf } from './statements'

/** What came of sending. */
export interface Sent {
  taken: number
  /** Rows that the server hasn't got, and why. */
  left: { rowid: number; name: string; reason: string }[]
  /** Whom the server named as refused. One who isn't `left` was never sent, and nobody knows who is meant. */
  named: string[]
  /** The last words of the server, or about the network. */
  message: string
  /** Packets in a row of which nobody knows whether the server did its work. */
  unanswered: number
  /** What comes after had better wait: for a network, for a login, or because it builds on what was refused. */
  stop: boolean
}

/** After so many packets in a row without an answer the network or the server is gone, and the rest would only wait. */
const PATIENCE = 2

const idsOf = (rows: readonly { rowid: number }[]) => rows.map(({ rowid }) => rowid)

/** Who sends. It changes when the login runs out or a colleague takes the phone. */
const sender = () => (storage.get('hasLogin') ? storedText('userno') : '')

/** The server didn't look into the request, for want of a login or for its size: nothing of it was taken. */
const isTurnedAway = (error: unknown) =>
  error instanceof RequestFailed && Math.floor((error.reply.statusCode ?? 0) / 100) === 4

/** Whoever answers is there for the next packet, whatever went wrong with this one. */
const isAnswer = (error: unknown) =>
  error instanceof RequestFailed && error.reply.statusCode !== undefined && !isUnanswered(error)

/** One run of an outbox. */
export function startRun<T extends TableName, C extends Column<T>, G extends string>(
  kind: Outgoing<T, C, G>,
) {
  interface Waiting {
    rowid: number
    name: string
    ready: boolean
    row: Parcel<T, C, G>
  }

  const statements = statementsOf(kind)
  const doubts = doubtsOf(kind.table)
  const startedBy = sender()
  let silent = 0
  const sent: Sent = { taken: 0, left: [], named: [], message: '', unanswered: 0, stop: false }
  const leave = (rows: readonly { rowid: number; name: unknown }[], reason = sent.message) =>
    void sent.left.push(...rows.map(({ rowid, name }) => ({ rowid, name: text(name), reason })))

  /** The rows as they are now, without those that were sent or cancelled meanwhile. */
  async function read(rowids: readonly number[]): Promise<Waiting[]> {
    const { sql, values } = statements.read(rowids)
    const rows = await selectSql<{ rowid: number; ready: number }>(sql, 'smartphone', values)
    const waiting = rows.map(({ rowid, ready, ...columns }) => {
      const row = columns as Parcel<T, C, G>
      return { rowid, name: text(row[kind.name]), ready: Boolean(ready), row }
    })
    leave(
      waiting.filter(({ ready }) => !ready),
      kind.after?.otherwise,
    )
    return waiting.filter(({ ready }) => ready)
  }

  /** Marks each row that still is what was sent, and gives the others. */
  async function mark(taken: Waiting[], keeps?: Partial<TableRow<T>>): Promise<Waiting[]> {
    const becomes = (row: Waiting['row']) =>
      kind.taken === 'gone' ? undefined : { isupload: 1, ...keeps, ...kind.taken?.(row) }
    const marks = await together(
      taken.map(({ rowid, row }) => statements.ifSame(rowid, row, becomes(row))),
    )
    const changed = taken.filter((_, index) => !marks[index].rowsAffected)
    const done = taken.filter((_, index) => marks[index].rowsAffected)
    doubts.settle(done)
    sent.taken += done.length
    const over = done.length ? (kind.also?.(done.map(({ row }) => row)) ?? []) : []
    // The server has the rows, whatever becomes of this.
    await together(over).catch((error) => console.debug(kind.title, error))
    return changed
  }

  async function settleRefused(refused: Waiting[], reason: string): Promise<void> {
    doubts.settle(refused)
    const notes = refused.map(({ row }) => kind.refused?.(row, reason))
    await together(
      refused.flatMap(({ rowid, row }, at) => {
        const note = notes[at]
        return note ? statements.ifSame(rowid, row, note === 'gone' ? undefined : note) : []
      }),
    )
    const gone = refused.filter((_, at) => notes[at] === 'gone').map(({ row }) => row)
    if (gone.length) await together(kind.also?.(gone) ?? [])
  }

  /** One packet and its answer. Gives the rows that changed while it was on its way. */
  async function exchange(rows: Waiting[]): Promise<Waiting[]> {
    if (!rows.length) return []
    doubts.raise(rows)
    try {
      const answer = await kind.post(rows.map(({ row }) => row))
      silent = 0
      const names = rows.map(({ name }) => name)
      const { named, isClear, isTaken } = judge(answer, names)
      Object.assign(sent, { unanswered: 0, message: answer.message })
      sent.named.push(...named)
      const refused = rows.filter(({ name }) => !isTaken(name))
      const taken = rows.filter(({ name }) => isTaken(name))
      // What an accepting server says is about the others.
      const reason = named.length ? '服务器未接收' : answer.message
      if (isClear) await settleRefused(refused, reason)
      const changed = await mark(taken, answer.keeps)
      leave(refused, reason)
      return changed
    } catch (error) {
      silent = isAnswer(error) ? 0 : silent + 1
      const isSame = sender() === startedBy
      const reason = isSame ? problemText(error) : '登录已过期，请重新登录后上传'
      // Others are under way at the same time and have their own.
      sent.message = reason
      leave(rows, reason)
      if (error instanceof Refused && isSame) await settleRefused(rows, reason)
      else if (isTurnedAway(error) || !isSame) doubts.settle(rows)
      else sent.unanswered++
      return []
    }
  }

  return {
    sent,
    leave,
    list: (only: Condition) => {
      const { sql, values } = statements.list(only)
      return selectSql<{ rowid: number; name: unknown }>(sql, 'smartphone', values)
    },
    isOver: () => silent >= PATIENCE || sender() !== startedBy,

    /** Sends rows in one packet. What changes on its way goes once more, at once. */
    async carry(rowids: readonly number[]): Promise<void> {
      const changed = await exchange(await read(rowids))
      if (!changed.length) return
      const again = await exchange(await read(idsOf(changed)))
      leave(again, '上传时有改动')
    },
  }
}
