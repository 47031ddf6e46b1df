import { basename, extname, resolve } from 'node:path'
import type { Rolldown } from 'vite'

type Modules = Pick<Rolldown.ChunkingContext, 'getModuleInfo'>

const app = resolve('src/main.ts')
/** What a first start needs right after the first page. */
const soon = ['src/pages/user/login.vue', 'src/platform/dialogs/DialogHost.vue'].map((file) =>
  resolve(file),
)

/**
 * Puts the app's code into few files, since each costs a phone a request, mostly dearer than its bytes. The home tab's
 * code comes with the app, and the login page needs one file more. The other pages of a feature share one, and what
 * several features need lies in another.
 */
export function fewFiles(htmlPages: string[]) {
  let places: Map<string, string> | undefined
  const name = (id: string, modules: Modules) =>
    (places ??= placesOf(
      htmlPages.map((page) => resolve(page)),
      modules,
    )).get(id)
  return { includeDependenciesRecursively: false, groups: [{ name, debugName: 'opened together' }] }
}

/** The file of each module; those that aren't named are left to the bundler. */
function placesOf([, ...framedPages]: string[], modules: Modules): Map<string, string> {
  const info = (id: string) => modules.getModuleInfo(id)
  const framed = withImports(framedPages, info)
  const places = new Map<string, string>()
  const put = (id: string, place: string) => places.has(id) || places.set(id, place)

  const opened = withImports([app], info)
  opened.delete(app) // A page that uses only a part of the app must not start it.
  for (const id of opened) put(id, framed.has(id) ? 'base' : 'home')
  for (const id of withImports(soon, info)) put(id, 'login')

  const users = new Map<string, Set<string>>()
  for (const start of lateStarts(info)) {
    const feature = featureOf(start, info)
    for (const id of withImports([start], info)) {
      if (!isLibrary(id)) users.set(id, (users.get(id) ?? new Set()).add(feature))
    }
  }
  for (const [id, features] of users) {
    put(id, isStyle(id) ? 'styles' : features.size > 1 ? 'common' : [...features][0])
  }
  return places
}

type Info = Modules['getModuleInfo']

const isStyle = (id: string) => /\.css$|[?&]type=style&/.test(id)
/** A map, a camera's reader or a chart is large, and few open it. */
const isLibrary = (id: string) => /node_modules\/(?!vant|virtua)/.test(id)

/** These modules with all that they import at once. */
function withImports(starts: string[], info: Info): Set<string> {
  const needed = new Set(starts)
  for (const id of needed) {
    // Whoever uses one of Vant's controls names the list of all, and with it the styles of that one.
    if (id.endsWith('/vant/es/index.mjs')) continue
    needed.add(id.replace('/style/index.mjs', '/index.mjs'))
    info(id)?.importedIds.forEach((next) => needed.add(next))
  }
  return needed
}

/** What is imported only when it is wanted: pages above all. */
function lateStarts(info: Info): Set<string> {
  const seen = new Set([app])
  const late = new Set<string>()
  for (const id of seen) {
    const { importedIds = [], dynamicallyImportedIds = [] } = info(id) ?? {}
    dynamicallyImportedIds.forEach((start) => late.add(start))
    for (const next of [...importedIds, ...dynamicallyImportedIds]) seen.add(next)
  }
  return late
}

/** A page's is the first one that it uses. What else comes late is small, or few want it: it stays by itself. */
function featureOf(start: string, info: Info): string {
  if (!start.includes('/src/pages/')) return basename(start, extname(start))
  for (const id of withImports([start], info)) {
    const [, feature] = /src\/features\/(\w+)\//.exec(id) ?? []
    if (feature) return feature
  }
  return 'rest'
}
