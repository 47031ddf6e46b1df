import { Router } from 'express'
import type { Fields } from '../fields'
import { mis } from '../strict'
import { customerOf } from './identity'

/** Periodic checks of meters. */
const router = Router()
export default router

/** A check that was just made names the customer in small letters and has no photo. */
const cycleCheck: Fields = {
  copyId: 'filled',
  clientId: 'filled?',
  clientid: 'filled?',
  cliber: 'text',
  meterNo: 'text',
  factory: 'text',
  meterType: 'text',
  thisTo: 'text',
  cycleDate: 'text',
  PhotoFile: 'text?',
  remark: 'text',
  isupload: 'text',
  finished: 'text',
}

router.post(
  '/api/cycle/uploadCycleData',
  mis<{ clientId?: string; clientid?: string }[]>(
    (call) => {
      const checked = call.body.map(({ clientId, clientid }) =>
        customerOf(call, clientId ?? clientid),
      )
      for (const customer of checked) customer.cycleFinish = '2'
    },
    { encoding: 'json', fields: [cycleCheck] },
  ),
)
