import { Router } from 'express'
import type { World } from '../world'

/** The workflow engine: its dictionaries and flows. */
export function workflowServer(_world: World): Router {
  return Router()
}
