import { Router } from 'express'
import { mis } from '../strict'
import { customerOf, identity, reader } from './identity'

/** The track of an inspector, and what he reports to the engineers. */
const router = Router()
export default router

router.post(
  '/meterService/checkGpsUpload',
  // The track runs on after a logout: then nobody is signed in, and the user is "100".
  mis(() => undefined, {
    encoding: 'json',
    access: 'anyone',
    fields: { ...identity, checkId: 'text', gpspoint: 'filled' },
  }),
)
router.post(
  '/meterService/addProjectInfo',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      if (call.body.clientId || !call.body.checkid) customerOf(call, call.body.clientId)
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        applyuser: 'filled',
        applyreson: 'filled',
        managetype: 'text',
        clientId: 'text',
        address: 'filled',
        checkid: 'text?',
        filename: 'text?',
      },
    },
  ),
)
