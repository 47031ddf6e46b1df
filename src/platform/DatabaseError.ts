/** What goes wrong in the database, as data that can leave the worker. */
export interface Failure {
  message: string
  /** Without its values: these may be about people, and errors end up in logs. */
  statement: string
  /** SQLite's extended result code, or 0 when SQLite itself wasn't reached. */
  code: number
}

/** No code of SQLite's: a transaction has met what forbids it. */
export const FORBIDDEN = -1
/** Neither: the browser has closed the files. */
export const CLOSED = -2

export class DatabaseError extends Error implements Failure {
  override name = 'DatabaseError'
  readonly statement: string
  readonly code: number

  constructor({ message, statement, code }: Failure) {
    super(message)
    this.statement = statement
    this.code = code
  }
}
