import { handle } from './handle'

/** The standard types give it to workers only. */
interface OpenFile {
  write(data: Uint8Array, place: { at: number }): number
  flush(): void
  close(): void
}
interface InWorker {
  createSyncAccessHandle(): Promise<OpenFile>
}

/** A video needn't fit into the phone's memory. */
const PIECE = 4 * 1024 * 1024

/** Writes a new file from within a worker, the only place where every browser can. */
export async function write(path: string, data: Blob): Promise<void> {
  const found: unknown = await handle(path, true)
  const file = await (found as InWorker).createSyncAccessHandle()
  try {
    for (let at = 0; at < data.size; at += PIECE) {
      const piece = new Uint8Array(await data.slice(at, at + PIECE).arrayBuffer())
      // A full phone makes Chromium name more bytes than there are.
      const isWhole = file.write(piece, { at }) === piece.length
      if (!isWhole) throw new DOMException('No room', 'QuotaExceededError')
    }
    file.flush()
  } finally {
    file.close()
  }
}
