import { Router } from 'express'
import { mis } from '../strict'
import { utility } from '../utility'
import { customerOf, identity, reader } from './identity'

/** `meterService/…`: the track of an inspection, reports to the engineers, the meters of a building. */
export function meterService(): Router {
  const router = Router()
  router.post(
    '/checkGpsUpload',
    // The track runs on after a logout: then nobody is signed in, and the user is "100".
    mis(() => undefined, {
      encoding: 'json',
      access: 'anyone',
      fields: { ...identity, checkId: 'text', gpspoint: 'filled' },
    }),
  )
  router.post(
    '/addProjectInfo',
    mis(
      (call) => {
        reader(call, call.body.userNo)
        customerOf(call, call.body.clientId)
      },
      {
        encoding: 'json',
        fields: {
          ...identity,
          applyuser: 'filled',
          applyreson: 'filled',
          managetype: 'text',
          clientId: 'filled',
          address: 'filled',
        },
      },
    ),
  )
  router.post(
    '/getMeterSurvey',
    mis(
      (call) => {
        const asked = customerOf(call, call.body.clientId)
        const neighbours = utility(call.world)
          .customersIn(String(asked.sheetNo))
          .filter((one) => Math.abs(Number(one.copyNo) - Number(asked.copyNo)) < 2)
        return JSON.stringify(
          neighbours.map(({ clientName, address, meterNo, qfh }) => ({
            cardname: clientName,
            address,
            meterno: meterNo,
            sealno: qfh,
          })),
        )
      },
      { encoding: 'json', fields: { ltdNo: 'text', clientId: 'filled' } },
    ),
  )
  return router
}
