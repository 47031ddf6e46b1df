/*
 * Plays the service that reads water meters from photos. A login hands out the fixed token, and
 * the scan demands that token before it looks at the photo. The figure it finds comes from the
 * customer's data and the photo's file name, not from the picture.
 */
import { Router, type Request } from 'express'
import type { RecognitionLogin, ScannedMeter } from '../../src/api/recognition'
import { utility } from '../utility'
import type { World } from '../world'

const token = 'stand-in-recognition'

/** Reads the figures of a photographed meter. */
const router = Router()
export default router

router.post('/recognition/auth/appLogin', (request, response) => {
  // A refused login keeps HTTP status 200 and tells its failure in the body, while the scan below
  // refuses with 401 or 400.
  response.json(loginReply(request))
})

function loginReply(request: Request): RecognitionLogin {
  const { username, password } = request.body ?? {}
  if (request.get('tenantCode') !== 'deaa') return { status: '400', message: '租户编码错误' }
  if (username !== 'stand-in' || password !== 'stand-in')
    return { status: '401', message: '用户名或密码错误' }
  return { token }
}

router.post('/recognition/api/scan/waterMeter', (request, response) => {
  // The token must arrive bare, without "Bearer", and the tenant code differs from the one for the
  // login.
  if (request.get('authorization') !== token || request.get('tenantCode') !== 'vmtk')
    return void response.status(401).json(refused('识别服务未授权'))
  const photo = (request.files as Express.Multer.File[] | undefined)?.[0]
  if (photo?.fieldname !== 'fileList') return void response.status(400).json(refused('未收到图片'))
  const found: ScannedMeter = {
    waterProb: 96,
    waterNum: `${readingOf(photo.originalname, request.app.locals.world)}.42`,
  }
  response.json(found)
})

const refused = (message: string): ScannedMeter => ({ message })

/** Reading photos bear the account number in their name; others show a meter that stands at 1286. */
function readingOf(photoName: string, world: World): number {
  // The first ten digits in a row count as the account number. With a last reading of 1200 and an
  // average use of 15 the result is 1215, sent as "1215.42".
  const customer = utility(world).customer(photoName.match(/\d{10}/)?.[0])
  return customer ? Number(customer.preTo) + Number(customer.avgwaterNum) : 1286
}
