/*
 * Calls the system API, with sample arguments where the wire gives any.
 */
import * as api from '@/api/system'
import type { Wires } from '../wire'

export default {
  getUniAppVersion: () => api.getUniAppVersion('velmora', '1.0.0'),
  readAgreement: api.readAgreement,
  getNewestVersion: api.getNewestVersion,
} satisfies Wires<typeof api>
