import { resolve } from 'node:path'
import { Router, type Request } from 'express'

/** Where the web apps beside the app live: on the origin by which the app was opened. */
export function outsideAddress(request: Request): string {
  return `${request.protocol}://${request.get('host')}/platform/qtv-mobile-api/outside/`
}

/** One small web app answers for all of them, and for the pages with the small print. */
export function outsideApps(): Router {
  const router = Router()
  router.get(['/outside/{*page}', '/app/:page'], (_request, response) => {
    response.sendFile(resolve('demo/platform/outside.html'))
  })
  return router
}
