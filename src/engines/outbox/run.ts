import type { Condition } from '@/common/sqllite_utils/condition'
import { problemText } from '@/common/problemText'
import { isWordless } from '@/http/failure'
import { NOT_TAKEN } from '@/http/mis'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'
import { endDrafts, isTaskTable } from '@/common/tasks'
import { networkType } from '@/platform/network'
import { judge, type PacketAnswer } from './answer'
import { doubtsOf } from './doubts'
import { isAnswer, isRefusal, isStumble, isTooLarge, isTurnedAway } from './failures'
import type { Column, Outgoing, Parcel } from './outgoing'
import { sender } from './sender'
import { nothingSent, onlyFrom } from './sent'
import { statementsOf } from './statements'

/** After so many packets in a row without an answer the network or the server is gone, and the rest would only wait. */
const PATIENCE = 2

/**
 * So many rows went wrong alone, one after the other: what is wrong isn't about single ones. A server that stumbles may
 * be down.
 */
const WRONG_IN_A_ROW = { refused: 75, stumbled: 8 }

const LOGIN_OVER = '登录已过期，请重新登录后上传'

/** `colleague` is empty for the user's own rows. */
export interface ListedRow {
  rowid: number
  name: unknown
  colleague: string
  turn: string | number | null
}

interface ReadRow {
  rowid: number
  ready: number
  said: string | null
}

const idsOf = (rows: readonly { rowid: number }[]) => rows.map(({ rowid }) => rowid)

/** One run of an outbox: with the user's own rows, or with those of a colleague. */
export function startRun<T extends TableName, C extends Column<T>, G extends string>(
  kind: Outgoing<T, C, G>,
  colleague = '',
) {
  interface Waiting {
    rowid: number
    name: string
    ready: boolean
    /** Why it was refused before. */
    said: string | null
    row: Parcel<T, C, G>
  }

  const statements = statementsOf(kind)
  const doubts = doubtsOf(kind.table)
  const wentBefore = doubts.current()
  const startedBy = sender()
  let silent = 0
  const wrong = { refused: 0, stumbled: 0 }
  const stumbledOver: { row: Waiting; reason: string }[] = []
  const sent = nothingSent()
  const isOver = () => silent >= PATIENCE || sender() !== startedBy
  const leave = (rows: readonly { rowid: number; name: unknown }[], reason = sent.message) =>
    void sent.left.push(...rows.map(({ rowid, name }) => ({ rowid, name: text(name), reason })))

  /** The rows as they are now, without those that were sent or cancelled meanwhile. */
  async function read(rowids: readonly number[]): Promise<Waiting[]> {
    const { sql, values } = statements.read(rowids)
    const rows = await selectSql<ReadRow>(sql, 'smartphone', values)
    const places = new Map(rowids.map((rowid, place) => [rowid, place]))
    const inOrder = rows.toSorted((a, b) => places.get(a.rowid)! - places.get(b.rowid)!)
    const waiting = inOrder.map(({ rowid, ready, said, ...columns }) => {
      const row = columns as Parcel<T, C, G>
      return { rowid, name: text(row[kind.name]), ready: Boolean(ready), said, row }
    })
    leave(
      waiting.filter(({ ready }) => !ready),
      kind.after?.otherwise,
    )
    return waiting.filter(({ ready }) => ready)
  }

  /** Marks each row that still is what was sent, and gives the others. */
  async function mark(taken: Waiting[], keeps?: Partial<TableRow<T>>): Promise<Waiting[]> {
    const becomes = (row: Waiting['row']) => {
      const now = typeof kind.taken === 'function' ? kind.taken(row) : kind.taken
      return now === 'gone'
        ? undefined
        : { isupload: 1, ...statements.refusal(null), ...keeps, ...now }
    }
    const marks = await together(
      taken.map(({ rowid, row }) => statements.ifSame(rowid, row, becomes(row))),
    )
    const changed = taken.filter((_, index) => !marks[index].rowsAffected)
    const done = taken.filter((_, index) => marks[index].rowsAffected)
    doubts.settle(done)
    sent.taken += done.length
    const over = done.length ? (kind.also?.(done.map(({ row }) => row)) ?? []) : []
    // The server has the rows, whatever becomes of this.
    const ended = isTaskTable(kind.table) && done.length ? endDrafts(kind.table) : undefined
    await Promise.all([together(over), ended]).catch((error) => console.debug(kind.title, error))
    return changed
  }

  async function noteRefused(refused: Waiting[], reason: string): Promise<void> {
    const isOwn = reason && !colleague
    const notes = refused.map(({ row }) => (isOwn ? kind.refused?.(row, reason) : undefined))
    await together(
      refused.flatMap(({ rowid, row }, at) => {
        const note = notes[at]
        const now = note === 'gone' ? undefined : { ...statements.refusal(reason), ...note }
        return now && !Object.keys(now).length ? [] : statements.ifSame(rowid, row, now)
      }),
    )
    const gone = refused.filter((_, at) => notes[at] === 'gone')
    doubts.settle(gone)
    if (gone.length) await together(kind.also?.(gone.map(({ row }) => row)) ?? [])
  }

  /** A clear no is an answer, whatever its shape. */
  async function ask(rows: Waiting[], isAgain: boolean): ReturnType<typeof kind.post> {
    try {
      return await kind.post(
        rows.map(({ row }) => row),
        isAgain,
      )
    } catch (error) {
      if (!isRefusal(error) || sender() !== startedBy) throw error
      return { refused: 'all', message: problemText(error) }
    }
  }

  /** One packet and its answer. Gives the rows that changed while it was on its way. */
  async function exchange(rows: Waiting[]): Promise<Waiting[]> {
    if (!rows.length) return []
    if (sender() !== startedBy) {
      leave(rows, LOGIN_OVER)
      return []
    }
    const mayHaveArrived = doubts.current()
    /** A no to this packet says nothing of an earlier one. */
    const settle = (refused: Waiting[]) =>
      doubts.settle(refused.filter((row) => !mayHaveArrived(row)))
    // Without a network nothing leaves the phone.
    if (networkType() !== 'none') doubts.raise(rows)
    try {
      return await heed(rows, await ask(rows, rows.some(mayHaveArrived)), settle)
    } catch (error) {
      return mend(rows, error, settle)
    }
  }

  /** The server has answered: what it took is marked, and what it refused knows why. */
  async function heed(
    rows: Waiting[],
    answer: PacketAnswer & { keeps?: Partial<TableRow<T>> },
    settle: (refused: Waiting[]) => void,
  ): Promise<Waiting[]> {
    silent = wrong.stumbled = sent.unanswered = 0
    const { named, isClear, isTaken } = judge(
      answer,
      rows.map(({ name }) => name),
    )
    const refused = rows.filter(({ name }) => !isTaken(name))
    const taken = rows.filter(({ name }) => isTaken(name))
    if (isClear) settle(refused)
    if (colleague && isClear) {
      await leaveToColleague(refused)
      return mark(taken, answer.keeps)
    }
    sent.message = answer.message
    sent.named.push(...named)
    if (answer.refused === 'all' && rows.length > 1) return inHalves(rows, 'refused')
    wrong.refused = taken.length ? 0 : wrong.refused + 1
    // What an accepting server says is about the others.
    const reason = named.length ? (kind.leftOut ?? NOT_TAKEN) : answer.message
    if (isClear) await noteRefused(refused, reason)
    const changed = await mark(taken, answer.keeps)
    leave(refused, reason)
    return changed
  }

  async function leaveToColleague(refused: Waiting[]): Promise<void> {
    if (refused.length) sent.awaited = [colleague]
    // What the server has told himself is worth more to him.
    const untold = refused.filter(({ said }) => !said)
    await noteRefused(untold, onlyFrom(colleague))
  }

  /** The request failed: a smaller one may help, or its rows wait for the next upload. */
  async function mend(
    rows: Waiting[],
    error: unknown,
    settle: (refused: Waiting[]) => void,
  ): Promise<Waiting[]> {
    silent = isAnswer(error) ? 0 : silent + 1
    const isSame = sender() === startedBy
    if (isTooLarge(error) && isSame && rows.length > 1) {
      settle(rows)
      return inHalves(rows, 'refused')
    }
    if (isStumble(error) && isSame) {
      sent.message = problemText(error)
      if (rows.length > 1) return inHalves(rows, 'stumbled')
      wrong.stumbled++
      stumbledOver.push({ row: rows[0], reason: isWordless(error) ? NOT_TAKEN : sent.message })
    }
    const reason = isSame ? problemText(error) : LOGIN_OVER
    // Others are under way at the same time and have their own.
    sent.message = reason
    leave(rows, reason)
    if (isTurnedAway(error) || isRefusal(error)) settle(rows)
    else sent.unanswered++
    return []
  }

  /** A packet that goes wrong whole may hold a single wrong row. */
  async function inHalves(rows: Waiting[], how: keyof typeof wrong): Promise<Waiting[]> {
    if (wrong[how] >= WRONG_IN_A_ROW[how]) {
      // Whatever was wrong with the others is no reason of these.
      leave(rows, how === 'refused' ? '' : sent.message)
      const untold = rows.filter(({ said }) => said === null)
      if (how === 'refused') await noteRefused(untold, '')
      return []
    }
    const middle = Math.ceil(rows.length / 2)
    const changed = await exchange(rows.slice(0, middle))
    if (!isOver()) return [...changed, ...(await exchange(rows.slice(middle)))]
    leave(rows.slice(middle))
    return changed
  }

  /**
   * The server stumbled over single rows. The fault lies with them where it took others of the packet, or if it isn't the
   * first time: they may be all that waits.
   */
  async function nameStumbled(): Promise<void> {
    // They go last next time: many of them could hold up the others for ever.
    if (stumbledOver.length) doubts.raise(stumbledOver.map(({ row }) => row))
    if (kind.alone || wrong.stumbled >= WRONG_IN_A_ROW.stumbled) return
    const named = stumbledOver.filter(({ row }) => sent.taken || wentBefore(row))
    for (const { row, reason } of named) await noteRefused([row], reason)
    if (named.length) sent.unanswered = 0
  }

  return {
    sent,
    leave,
    list: (only: Condition) => {
      const { sql, values } = statements.list(only)
      return selectSql<ListedRow>(sql, 'smartphone', values)
    },
    isOver,

    /** Sends rows in one packet. What changes on its way goes once more, at once. */
    async carry(rowids: readonly number[]): Promise<void> {
      const changed = await exchange(await read(rowids))
      await nameStumbled()
      if (!changed.length) return
      const again = await exchange(await read(idsOf(changed)))
      leave(again, '上传时有改动')
    },
  }
}
