import express from 'express'
import multer from 'multer'
import { businessServer } from './business'
import { control, faults, onlyOnce } from './control'
import { messengerDoor } from './messenger'
import { outsideApp } from './outside'
import { platformServer } from './platform'
import { outsideServices } from './services'
import { warehouseServer } from './warehouse'
import { workflowServer } from './workflow'
import { World } from './world'

/** Everything else on this origin is the app itself. */
const ours = /^\/(business|platform|services|api)\//

/** The stand-in servers of a utility, with sample data, at the paths where the app looks for them. */
export function createDemo(): express.Express {
  const world = new World()
  const app = express()
  app.locals.world = world

  const servers = express.Router()
  servers.use(byAnyAddress, onlyOnce(world), faults(world))
  servers.use(express.json({ limit: '200mb' }))
  servers.use(express.urlencoded({ extended: false, limit: '200mb' }))
  servers.use(multer({ limits: { fileSize: 50_000_000 } }).any())
  servers.use('/business/interface', businessServer())
  servers.use('/business/workflowN/api/appService', workflowServer())
  servers.use('/business/workflowN/api/dingdingService', messengerDoor())
  servers.use('/platform/qtv-mobile-api', platformServer())
  servers.use('/services/warehouse', warehouseServer())
  servers.use('/services', outsideServices())
  servers.use((request, response) => {
    response.status(404).json({ code: 404, msg: `没有此接口 ${request.path}` })
  })
  servers.use(brokenBody)

  app.use('/demo', express.json(), control(world))
  // Pages that a utility lays beside the app itself.
  app.get('/hybrid/html/pages/{*page}', outsideApp)
  app.use((request, response, next) => {
    if (ours.test(request.path)) servers(request, response, next)
    else next()
  })
  return app
}

/**
 * One edition has all of its servers behind "/api/": the path tells which of them is meant. And the account
 * page asks the gateway for the newest version by an address of its own.
 */
const byAnyAddress: express.RequestHandler = (request, _response, next) => {
  request.url = request.url
    .replace('/platform/qtv-mobile/api/user-api/api/v1/', '/platform/qtv-mobile-api/api-user/')
    .replace(/^\/api\/(?=interface\/|workflowN\/)/, '/business/')
    .replace(/^\/api\/(?=(user|auth|oss|inspect)-api\/)/, '/platform/qtv-mobile-api/api/')
    .replace(/^\/api\//, '/platform/qtv-mobile-api/api-user/')
  next()
}

const brokenBody: express.ErrorRequestHandler = (error: Error, _request, response, next) => {
  if (response.headersSent) return next(error)
  const status = 'status' in error ? Number(error.status) : 500
  response.status(status).json({ code: status, msg: error.message })
}
