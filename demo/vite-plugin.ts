import type { Express } from 'express'
import { runnerImport, type Connect, type Plugin, type ViteDevServer } from 'vite'
import type { createDemo } from '.'

type DemoModule = { createDemo: typeof createDemo }

const entry = '/demo/index.ts'

/**
 * Serves the stand-in servers on the app's own origin, in development and in the preview of a build.
 * Paths that begin with one of `except` are left to a real server.
 */
export function demoServers({ except }: { except: string[] }): Plugin {
  const standIn =
    (demo: Connect.NextHandleFunction): Connect.NextHandleFunction =>
    (request, response, next) =>
      except.some((path) => request.url?.startsWith(path)) ? next() : demo(request, response, next)
  return {
    name: 'demo-servers',
    configureServer(server) {
      server.middlewares.use(standIn(latestDemo(server)))
    },
    async configurePreviewServer(server) {
      const { module } = await runnerImport<DemoModule>(`.${entry}`)
      server.middlewares.use(standIn(module.createDemo()))
    },
  }
}

/** What is changed in `demo/` holds from the next request on, without a restart. */
function latestDemo(server: ViteDevServer): Connect.NextHandleFunction {
  let loaded: DemoModule | undefined
  let app: Express
  return async (request, response, next) => {
    try {
      const latest = (await server.ssrLoadModule(entry)) as DemoModule
      if (latest !== loaded) {
        loaded = latest
        app = latest.createDemo()
      }
      app(request as never, response as never, next)
    } catch (error) {
      next(error)
    }
  }
}
