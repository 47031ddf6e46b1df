import * as api from '@/api/dictionary'
import type { Wires } from '../wire'

export default {
  getDataDictionary: () => api.getDataDictionary('waterstatus,caliber'),
  getAddressNormList: api.getAddressNormList,
} satisfies Wires<typeof api>
