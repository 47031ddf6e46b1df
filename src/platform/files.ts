import { database } from './database'
import { folder, handle, parts } from './files/handle'

/**
 * Private files that outlive the page, found by their path ("_doc/photos/20240105/x.jpg").
 * They lie in the browser's origin-private file system.
 */

const isMissing = (error: unknown) =>
  error instanceof DOMException && ['NotFoundError', 'TypeMismatchError'].includes(error.name)

/** What `work` gives, or `otherwise` when the file or its folder isn't there. */
async function ifThere<T, O>(work: () => Promise<T>, otherwise: O): Promise<T | O> {
  try {
    return await work()
  } catch (error) {
    if (isMissing(error)) return otherwise
    throw error
  }
}

async function* filesBelow(
  directory: FileSystemDirectoryHandle,
  path: string,
): AsyncGenerator<string> {
  for await (const [name, entry] of directory.entries()) {
    if (entry.kind === 'file') yield path + name
    else yield* filesBelow(entry as FileSystemDirectoryHandle, `${path}${name}/`)
  }
}

/** The database's worker writes it, as a page can't in every browser. A write that breaks off leaves no file. */
async function save(path: string, data: Blob): Promise<void> {
  try {
    await database.saveFile(path, data)
  } catch (error) {
    await remove(path).catch(() => {})
    throw error
  }
}

const read = (path: string): Promise<Blob | undefined> =>
  ifThere(async () => (await handle(path)).getFile(), undefined)

const exists = (path: string): Promise<boolean> =>
  ifThere(async () => Boolean(await handle(path)), false)

/** True when a file was removed, false when there was none. */
const remove = (path: string): Promise<boolean> =>
  ifThere(async () => {
    const names = parts(path)
    const name = names.pop() ?? ''
    await (await folder(names)).removeEntry(name)
    return true
  }, false)

/** Full paths of all files in a folder and the folders below it. */
const list = (path: string): Promise<string[]> =>
  ifThere(async () => {
    const names = parts(path)
    const prefix = names.map((name) => `${name}/`).join('')
    const found: string[] = []
    for await (const file of filesBelow(await folder(names), prefix)) found.push(file)
    return found
  }, [])

/** An address for <img>; give it back with `release` when the picture leaves the screen. */
async function url(path: string): Promise<string | undefined> {
  const data = await read(path)
  return data && URL.createObjectURL(data)
}

const release = (address: string): void => URL.revokeObjectURL(address)

/** The file as a text that stands for it in a page ("data:image/jpeg;base64,…"). */
export function toDataUrl(data: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(data)
  })
}

export const files = {
  save,
  read,
  exists,
  remove,
  list,
  url,
  release,
}
