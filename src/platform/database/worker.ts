import startSqlite from '@sqlite.org/sqlite-wasm'
import { createEngine, fileSettings } from './engine'
import { CLOSED, type Failure } from '../DatabaseError'
import type { DatabaseState, Place } from './line'
import type { Call, Engine, Message } from './link'
import { FILE, FOLDER, LOCK } from './place'
import { write } from '../files/write'
import { isIphone } from '../phone'
import { FULL, isPhoneFull } from '../phoneFull'

const poolOptions = {
  directory: FOLDER,
  /** Without this the library deletes the tasks whenever one of its files can't be opened yet. */
  preserveOnInitFailure: true,
  /** A refused attempt must not stand for the next one. The library's types lack the option. */
  forceReinitIfPreviouslyFailed: true,
}

const post = (message: Message) => self.postMessage(message)
const tell = (state: DatabaseState, problem = '') => post({ state, problem })
const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

let leave = new AbortController()
let join = () => {}
let joined = Promise.resolve()

/** The page knows whether this window may have the files. */
function stand({ inLine }: Place): void {
  if (inLine) return join()
  leave.abort()
  leave = new AbortController()
  joined = new Promise((resolve) => (join = resolve))
}

/** Whoever gets the lock keeps it for as long as he lives. False when he left the line. */
const own = (signal: AbortSignal) =>
  new Promise<boolean>((resolve, reject) => {
    navigator.locks
      .request(LOCK, { signal }, () => {
        resolve(true)
        return new Promise(() => {})
      })
      .catch((error) => (signal.aborted ? resolve(false) : reject(error)))
  })

/** A reload meets the lock of the page before it for a moment, which is nothing to tell anybody. */
async function ownFiles(): Promise<void> {
  for (let isOwner = false; !isOwner;) {
    await joined
    const { signal } = leave
    const notice = setTimeout(() => tell('waiting'), 1000)
    isOwner = await own(signal)
    clearTimeout(notice)
  }
  tell('opening')
}

async function open(): Promise<Engine> {
  if (!self.isSecureContext) {
    throw new Error('请通过 https 地址打开应用，否则浏览器无法在本机保存数据。')
  }
  if (!('createSyncAccessHandle' in FileSystemFileHandle.prototype)) {
    throw new Error('此浏览器无法在本机保存数据，请更新浏览器后再打开应用。')
  }
  const sqlite = await startSqlite()
  await ownFiles()
  // The browser lets go of a closed page's files a little later than of its lock.
  for (let attempt = 1; ; attempt++) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs(poolOptions)
      // A first start that broke off may have left one file only. The database needs a second one for any change.
      await pool.reserveMinimumCapacity(2)
      const db = new pool.OpfsSAHPoolDb(FILE)
      db.exec(fileSettings)
      return {
        ...createEngine(sqlite, db),
        copyFile: () => pool.exportFile(FILE) as Uint8Array<ArrayBuffer>,
        removeFile() {
          db.close()
          pool.unlink(FILE)
        },
        closeFile() {
          db.close()
          setTimeout(self.close) // The answer goes first. The next worker gets the lock.
        },
        saveFile: ({ path, data }) => write(path, data),
      }
    } catch (error) {
      if (attempt === 40) {
        const reason = error instanceof Error ? error.message : String(error)
        throw new Error(
          `无法在本机保存数据。请检查存储空间，并关闭浏览器的无痕模式。（${reason}）`,
          { cause: error },
        )
      }
      await pause(50)
    }
  }
}

const engine = open()
engine.then(
  () => tell('open'),
  (error: Error) => tell('impossible', error.message),
)

/** SQLite's codes for a file that it can't read or open, and that of an error which isn't its own. */
const UNREACHABLE = [10, 14, 0]

/** Safari may close the files of an app that is out of sight. SQLite can't tell that from a broken disk. */
async function areFilesClosed(): Promise<boolean> {
  if (!isIphone()) return false // The whole file is read, on a full phone after each save.
  try {
    ;(await engine).copyFile()
    return false
  } catch (error) {
    return (error as Error).name === 'InvalidStateError'
  }
}

// Every call waits for the same promise, so they run in the order in which they came.
self.onmessage = async ({ data }: MessageEvent<Call | Place>) => {
  if ('inLine' in data) return stand(data)
  const { id, method, argument } = data
  try {
    const work = (await engine)[method] as (argument: unknown) => unknown
    post({ id, result: await work(argument) })
  } catch (error) {
    const failure: Failure =
      error instanceof Error
        ? { message: error.message, statement: '', code: isPhoneFull(error) ? FULL : 0 }
        : (error as Failure)
    if (UNREACHABLE.includes(failure.code & 0xff) && (await areFilesClosed())) failure.code = CLOSED
    post({ id, failure })
  }
}
