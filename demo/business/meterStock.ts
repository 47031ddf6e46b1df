/*
 * Checks deliveries into and out of the meter stock and swaps the meter numbers of two customers.
 * meterIn and meterOut verify the user and the dictionary codes but record nothing.
 * displaceMeterNo does change data: it writes to the customer records that other routes read.
 */
import { Router } from 'express'
import { mis, Refusal } from '../strict'
import { entryOf } from '../utility/dictionary'
import { customerOf, identity, reader } from './identity'

/** The business server's own stock of meters, and meters that hang at the wrong customer. */
const router = Router()
export default router

const batch = {
  ...identity,
  meterType: 'filled',
  store: 'text',
  meterNos: 'text',
  remark: 'text',
} as const

/**
 * Maps a member of the body to the dictionary kind its code must come from; inType, for instance,
 * is looked up under 'inttype'. Empty or absent members are skipped, so whether one is required is
 * left to the route's fields.
 */
function demandCodes(body: Record<string, string>, kinds: Record<string, string>): void {
  for (const [member, kind] of Object.entries(kinds))
    if (body[member] && !entryOf(kind, body[member])) throw new Refusal(`参数 ${member} 的值无效`)
}

router.post(
  '/meterService/meterIn',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const kinds = { inType: 'inttype', factory: 'factory', model: 'model', caliber: 'caliber' }
      demandCodes(call.body, { ...kinds, meterType: 'metertype', store: 'storeid' })
    },
    {
      encoding: 'json',
      fields: { ...batch, inType: 'filled', factory: 'filled', model: 'filled', caliber: 'filled' },
    },
  ),
)
router.post(
  '/meterService/meterOut',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      demandCodes(call.body, { outType: 'outtype', meterType: 'metertype', store: 'storeid' })
    },
    {
      encoding: 'json',
      fields: { ...batch, meterNos: 'filled', outType: 'filled', workNo: 'text' },
    },
  ),
)
router.post(
  '/userInfo/displaceMeterNo',
  mis(
    (call) => {
      const { clientId1, meterNo1, clientId2, meterNo2 } = call.body
      const [first, second] = [customerOf(call, clientId1), customerOf(call, clientId2)]
      // Both numbers are compared before either is written, so a refusal leaves both customers as
      // they were. As the body's values then equal the stored ones, they can be written crosswise
      // without a temporary.
      if (String(first.meterNo) !== meterNo1 || String(second.meterNo) !== meterNo2)
        throw new Refusal('表身号与户号不符')
      first.meterNo = meterNo2
      second.meterNo = meterNo1
    },
    {
      encoding: 'json',
      fields: {
        ltdNo: 'text',
        userNo: 'filled',
        clientId1: 'filled',
        meterNo1: 'filled',
        clientId2: 'filled',
        meterNo2: 'filled',
      },
    },
  ),
)
