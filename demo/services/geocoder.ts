import { Router } from 'express'

const streets = ['青石巷', '河东路', '粮站弄', '学府路', '新村路']

/** Tells the address of a point. The service stands elsewhere: a browser would not pass login headers on. */
export function geocoder(): Router {
  const router = Router()
  router.get('/ws/geocoder/v1/', (request, response) => {
    if (request.get('authorization')) return void response.sendStatus(403)
    const { location, key } = request.query
    if (!key) return void response.json({ status: 311, message: 'key格式错误' })
    const [latitude, longitude] = String(location).split(',').map(Number)
    if (!Number.isFinite(latitude) || !Number.isFinite(longitude) || Math.abs(latitude!) > 90)
      return void response.json({ status: 310, message: '请求参数信息有误' })
    const house = Math.round(Math.abs(latitude! + longitude!) * 10000)
    const recommend = `河东街道${streets[house % streets.length]}${1 + (house % 88)}号`
    const result = { address: `江北市城东区${recommend}`, formatted_addresses: { recommend } }
    response.json({ status: 0, message: 'query ok', result })
  })
  return router
}
