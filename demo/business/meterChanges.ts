/*
 * Answers which reasons go with a type of meter change, and accepts orders to change or dismantle
 * a meter. Both order routes check that the user and the customer exist and then succeed without
 * storing anything, so no task list grows from them.
 */
import { Router } from 'express'
import type { ChangeReason } from '../../src/api/meterChanges'
import { mis } from '../strict'
import { customerOf, identity, reader } from './identity'

/** Orders to change or dismantle a customer's meter. */
const router = Router()
export default router

/** By the type of change. */
const reasons: Record<string, string[]> = {
  1: ['到期更换', '提前更换'],
  2: ['表停', '表漏', '玻璃破损'],
  3: ['用水量增大'],
  4: ['小区改造'],
}

router.post(
  '/meterService/getChangeReson',
  mis(
    ({ body }) =>
      (reasons[body.changetabletype] ?? []).map((name, index): ChangeReason => ({
        name,
        value: `${body.changetabletype}${index + 1}`,
      })),
    { encoding: 'json', fields: { ltdNo: 'text', changetabletype: 'text' } },
  ),
)
router.post(
  '/meterService/createChangeTableTask',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      customerOf(call, call.body.clientid)
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        clientid: 'filled',
        tableclerk: 'filled',
        changetabletype: 'filled',
        changetablereson: 'filled',
      },
    },
  ),
)
router.post(
  '/meterService/createDownMeter',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      customerOf(call, call.body.clientId)
    },
    {
      encoding: 'json',
      fields: { ...identity, clientId: 'filled', tableClerk: 'filled', downTableType: 'filled' },
    },
  ),
)
