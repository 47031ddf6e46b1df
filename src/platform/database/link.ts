import { CLOSED, type Failure } from '../DatabaseError'
import type { Statements } from './engine'
import { lineUp, type DatabaseState, type Place } from './line'
import { onForeground } from '../foreground'
import { isIphone } from '../phone'

/** The file as a whole; SQLite needn't be able to read it. */
export interface Files {
  copyFile(): Uint8Array<ArrayBuffer>
  removeFile(): void
  /** Lets go of it; the engine ends. */
  closeFile(): void
  /** Writes another one, beside the database. */
  saveFile(file: { path: string; data: Blob }): Promise<void>
}

export type Engine = Statements & Files

/** Carries one call to the engine, in the order in which they are made. Rejects with a `Failure`. */
export type Link = <K extends keyof Engine>(
  method: K,
  argument: Parameters<Engine[K]>[0],
) => Promise<ReturnType<Engine[K]>>

export interface Call {
  id: number
  method: keyof Engine
  argument: unknown
}
export type Message =
  | { state: DatabaseState; problem: string }
  | { id: number; result: unknown }
  | { id: number; failure: Failure }

/** Milliseconds that a page must have lasted before it begins anew, so that it can't do so without end. */
const WORTHWHILE = 10_000
/** Reads the file itself, not what SQLite remembers of it. */
const LOOK = 'pragma shrink_memory; select 1 from sqlite_schema'

/** Starts the worker that owns the files. Calls wait there until the database is open. */
export function linkToWorker(tell: (state: DatabaseState, problem: string) => void) {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  const waiting = new Map<number, { resolve(result: unknown): void; reject(why: Failure): void }>()
  let calls = 0
  let broken: Failure | undefined
  const line = lineUp((inLine) => worker.postMessage({ inLine } satisfies Place), tell)

  // Safari keeps a page that was left, and with it the files: the app, opened anew, would wait for them for good.
  // Chromium takes them from such a page.
  addEventListener('pagehide', ({ persisted }) => {
    if (!persisted || !isIphone()) return
    worker.terminate()
    addEventListener('pageshow', () => location.reload())
  })

  worker.onmessage = ({ data }: MessageEvent<Message>) => {
    if ('state' in data) return line.hear(data.state, data.problem)
    if ('failure' in data && data.failure.code === CLOSED && performance.now() > WORTHWHILE) {
      return location.reload() // As if the phone had dropped the page meanwhile: its forms are there again.
    }
    const call = waiting.get(data.id)
    waiting.delete(data.id)
    if ('failure' in data) call?.reject(data.failure)
    else call?.resolve(data.result)
  }
  worker.onerror = (event) => {
    broken = { message: event.message || '数据库组件无法加载', statement: '', code: 0 }
    tell('impossible', `本机数据库无法启动，请重新打开应用。（${broken.message}）`)
    for (const { reject } of waiting.values()) reject(broken)
    waiting.clear()
  }

  const link: Link = (method, argument) =>
    new Promise((resolve, reject) => {
      if (broken) return reject(broken)
      const id = ++calls
      waiting.set(id, { resolve: resolve as (result: unknown) => void, reject })
      worker.postMessage({ id, method, argument } satisfies Call)
    })

  // Safari may have closed the files meanwhile. A photo that is taken before anybody notices would be lost.
  onForeground((now) => {
    if (now && isIphone()) link('run', { sql: LOOK, values: [] }).catch(() => {})
  })
  return { link, takeOver: line.takeOver }
}
