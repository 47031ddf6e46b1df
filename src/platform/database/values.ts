import type { PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'

export type SqlValue = string | number | null

/** SQLite's own functions. The library's wrappers around them cost ten times as much a value. */
interface Exports {
  sqlite3_bind_text(statement: number, at: number, text: number, bytes: number, life: 0): number
  sqlite3_bind_double(statement: number, at: number, value: number): number
  sqlite3_bind_int64(statement: number, at: number, value: bigint): number
  sqlite3_bind_null(statement: number, at: number): number
  sqlite3_column_type(statement: number, column: number): number
  sqlite3_column_int64(statement: number, column: number): bigint
  sqlite3_column_double(statement: number, column: number): number
  sqlite3_column_text(statement: number, column: number): number
  sqlite3_column_bytes(statement: number, column: number): number
}

/** Texts up to this length are mostly codes and digits, which need no decoder. */
const SHORT = 32

/** Carries wide rows into prepared statements and out of them. */
export function createValues({ capi, wasm }: Sqlite3Static) {
  const sqlite = wasm.exports as unknown as Exports
  const encoder = new TextEncoder()
  const decoder = new TextDecoder()
  let room = 1 << 16
  let buffer = wasm.alloc(room)

  function write(text: string, at: number): number {
    const heap = wasm.heap8u()
    if (text.length <= SHORT) {
      let i = 0
      for (; i < text.length; i++) {
        const letter = text.charCodeAt(i)
        if (letter > 127) break
        heap[at + i] = letter
      }
      if (i === text.length) return i
    }
    return encoder.encodeInto(text, heap.subarray(at, buffer + room)).written
  }

  function read(at: number, bytes: number): string {
    const heap = wasm.heap8u()
    if (bytes <= SHORT) {
      let text = ''
      let i = 0
      for (; i < bytes && heap[at + i] < 128; i++) text += String.fromCharCode(heap[at + i])
      if (i === bytes) return text
    }
    return decoder.decode(heap.subarray(at, at + bytes))
  }

  /** The statement must have run before the next row is bound: both use one buffer. */
  function bindRow({ pointer }: PreparedStatement, row: readonly SqlValue[]): void {
    const statement = pointer as number
    let need = 0
    for (const value of row) if (typeof value === 'string') need += value.length * 3
    if (need > room) {
      wasm.dealloc(buffer)
      buffer = wasm.alloc(need)
      room = need
    }
    let at = buffer
    row.forEach((value, i) => {
      if (typeof value === 'string') {
        const bytes = write(value, at)
        sqlite.sqlite3_bind_text(statement, i + 1, at, bytes, 0)
        at += bytes
      } else if (value === null) sqlite.sqlite3_bind_null(statement, i + 1)
      else if (Number.isSafeInteger(value)) {
        sqlite.sqlite3_bind_int64(statement, i + 1, BigInt(value))
      } else sqlite.sqlite3_bind_double(statement, i + 1, value)
    })
  }

  function readValue(statement: number, column: number): SqlValue {
    switch (sqlite.sqlite3_column_type(statement, column)) {
      case capi.SQLITE_NULL:
        return null
      case capi.SQLITE_FLOAT:
        return sqlite.sqlite3_column_double(statement, column)
      case capi.SQLITE_INTEGER: {
        const value = sqlite.sqlite3_column_int64(statement, column)
        // An identity number in an integer column has more digits than a number keeps.
        return Number.isSafeInteger(Number(value)) ? Number(value) : String(value)
      }
      default: {
        const at = sqlite.sqlite3_column_text(statement, column)
        return read(at, sqlite.sqlite3_column_bytes(statement, column))
      }
    }
  }

  function readRow({ pointer }: PreparedStatement, columns: number): SqlValue[] {
    return Array.from({ length: columns }, (_, column) => readValue(pointer as number, column))
  }

  return { bindRow, readRow }
}
