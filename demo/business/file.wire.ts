/*
 * Sends two sample photos together and, only if that reply counts as two stored, one alone.
 */
import * as api from '@/api/file'
import { clientId, photo, type Wires } from '../wire'

export default {
  uploadPhotos: async () => {
    const reply = await api.uploadPhotos([photo, photo], { taskSent: true })
    return api.isStored(reply, 2) && api.uploadPhotos([photo])
  },
  searchClientFileid: () => api.searchClientFileid(clientId),
} satisfies Wires<typeof api>
