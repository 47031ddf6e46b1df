/*
 * Sample calls for the supply inspection requests, each wrapped in a function so that importing
 * them sends nothing.
 */
import * as api from '@/api/supplyInspection'
import { photo, type Wires } from '../wire'

export default {
  uploadInspectionPhotos: () =>
    api.uploadInspectionPhotos({
      files: [{ name: 'file', ...photo }],
      latitude: '32.05',
      longitude: '118.8',
      shotTime: '2027-01-05 09:12:33',
    }),
  submitInspection: () => api.submitInspection('7', [{ name: '泵房', value: '正常' }]),
} satisfies Wires<typeof api>
