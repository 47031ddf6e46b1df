import { Router } from 'express'
import { mis } from '../strict'
import { dictionary } from '../utility/dictionary'
import { identity } from './identity'

/** The names behind the codes, and the standard addresses. */
const router = Router()
export default router

router.post(
  '/userInfo/getDataDictionary',
  mis(({ body }) => dictionary(body.key.split(',')), {
    encoding: 'json',
    fields: { ...identity, deptNo: 'text?', key: 'filled' },
  }),
)

router.post(
  '/api/address-norm/getAddressNormList',
  mis(
    ({ body }) =>
      ['河东街道', '河西街道', '城北街道'].map((street, index) => ({
        id: index + 1,
        countyName: body.countyName,
        streetName: street,
      })),
    { encoding: 'json', fields: { countyName: 'text?' } },
  ),
)
