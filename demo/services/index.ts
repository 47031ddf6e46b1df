import { Router } from 'express'
import { geocoder } from './geocoder'
import { recognition } from './recognition'
import { streetMap } from './streetMap'
import { workflowPlatform } from './workflowPlatform'

/** Services of other companies that the app calls by addresses of their own. */
export function outsideServices(): Router {
  const router = Router()
  router.use('/recognition', recognition())
  router.use('/map', geocoder(), streetMap())
  router.use('/workflow-platform', workflowPlatform())
  return router
}
