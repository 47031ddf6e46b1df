import { problemText } from '@/common/problemText'
import { together, type Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { failureText } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'
import type { UploadResult } from '@/features/reading'

/** A customer (`hh`) whose result the server didn't take. */
export interface Refusal {
  hh: unknown
}

export interface Packet<Row> {
  /** What waits to be sent. */
  find(): Promise<Row[]>
  post(rows: Row[]): Promise<MisReply<Refusal[]>>
  /** Marks a row as sent, if it is unchanged since. */
  mark(row: Row): Change
}

/** For a server that takes a packet whole: nothing else in its answer is about single rows. */
export async function allOrNone(reply: Promise<MisReply>): Promise<MisReply<never>> {
  return { ...(await reply), data: undefined }
}

/** Sends results as one packet and marks those that the server took. Never rejects. */
export async function deliver<Row extends { clientId?: unknown }>({
  find,
  post,
  mark,
}: Packet<Row>): Promise<UploadResult> {
  try {
    const rows = await find()
    if (!rows.length) return ended('nothing')
    const reply = await post(rows)
    if (!isOk(reply)) return ended('refused', failureText({ data: reply }))
    const refusals = Array.isArray(reply.data) ? reply.data : undefined
    // An empty list leaves open which rows were taken.
    if (refusals?.length === 0) return ended('unclear')
    const refused = (refusals ?? []).map(({ hh }) => text(hh))
    await together(rows.filter(({ clientId }) => !refused.includes(text(clientId))).map(mark))
    return ended(refused.length ? 'someRefused' : 'taken', text(reply.msg), refused)
  } catch (error) {
    return ended('noAnswer', problemText(error))
  }
}

function ended(
  outcome: UploadResult['outcome'],
  message = '',
  refused: readonly string[] = [],
): UploadResult {
  return { outcome, message, refused }
}
