import startSqlite from '@sqlite.org/sqlite-wasm'
import { useLink } from './database'
import { createEngine } from './database/engine'
import type { Engine } from './database/link'

/** For unit tests: a fresh, empty database in memory behind `database`. */
export async function useMemoryDatabase(): Promise<void> {
  const sqlite = await startSqlite()
  const engine: Engine = {
    ...createEngine(sqlite, new sqlite.oo1.DB(':memory:')),
    copyFile: () => new Uint8Array(),
    removeFile() {},
    closeFile() {},
  }
  // As with the worker, a call takes a copy and answers later.
  useLink(async (method, argument) => {
    const copy = structuredClone(argument)
    await Promise.resolve()
    const work = engine[method] as (argument: unknown) => ReturnType<(typeof engine)[typeof method]>
    return work(copy)
  })
}
