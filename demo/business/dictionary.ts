import { Router } from 'express'
import type { CityAddresses } from '../../src/api/dictionary'
import { mis } from '../strict'
import { dictionary } from '../utility/dictionary'
import { identity } from './identity'

const city: CityAddresses = {
  addressCity: '江北市',
  countyList: [
    {
      address_county: '城东区',
      townList: [{ address_town: '河东街道' }, { address_town: '学府路街道' }],
    },
    {
      address_county: '城西区',
      townList: [{ address_town: '河西街道' }, { address_town: '老街街道' }],
    },
  ],
}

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
  mis(() => [city], { encoding: 'json', fields: { countyName: 'text?' } }),
)
