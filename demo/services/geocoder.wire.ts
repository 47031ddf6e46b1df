/*
 * Sample calls for the geocoder, both made around the same point.
 */
import * as api from '@/api/geocoder'
import type { Wires } from '../wire'

const point = { latitude: 32.05, longitude: 118.8 }

export default {
  addressAt: () => api.addressAt(point),
  findPlaces: () => api.findPlaces('青石巷', point),
} satisfies Wires<typeof api>
