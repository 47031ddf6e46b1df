import { Router } from 'express'
import { mis } from '../strict'
import { utility } from '../utility'
import { feeParameters } from '../utility/fees'
import { reader } from './identity'

/** `appService/…`: prices, shares and quotas for the fee estimate on the phone. */
export function appService(): Router {
  const router = Router()
  router.post(
    '/getCbjSysParams',
    mis(
      (call) => {
        const { userno } = reader(call, call.body.cby)
        return feeParameters(utility(call.world).customersOf(userno))
      },
      { encoding: 'form', fields: { cby: 'filled', cblx: 'number' } },
    ),
  )
  return router
}
