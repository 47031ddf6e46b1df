import { thisArea } from '@/config/thisArea'
import { postMis } from '@/http/mis'

/** The standard addresses of the utility's county. */
export const getAddressNormList = () =>
  postMis<unknown[]>('api/address-norm/getAddressNormList', { countyName: thisArea.countyName })
