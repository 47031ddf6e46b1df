import { problemText } from '@/common/problemText'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'
import { NETWORK_TIMEOUT } from '@/config/timeout'
import { fateOf, isSilence } from '@/http/attempt'
import { isWordless } from '@/http/failure'
import { NOT_TAKEN } from '@/http/mis'
import { networkBack, networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { aloneWith } from './alone'
import { judge, type PacketAnswer } from './answer'
import { doubtsOf } from './doubts'
import type { Column, Outgoing, Parcel } from './outgoing'
import { rowsOf, type ListedRow, type WaitingRow } from './rows'
import { search, split, type Outcome } from './search'
import { sender } from './sender'
import { nothingSent, onlyFrom, type Sent } from './sent'

/** After so many packets in a row without an answer the network or the server is gone, and the rest would only wait. */
const PATIENCE = 2
/** A server that stumbled over so many packets in a row may be down. */
const MAY_BE_DOWN = 8
/** So many milliseconds a phone may be between two networks. */
const BETWEEN_NETWORKS = 10_000
/** So many rows at most share a packet once one got no answer: they may have been too many for the server's time. */
const AFTER_SILENCE = 20

const LOGIN_OVER = '登录已过期，请重新登录后上传'

const idsOf = (rows: readonly { rowid: number }[]) => rows.map(({ rowid }) => rowid)

/** Why rows stay on the phone. If a server answers without a word, the network isn't to blame. */
const reasonOf = (error: unknown) =>
  isWordless(error) && !isSilence(fateOf(error)) ? NOT_TAKEN : problemText(error)

/** One run of an outbox: with the user's own rows, or with those of a colleague. */
export function startRun<T extends TableName, C extends Column<T>, G extends string>(
  kind: Outgoing<T, C, G>,
  colleague = '',
) {
  type Waiting = WaitingRow<Parcel<T, C, G>>
  interface Exchange {
    outcome: Outcome
    /** Rows that changed while they were on their way. */
    changed: Waiting[]
  }
  const nothing: Exchange = { outcome: 'left', changed: [] }

  const { list, read, mark, noteRefused } = rowsOf(kind, colleague)
  const doubts = doubtsOf(kind.table)
  const wentBefore = doubts.current()
  const startedBy = sender()
  const sent = nothingSent()
  /** Rows that are still on the phone, each with the last words about it. */
  const left = new Map<number, Sent['left'][number]>()
  const stumbledOver = new Map<Waiting, string>()
  let silent = 0
  let stumbled = 0
  const isOver = () => silent >= PATIENCE || sender() !== startedBy
  const leave = (rows: readonly { rowid: number; name: unknown }[], reason = sent.message) => {
    for (const { rowid, name } of rows) left.set(rowid, { rowid, name: text(name), reason })
  }

  /** Those that can go, as they are now. */
  async function pack(rowids: readonly number[]): Promise<Waiting[]> {
    const rows = await read(rowids)
    for (const rowid of rowids) left.delete(rowid)
    const early = rows.filter(({ ready }) => !ready)
    leave(early, kind.after?.otherwise)
    return withoutHeld(rows.filter(({ ready }) => ready))
  }

  async function withoutHeld(rows: Waiting[]): Promise<Waiting[]> {
    const reasons = await kind.held?.(idsOf(rows), colleague || storedText('userno'))
    if (!reasons?.size) return rows
    const held = rows.filter(({ rowid }) => reasons.has(rowid))
    if (colleague) await leaveToColleague(held)
    else for (const row of held) leave([row], reasons.get(row.rowid))
    return rows.filter((row) => !held.includes(row))
  }

  /** One packet and its answer. */
  async function exchange(rows: Waiting[]): Promise<Exchange> {
    if (!rows.length) return nothing
    // Who taps upload without a network is told at once.
    if (silent && sent.taken) await networkBack(BETWEEN_NETWORKS)
    if (sender() !== startedBy) {
      leave(rows, LOGIN_OVER)
      return nothing
    }
    const mayHaveArrived = doubts.current()
    const silentBefore = silent
    const began = performance.now()
    /** A no to this packet says nothing of an earlier one. */
    const settle = (refused: Waiting[]) =>
      doubts.settle(refused.filter((row) => !mayHaveArrived(row)))
    // Without a network nothing leaves the phone.
    if (networkType() !== 'none') doubts.raise(rows)
    const parcels = rows.map(({ row }) => row)
    try {
      return await heed(rows, await kind.post(parcels, rows.some(mayHaveArrived)), settle)
    } catch (error) {
      const fate = fateOf(error)
      // A clear no is an answer, whatever its shape. A bare status only helps to find the wrong one among several.
      const isNo = fate === 'refused' || (fate === 'sent back' && !kind.singly)
      if (isNo && sender() === startedBy)
        return heed(rows, { refused: 'all', message: reasonOf(error) }, settle)
      // A phone that changes its network loses all that is under way. That counts once, unlike a minute's silence.
      const isLostBeside = silent > silentBefore && performance.now() - began < NETWORK_TIMEOUT
      if (!isSilence(fate)) silent = 0
      else if (!isLostBeside) silent++
      return { outcome: await fail(rows, error, settle), changed: [] }
    }
  }

  /** The server has answered: what it took is marked, and what it refused knows why. */
  async function heed(
    rows: Waiting[],
    answer: PacketAnswer & { keeps?: Partial<TableRow<T>> },
    settle: (refused: Waiting[]) => void,
  ): Promise<Exchange> {
    silent = stumbled = sent.unanswered = 0
    const names = rows.map(({ name }) => name)
    const { named, isClear, isTaken } = judge(answer, names)
    const refused = rows.filter(({ name }) => !isTaken(name))
    const taken = rows.filter(({ name }) => isTaken(name))
    if (isClear) settle(refused)
    if (colleague && isClear) {
      await leaveToColleague(refused)
    } else {
      sent.message = answer.message
      sent.named.push(...named)
      // What is said to several at once is no reason of each, and an accepting server speaks of the others.
      const isOfAll = answer.refused === 'all' && rows.length > 1
      const reason = isOfAll ? '' : named.length ? (kind.leftOut ?? NOT_TAKEN) : answer.message
      if (isClear) await noteRefused(refused, reason)
      leave(refused, reason)
    }
    const { done, changed } = await mark(taken, answer.keeps)
    sent.taken += done.length
    const isWrong = answer.refused === 'all' && !colleague
    return { outcome: taken.length ? 'taken' : isWrong ? 'wrong' : 'left', changed }
  }

  async function leaveToColleague(refused: Waiting[]): Promise<void> {
    if (refused.length) sent.awaited = [colleague]
    // A reason that the server gave the colleague himself is worth more to him: it stays.
    const untold = refused.filter(({ said }) => !said)
    await noteRefused(untold, onlyFrom(colleague))
  }

  /** The request failed: a smaller one may help, or its rows wait for the next upload. */
  async function fail(
    rows: Waiting[],
    error: unknown,
    settle: (refused: Waiting[]) => void,
  ): Promise<Outcome> {
    const fate = fateOf(error)
    const isMute = isSilence(fate)
    if (fate === 'stumbled') stumbled++
    const isSame = sender() === startedBy
    const reason = reasonOf(error)
    // Packets that are under way at the same time fail for reasons of their own: so these rows get theirs now.
    sent.message = isSame ? reason : LOGIN_OVER
    leave(rows, sent.message)
    if (isMute || fate === 'stumbled') sent.unanswered++
    else settle(rows)
    if (kind.singly || !isSame || fate === 'turned away') return 'left'
    if (isMute) return rows.some(wentBefore) ? 'unheard' : 'left'
    await noteRefused(fate === 'stumbled' ? rows.filter(wentBefore) : rows)
    if (fate === 'stumbled' && rows.length === 1) stumbledOver.set(rows[0], reason)
    return 'wrong'
  }

  /**
   * The server stumbled over single rows. Three things speak against them: it took others, it wasn't down in the end, and
   * it is the third upload that ends so. Two are enough, as they may be all that waits.
   */
  async function nameStumbled(listed: readonly ListedRow[]): Promise<void> {
    const old = new Set(idsOf(listed.filter((row) => row.said === '' && wentBefore(row))))
    for (const [row, reason] of stumbledOver) {
      const signs = [sent.taken > 0, stumbled < MAY_BE_DOWN, old.has(row.rowid)]
      if (signs.filter(Boolean).length < 2) continue
      await noteRefused([row], reason)
      sent.unanswered = 0
    }
  }

  /** Sends rows in one packet. What changes on its way goes once more, at once. */
  const carry = (rows: readonly ListedRow[]): Promise<Outcome> =>
    aloneWith(kind.table, idsOf(rows), async () => {
      const { outcome, changed } = await exchange(await pack(idsOf(rows)))
      if (!changed.length) return outcome
      const again = await exchange(await pack(idsOf(changed)))
      leave(again.changed, '上传时有改动')
      return outcome
    })

  /** False if it was no use to go on. */
  async function carryInParts(packets: ListedRow[][]): Promise<boolean> {
    const line = search(packets)
    let step = line.next()
    while (!step.done && !isOver()) step = line.next(await carry(step.value))
    return step.done === true && step.value
  }

  /** All go together, unless some got no answer before. What was refused before could hold up the others in a search. */
  async function carryAll(rows: readonly ListedRow[]): Promise<void> {
    const groups = [
      rows.filter(({ said }) => said === null),
      rows.filter(({ said }) => said === ''),
      rows.filter(({ said }) => said),
    ].filter(({ length }) => length)
    const isAfterSilence = rows.some((row) => !row.said && wentBefore(row))
    if (groups.length > 1 && !isAfterSilence && (await carry(rows)) !== 'wrong') return
    for (const group of groups) {
      const parts = split(group, isAfterSilence ? AFTER_SILENCE : group.length)
      if (!(await carryInParts(parts)) && !sent.taken) return
    }
  }

  return {
    list,
    leave,
    isOver,

    /** Sends rows in as few packets as the server lets them through. */
    async send(rows: readonly ListedRow[]): Promise<void> {
      leave(rows, '')
      await carryAll(rows)
      await nameStumbled(rows)
      // Some hadn't their turn.
      if (isOver()) for (const each of left.values()) each.reason ||= sent.message
    },

    /** What came of it. */
    result(): Sent {
      const rest = [...left.values()].sort((a, b) => a.rowid - b.rowid)
      const stop = isOver() || (!kind.singly && !sent.taken && rest.length > 0)
      return { ...sent, left: rest, stop }
    },
  }
}
