import type { files } from './files'

/** The same files in memory, for unit tests: `vi.mock('@/platform/files', …)` hands them out. */
export function memoryFiles(): typeof files {
  const kept = new Map<string, Blob>()
  return {
    save: async (path, data) => void kept.set(path, data),
    read: async (path) => kept.get(path),
    exists: async (path) => kept.has(path),
    remove: async (path) => kept.delete(path),
    list: async (folder) => [...kept.keys()].filter((path) => path.startsWith(`${folder}/`)),
    url: async (path) => (kept.has(path) ? `blob:${path}` : undefined),
    release: () => {},
  }
}
