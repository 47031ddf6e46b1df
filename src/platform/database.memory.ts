import startSqlite from '@sqlite.org/sqlite-wasm'
import { useLink } from './database'
import { createEngine } from './database/engine'
import type { Engine } from './database/link'

/** For unit tests: a fresh, empty database in memory behind `database`. Gives it for an app that starts again. */
export async function useMemoryDatabase(): Promise<{ link: Parameters<typeof useLink>[0] }> {
  const sqlite = await startSqlite()
  const engine: Engine = {
    ...createEngine(sqlite, new sqlite.oo1.DB(':memory:')),
    copyFile: () => new Uint8Array(),
    removeFile() {},
    closeFile() {},
    async saveFile() {},
  }
  // As with the worker, a call takes a copy and answers later.
  const link: Parameters<typeof useLink>[0] = async (method, argument) => {
    const copy = structuredClone(argument)
    await Promise.resolve()
    const work = engine[method] as (argument: unknown) => ReturnType<(typeof engine)[typeof method]>
    return work(copy)
  }
  useLink(link)
  return { link }
}
