import { Router } from 'express'
import { geocoder } from './geocoder'
import { recognition } from './recognition'
import { streetMap } from './streetMap'
import { warehouse } from './warehouse'
import { workflowPlatform } from './workflowPlatform'

/** Services of other companies that the app calls by addresses of their own. */
export function outsideServices(): Router {
  const router = Router()
  router.use('/recognition', recognition())
  router.use('/map', geocoder(), streetMap())
  router.use('/workflow-platform', workflowPlatform())
  router.use('/warehouse', warehouse())
  return router
}
