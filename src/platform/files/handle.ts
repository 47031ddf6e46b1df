/** Where a path leads in the browser's origin-private file system. */

export const parts = (path: string) => path.split('/').filter((part) => part && part !== '.')

export async function folder(names: string[], create = false) {
  let found = await navigator.storage.getDirectory()
  for (const name of names) found = await found.getDirectoryHandle(name, { create })
  return found
}

export async function handle(path: string, create = false) {
  const names = parts(path)
  const name = names.pop()
  if (!name) throw new TypeError('A file needs a name')
  return (await folder(names, create)).getFileHandle(name, { create })
}
