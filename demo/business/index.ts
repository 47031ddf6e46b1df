import { Router } from 'express'
import { api } from './api'
import { appManage } from './appManage'
import { appService } from './appService'
import { clientInfo } from './clientInfo'
import { copy } from './copy'
import { fee } from './fee'
import { file, readImg } from './file'
import { meterService } from './meterService'
import { system } from './system'
import { userInfo } from './userInfo'

/** The business server: customers, readings, photos, attendance. One router a family of addresses. */
export function businessServer(): Router {
  const router = Router()
  router.use('/userInfo', userInfo(), clientInfo())
  router.use('/copy', copy())
  router.use('/fee', fee())
  router.use('/file', file())
  router.use('/system', system())
  router.use('/AppManage', appManage())
  router.use('/appService', appService())
  router.use('/meterService', meterService())
  router.get('/api/external/readImg', readImg)
  router.use('/api', api())
  return router
}
