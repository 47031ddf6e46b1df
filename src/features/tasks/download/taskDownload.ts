import { problemText } from '@/common/problemText'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import { isForbidden, selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'
import {
  endDrafts,
  isOwn,
  ownTasks,
  taskKey,
  taskKeySql,
  taskTables,
  UNSENT,
  type Reach,
  type TaskTable,
} from '@/common/tasks'
import { refusalOf } from '@/engines/outbox'
import { failureText } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'
import { storage, storedText } from '@/platform/storage'
import { noteArrival } from './arrivals'

/** A task as the server sends it: members bear the names of the columns that they fill. */
export type TaskRecord = Record<string, unknown>

/** In SQL: which tasks give way to newly arrived ones. */
export type Clearing = (records: readonly TaskRecord[]) => Condition

/** What else changes before they go, in the same commit. */
export type ChangesBefore = (records: readonly TaskRecord[]) => Change[] | Promise<Change[]>

type ColumnOf<Table extends TableName> = keyof TableRow<Table> & string

/** How the server writes some members. */
type Otherwise = 'checkContent' | 'checkId' | 'checkType' | 'newTo' | 'thisTo'

type In<Name, Columns extends string> = Name extends string
  ? Lowercase<Name> extends Lowercase<Columns>
    ? Name
    : never
  : never

/** The column that a member fills. SQLite takes either case. */
export type FilledColumn<Table extends TableName> =
  ColumnOf<Table> | Lowercase<ColumnOf<Table>> | In<Otherwise, ColumnOf<Table>>

/** Hears how much of a download has arrived. */
export type Arrived = (share: number) => void

/** One kind of task on its way to the phone. */
export interface TaskDownload<Table extends TaskTable> extends AnyDownload {
  table: Table
  columns: readonly FilledColumn<Table>[]
}

/** The same whatever its table. */
export interface AnyDownload {
  table: TaskTable
  columns: readonly string[]
  request(arrived?: Arrived): Promise<MisReply>
  /** The tasks in a reply's `data`, which is their list unless told otherwise. */
  read?(data: unknown): TaskRecord[]
  /** Work that only the phone has stays all the same, and so does what colleagues have where each works for himself. */
  clear: readonly Clearing[]
  before?: readonly ChangesBefore[]
  /** What follows in the same commit. */
  afterwards?(): Change[]
  /** The very first download of a phone begins with these tables empty. */
  resets?: readonly TableName[]

  /** Shown instead of a download while results wait to be sent. Without it nothing ever waits. */
  unsent?: string
  /** In SQL: beside such results of the user's own nothing that arrives is stored, whatever the server says of them. */
  notBeside?(records: readonly TaskRecord[]): Condition
  /** Whose results forbid it, where that isn't the table's rule. */
  reach?(): Reach
  /** In SQL: the task was begun. It stays on the phone until it is done and sent, but forbids nothing. */
  begun?: string
  /** The office may withdraw what was begun; said of those whose work thereby went. Without it such work stays. */
  withdrawn?(names: string): string

  stored: string
  empty: string
  /** How it ended is a short word, or a message that waits to be read. */
  shownAs: 'toast' | 'alert'
  /** Stands before the server's refusal, which is then a message, too. */
  refusal?: string
}

export interface Outcome {
  result: 'stored' | 'empty' | 'unsent' | 'failed'
  words: string
  /** So many of the results that hold up new tasks were refused. */
  refused?: number
}

/** In SQL: the row holds work that only the phone has. No download deletes it. */
function onlyHere({ unsent, begun }: AnyDownload): string {
  const kept = [...(unsent ? [UNSENT] : []), ...(begun ? [`isupload is not 1 and ${begun}`] : [])]
  return `(${kept.join(' or ') || 'false'})`
}

/**
 * Results that have to go out before. What the server has refused forbids nothing: it stays on the phone, and may need
 * the new tasks to be put right.
 */
async function countUnsent({ table, reach }: AnyDownload): Promise<number> {
  const { sql, values } = all(UNSENT, 'refusal is null', ownTasks(table, reach?.()))
  const [{ n }] = await selectSql<{ n: number }>(
    `select count(*) n from "${table}" where ${sql}`,
    'smartphone',
    values,
  )
  return n
}

/** Checks what is unsent, asks the server and puts its answer in the place of the old tasks. Never rejects. */
export async function download(task: AnyDownload, arrived?: Arrived): Promise<Outcome> {
  try {
    if (task.unsent && (await countUnsent(task))) return { result: 'unsent', words: task.unsent }
  } catch (error) {
    return { result: 'failed', words: problemText(error) }
  }
  return receive(task, arrived)
}

/** The same without the check, for what belongs to a download that has begun. */
export async function receive(task: AnyDownload, arrived?: Arrived): Promise<Outcome> {
  const askedBy = storedText('userno')
  try {
    const reply = await currentAnswer(task, arrived)
    // His tasks would pass for those of whoever has signed in since.
    if (storedText('userno') !== askedBy)
      return { result: 'failed', words: '登录人员已变更，请重新下载' }
    if (!isOk(reply)) return { result: 'failed', words: failureText({ data: reply }) }
    const records = (task.read ?? listed)(reply.data)
    return records.length ? await keep(task, records) : { result: 'empty', words: task.empty }
  } catch (error) {
    return { result: 'failed', words: problemText(error) }
  }
}

/**
 * The reader works on while tasks arrive. Once a result has reached the server meanwhile, the answer is older
 * than that and would bring the task back as open: the server is asked again.
 */
async function currentAnswer(task: AnyDownload, arrived?: Arrived): Promise<MisReply> {
  const before = await countSent(task)
  const reply = await task.request(arrived)
  return (await countSent(task)) > before ? currentAnswer(task, arrived) : reply
}

async function countSent({ table }: AnyDownload): Promise<number> {
  const [{ n }] = await selectSql<{ n: number }>(
    `select count(*) n from "${table}" where isupload is 1`,
  )
  return n
}

export const listed = (data: unknown) => (Array.isArray(data) ? (data as TaskRecord[]) : [])

async function keep(task: AnyDownload, records: readonly TaskRecord[]): Promise<Outcome> {
  const { table, notBeside, unsent = '' } = task
  const gone = await withdraw(task, records)
  const { sql, values } = all(
    UNSENT,
    isOwn(taskTables[table].owner),
    notBeside?.(records) ?? 'false',
  )
  const holdUp = `select refusal from "${table}" where ${sql}`
  try {
    // In the same commit: one may have been saved while the tasks were on their way.
    await store(task, records, notBeside && { unless: holdUp, values })
  } catch (error) {
    if (!isForbidden(error)) throw error
    const results = await selectSql<{ refusal: string | null }>(holdUp, 'smartphone', values)
    return { result: 'unsent', words: unsent, refused: results.filter(refusalOf).length }
  }
  noteArrival(table)
  return { result: 'stored', words: [task.stored, gone].filter(Boolean).join('\n') }
}

/** Takes begun work off the phone whose task didn't come again. A result that waits to be sent stays. */
async function withdraw(task: AnyDownload, records: readonly TaskRecord[]): Promise<string> {
  const { table, begun, withdrawn } = task
  if (!withdrawn) return ''
  const keys = records.map((record) => taskKey(table, record))
  const gone = all(`isupload is not 1 and finished is not 1 and ${begun}`, ownTasks(table), {
    sql: `${taskKeySql(table)} not in (select value from json_each(?))`,
    values: [JSON.stringify(keys)],
  })
  const rows = await selectSql<{ clientName: string }>(
    `select clientName from "${table}" where ${gone.sql}`,
    'smartphone',
    gone.values,
  )
  if (!rows.length) return ''
  await together([{ sql: `delete from "${table}" where ${gone.sql}`, values: gone.values }])
  return withdrawn(rows.map(({ clientName }) => text(clientName)).join('、'))
}

const FIRST_DOWNLOAD = 'whetherIder'
const DONE = 3

async function store(
  task: AnyDownload,
  records: readonly TaskRecord[],
  check?: Change,
): Promise<void> {
  const { table, columns, before = [], clear, afterwards, resets = [] } = task
  const { owner } = taskTables[table]
  const userNo = storedText('userno')
  const first = resets.length > 0 && storage.get(FIRST_DOWNLOAD) !== DONE
  const steps = await Promise.all(before.map((step) => step(records)))
  // Noted beforehand: on a full phone the note fails, and the next book would empty the tables once more.
  if (first) storage.set(FIRST_DOWNLOAD, DONE)
  try {
    await together([
      ...(check ? [check] : []),
      ...(first ? resets.map(emptied) : []),
      ...steps.flat(),
      ...clear.map((clearing) => without(task, clearing(records))),
      {
        insert: table,
        columns: [...new Set([...columns, owner])].join(),
        rows: records.map((record) => ({ ...record, [owner]: text(record[owner]) || userNo })),
      },
      withoutDoubles(task),
      ...(afterwards?.() ?? []),
    ])
  } catch (error) {
    if (first) storage.remove(FIRST_DOWNLOAD)
    throw error
  }
  await endDrafts(table).catch(() => {}) // They end by themselves after two weeks.
}

/** A table that holds unsent results stays whole. */
const emptied = (table: TableName): Change => ({
  sql: `delete from "${table}" where not exists (select 1 from "${table}" where ${UNSENT})`,
})

function without(task: AnyDownload, which: Condition): Change {
  const { sql, values } = all(which, `not ${onlyHere(task)}`, ownTasks(task.table))
  return { sql: `delete from "${task.table}" where ${sql}`, values }
}

/** One task, one row: that with the user's work on it, else the one that has just arrived. A colleague's work hides no task. */
function withoutDoubles(task: AnyDownload): Change {
  const { table } = task
  const own = isOwn(taskTables[table].owner)
  return {
    sql: `delete from "${table}" where rowid in (select rowid from (
      select rowid, kept, max(kept and own) over (partition by task) begun,
        row_number() over (partition by task, kept order by rowid desc) place
      from (select rowid, ${onlyHere(task)} kept, ${own.sql} own, ${taskKeySql(table)} task from "${table}"))
      where not kept and (begun or place > 1))`,
    values: own.values,
  }
}
