import { resolve } from 'node:path'
import type { Rolldown } from 'vite'

type Modules = Pick<Rolldown.ChunkingContext, 'getModuleInfo'>

const app = ['src/main.ts', 'src/pages/newPages/home/index.vue']

/**
 * Puts the app's code into few files, since each costs a phone a request, mostly dearer than its bytes: what the
 * home tab needs, what that shares with the pages shown in a frame, and what many pages share.
 */
export function fewFiles(htmlPages: string[]) {
  let first: { home: Set<string>; framed: Set<string> } | undefined
  const name = (id: string, modules: Modules) => {
    first ??= {
      home: neededBy(app, modules),
      framed: neededBy(
        htmlPages.filter((page) => page !== 'index.html'),
        modules,
      ),
    }
    if (!first.home.has(id)) return null
    return first.framed.has(id) ? 'base' : 'home'
  }
  return {
    groups: [
      { name, debugName: 'first', minShareCount: 2, priority: 1 },
      { name: 'common', minShareCount: 12 },
    ],
  }
}

/** These files with all that they import at once. */
function neededBy(files: string[], modules: Modules): Set<string> {
  const needed = new Set<string>()
  const visit = (id: string) => {
    if (needed.has(id)) return
    needed.add(id)
    modules.getModuleInfo(id)?.importedIds.forEach(visit)
  }
  files.forEach((file) => visit(resolve(file)))
  return needed
}
