import { ref } from 'vue'
import { counted } from './atRest'
import type { Affected, BoundCheck, BoundRows, BoundStatement, Tables } from './database/engine'
import { DatabaseError, FORBIDDEN, type Failure } from './DatabaseError'
import type { DatabaseState } from './database/line'
import { lookForRoom } from './phoneFull'
import { linkToWorker, type Engine, type Link } from './database/link'
import type { SqlValue } from './database/values'

export { DatabaseError, FORBIDDEN }
export type { Affected, DatabaseState, SqlValue }
export type Row = Record<string, SqlValue>

export interface Statement {
  sql: string
  /** Bound in order as they are; undefined as NULL. */
  values?: readonly unknown[]
}
export interface RowsInsert {
  /** The table's name. */
  insert: string
  columns: readonly string[]
  rows: readonly (readonly unknown[])[]
}
/** Forbids a transaction in which it finds a row. */
export interface Check {
  unless: string
  values?: readonly unknown[]
}

const state = ref<DatabaseState>('opening')
const problem = ref('')
let link: Link | undefined
let takeOver = () => {}

function tell(now: DatabaseState, words = '') {
  state.value = now
  problem.value = words
}

/** Puts another engine behind `database`. */
export function useLink(other: Link) {
  link = other
  tell('open')
}

/** Without this promise the browser may clear the files when the phone runs out of room. */
const promised = ref<boolean>()

let first = () => {}

function start(): Link {
  if (link) return link
  navigator.storage?.persist?.().then(
    (kept) => (promised.value = kept),
    () => (promised.value = false),
  )
  ;({ link, takeOver } = linkToWorker(tell))
  first()
  return link
}

async function ask<K extends keyof Engine>(method: K, argument: Parameters<Engine[K]>[0]) {
  try {
    return await counted(start()(method, argument))
  } catch (error) {
    const failure = new DatabaseError(error as Failure)
    if (isUnreadable(method, failure.code)) tell('damaged', failure.message)
    else lookForRoom(failure)
    throw failure
  }
}

const CORRUPT = 11
const NOT_A_DATABASE = 26
const DISK = 10

/** A disk that refuses to write may only be full, which the page itself tells. */
function isUnreadable(method: keyof Engine, code: number): boolean {
  const kind = code & 0xff
  return [CORRUPT, NOT_A_DATABASE].includes(kind) || (kind === DISK && method === 'select')
}

function plain(value: unknown): SqlValue {
  if (typeof value === 'string' || typeof value === 'number') return value
  if (value === undefined || value === null) return null
  if (typeof value === 'boolean') return Number(value)
  throw new TypeError(`A ${typeof value} can't be stored`)
}

const bound = ({ sql, values = [] }: Statement): BoundStatement => ({
  sql,
  values: values.map(plain),
})

const boundCheck = ({ unless, values = [] }: Check): BoundCheck => ({
  unless,
  values: values.map(plain),
})

const boundRows = ({ insert, columns, rows }: RowsInsert): BoundRows => ({
  insert,
  columns: [...columns],
  rows: rows.map((row) => row.map(plain)),
})

/** The lasting SQLite database. Statements run in the order in which they are issued. */
export const database = {
  state,
  /** Why it isn't open. */
  problem,
  /** Whether the browser keeps the files for good; undefined until it has answered. */
  promised,

  /** `run` makes the first statements of all, as soon as anybody needs the database. */
  beforeAll(run: () => void): void {
    first = run
  },

  /** Loads it, unless a statement did already. */
  start: () => void start(),

  /**
   * To be called before any statement: tables of an older version get the columns that these have more. Resolves once
   * the database is open; statements needn't wait for it.
   */
  async open(tables: Tables): Promise<void> {
    try {
      await ask('addMissingColumns', tables)
    } catch (error) {
      if (state.value === 'open') {
        tell(
          'impossible',
          `本机数据库无法更新，请检查存储空间后重新打开应用。（${(error as Error).message}）`,
        )
      }
      throw error
    }
  },

  /** While another window has it: that one ends what it is doing, and this one goes on. */
  takeOver: () => takeOver(),

  isOpen: () => state.value === 'open',

  async close(): Promise<void> {
    const closing = link
    link = undefined
    tell('opening')
    await closing?.('closeFile', undefined)
  },

  /** The file as it lies on the phone, for whoever can still read something in it. */
  copy: () => ask('copyFile', undefined),

  /** The next start begins with an empty database. */
  remove: () => ask('removeFile', undefined),

  /** For `files`. */
  saveFile: (path: string, data: Blob) => ask('saveFile', { path, data }),

  async select(sql: string, values?: readonly unknown[]): Promise<Row[]> {
    const { columns, rows } = await ask('select', bound({ sql, values }))
    return rows.map((row) => {
      const record: Row = {}
      columns.forEach((column, i) => (record[column] = row[i]))
      return record
    })
  },

  async run(sql: string, values?: readonly unknown[]): Promise<Affected> {
    return ask('run', bound({ sql, values }))
  },

  /** Commits once. A refused row leaves the others in; the first refusal comes back. */
  async insertRows(batch: RowsInsert): Promise<{ inserted: number; firstError?: DatabaseError }> {
    const { inserted, firstError } = await ask('insertRows', boundRows(batch))
    const refused = firstError && new DatabaseError(firstError)
    lookForRoom(refused)
    return { inserted, firstError: refused }
  },

  /** All or nothing, and no other statement in between. */
  async transaction(work: readonly (Statement | RowsInsert | Check)[]): Promise<Affected[]> {
    return ask(
      'transaction',
      work.map((step) => {
        if ('unless' in step) return boundCheck(step)
        return 'insert' in step ? boundRows(step) : bound(step)
      }),
    )
  },
}
