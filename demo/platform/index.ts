import { Router } from 'express'
import { outsideApps } from '../outside'
import type { World } from '../world'
import { inspections } from './inspections'
import { login } from './login'
import { menus } from './menus'
import { messages } from './messages'
import { settings } from './settings'

/** The unified platform behind its gateway: who is who, menus, messages and settings. */
export function platformServer(world: World): Router {
  const router = Router()
  router.use('/api', login(world), inspections())
  router.use('/api-user', menus(), messages(world), settings())
  router.use(outsideApps())
  return router
}
