import { basename, extname, resolve } from 'node:path'
import type { Rolldown } from 'vite'

type Modules = Pick<Rolldown.ChunkingContext, 'getModuleInfo'>
type Info = Modules['getModuleInfo']

const app = resolve('src/main.ts')
/** What a first start needs right after the first page. */
const soon = ['src/pages/user/login.vue', 'src/platform/dialogs/DialogHost.vue']

/**
 * Puts the app's code into few files, since each costs a phone a request, mostly dearer than its bytes. The home tab's
 * code comes with the app, and the login page needs one file more. The other pages of a feature share one, and what
 * several features need lies in another.
 */
export function fewFiles(htmlPages: string[]) {
  let places: Map<string, string> | undefined
  const name = (id: string, modules: Modules) =>
    (places ??= placesOf(htmlPages, (module) => modules.getModuleInfo(module))).get(id)
  return { includeDependenciesRecursively: false, groups: [{ name, debugName: 'opened together' }] }
}

/** The file of each module. Left to itself, the bundler may put one where it runs too late. */
function placesOf([, ...framedPages]: string[], info: Info): Map<string, string> {
  const places = new Map<string, string>()
  const put = (ids: Iterable<string>, placeOf: (id: string) => string) => {
    for (const id of ids) if (!places.has(id) && !isStart(id)) places.set(id, placeOf(id))
  }
  const framed = withImports(framedPages, info)
  const opened = withImports([app], info)
  put(opened, (id) => (framed.has(id) ? 'base' : 'home'))
  const libraries = (id: string) =>
    [...withImports([id], info)]
      .filter((part) => !opened.has(part))
      .flatMap((part) => libraryOf(part) ?? [])
  put(framed, (id) => libraryOf(id) ?? libraries(id)[0] ?? 'framed')
  put(withImports(soon, info), () => 'login')

  const users = new Map<string, Set<string>>()
  for (const start of lateStarts(info)) {
    const feature = featureOf(start, info)
    for (const id of withImports([start], info)) {
      users.set(id, (users.get(id) ?? new Set()).add(feature))
    }
  }
  put(users.keys(), (id) => {
    const [feature, ...others] = users.get(id)!
    if (libraryOf(id)) return libraryOf(id)!
    if (isStyle(id)) return 'styles'
    const [library] = libraries(id).sort()
    if (library) return `with-${library}`
    return others.length ? 'common' : feature
  })
  return places
}

/** Whether a module starts a page as soon as it is loaded. In a shared file it would start with other pages, too. */
const isStart = (id: string) => id === app || /\.html($|\?html-proxy)/.test(id)

const isStyle = (id: string) => /\.css$|[?&]type=style&/.test(id)

/** A map, a camera's reader or a chart is large, and few open it: no page without one may wait for it. */
const libraryOf = (id: string) =>
  /node_modules\/(?!vant|virtua|@vant|@tabler)@?([\w-]+)/.exec(id)?.[1]

/** These modules with all that they import at once. */
function withImports(starts: string[], info: Info): Set<string> {
  const needed = new Set(starts.map((file) => resolve(file)))
  for (const id of needed) {
    // A page imports a control of Vant by the list of all controls, which would bring them all along.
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

/** The feature that a page belongs to: the first one that it imports. Anything else that comes late stays by itself. */
function featureOf(start: string, info: Info): string {
  if (!start.includes('/src/pages/')) return basename(start, extname(start))
  for (const id of withImports([start], info)) {
    const [, feature] = /src\/features\/(\w+)\//.exec(id) ?? []
    if (feature) return feature
  }
  return 'rest'
}
