import { Router } from 'express'
import type { World } from '../world'

/** The unified platform behind its gateway. */
export function platformServer(_world: World): Router {
  return Router()
}
