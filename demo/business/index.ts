import { Router } from 'express'
import type { World } from '../world'

/** The business server: customers, readings, photos, attendance. */
export function businessServer(_world: World): Router {
  return Router()
}
