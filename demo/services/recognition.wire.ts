/*
 * Sample calls for the recognition service.
 */
import * as api from '@/api/recognition'
import { photo, type Wires } from '../wire'

export default {
  recognitionLogin: api.recognitionLogin,
  // Logs in first, because the scan needs the token of that answer; one call therefore makes two
  // requests.
  scanWaterMeter: async () => {
    const { token } = await api.recognitionLogin()
    return api.scanWaterMeter(photo.file, photo.filename, token!)
  },
} satisfies Wires<typeof api>
