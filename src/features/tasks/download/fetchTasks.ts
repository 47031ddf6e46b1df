import { problemText } from '@/common/problemText'
import { all } from '@/common/sqllite_utils/condition'
import { isForbidden, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, ownTasks, taskKey, taskKeySql, taskTables, UNSENT } from '@/common/tasks'
import { isRefusedWithOthers, refusalOf } from '@/engines/outbox'
import { failureText } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'
import { storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { noteArrival } from './arrivals'
import { storeTasks } from './storeTasks'
import { listed, type AnyDownload, type Arrived, type TaskRecord } from './taskDownload'

export interface Outcome {
  result: 'stored' | 'empty' | 'unsent' | 'failed'
  words: string
  /** So many of the results that hold up new tasks were refused. */
  refused?: number
}

/**
 * How many results have to be sent before new tasks may come. Those that the server has refused don't count: they stay
 * on the phone, and may need the new tasks to be put right.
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
    const reply = await freshReply(task, arrived)
    // His tasks would pass for those of whoever has signed in since.
    if (!isStillWith(askedBy)) return { result: 'failed', words: '登录人员已变更，请重新下载' }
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
async function freshReply(task: AnyDownload, arrived?: Arrived): Promise<MisReply> {
  const before = await countSent(task)
  const reply = await task.request(arrived)
  return (await countSent(task)) > before ? freshReply(task, arrived) : reply
}

async function countSent({ table }: AnyDownload): Promise<number> {
  const [{ n }] = await selectSql<{ n: number }>(
    `select count(*) n from "${table}" where isupload is 1`,
  )
  return n
}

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
    await storeTasks(task, records, notBeside && { unless: holdUp, values })
  } catch (error) {
    if (!isForbidden(error)) throw error
    const results = await selectSql<{ refusal: string | null }>(holdUp, 'smartphone', values)
    const refused = results.filter((each) => refusalOf(each) || isRefusedWithOthers(each))
    return { result: 'unsent', words: unsent, refused: refused.length }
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
