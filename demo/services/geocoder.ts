/*
 * Answers map lookups with made-up addresses and a short list of places. The check on `/map/ws` is
 * registered first, so both lookups run only for requests that bring a key and no login header.
 * Refusals of the lookup itself keep HTTP status 200 and carry their own `status` and `message`.
 */
import { Router } from 'express'
import type { AddressAnswer, FoundPlace, PlacesAnswer } from '../../src/api/geocoder'

const streets = ['青石巷', '河东路', '粮站弄', '学府路', '新村路']

const refused = (status: number, message: string): PlacesAnswer => ({ status, message })

/** Knows addresses and places. The service stands elsewhere: a browser would not pass login headers on. */
const router = Router()
export default router

router.use('/map/ws', (request, response, next) => {
  if (request.get('authorization')) return void response.sendStatus(403)
  if (!request.query.key) return void response.json(refused(311, 'key格式错误'))
  next()
})
router.get('/map/ws/geocoder/v1/', (request, response) => {
  const { location } = request.query
  const [latitude, longitude] = String(location).split(',').map(Number)
  // A missing location becomes the text "undefined", which gives NaN and no longitude, and so ends
  // here too.
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude) || Math.abs(latitude) > 90)
    return void response.json(refused(310, '请求参数信息有误'))
  // The same point gives the same address each time. For 32.05,118.8 `house` is 1508500: the
  // remainder by 5 is 0, so the street is 青石巷, and the remainder by 88 is 4, so the number is 5.
  const house = Math.round(Math.abs(latitude + longitude) * 10000)
  const street = streets[house % streets.length]
  // The second one names what stands nearby.
  const formatted_addresses = { recommend: `河东街道${street}口` }
  const answer: AddressAnswer = {
    status: 0,
    message: 'query ok',
    result: { address: `江北市城东区${street}${1 + (house % 88)}号`, formatted_addresses },
  }
  response.json(answer)
})
router.get('/map/ws/place/v1/suggestion/', (request, response) => {
  const keyword = String(request.query.keyword ?? '')
  // Searching title and address together lets 学府路 find the school whose title lacks it. An empty
  // keyword matches all places.
  const data = places.filter(({ title, address }) => (title + address).includes(keyword))
  response.json({ status: 0, message: 'query ok', data } satisfies PlacesAnswer)
})

const places = [
  place('青石巷水厂宿舍', '青石巷12号', 118.7946, 32.0463),
  place('青石巷菜场', '青石巷45号', 118.7962, 32.0471),
  place('河东路供水营业厅', '河东路88号', 118.8065, 32.0419),
  place('城东第二小学', '学府路6号', 118.8083, 32.0402),
]

function place(title: string, street: string, lng: number, lat: number): FoundPlace {
  return { title, address: `江北市城东区${street}`, location: { lng, lat } }
}
