import { wgs84ToGcj02 } from './datum'
import { isIphone, openApp } from './phone'

export interface Fix {
  longitude: number
  latitude: number
  accuracy?: number
  altitude?: number
}

export class LocationError extends Error {
  constructor(readonly reason: 'denied' | 'unavailable' | 'timeout') {
    super(`No position: ${reason}`)
  }
}

export type LocationState = 'on' | 'off' | 'denied' | 'unknown'

const reasons = { 1: 'denied', 2: 'unavailable', 3: 'timeout' } as const

/** What the last request taught; a browser doesn't say whether the phone's location is switched on. */
let learnt: LocationState = 'unknown'

/** The permission as the browser last reported it, kept up to date so that it can be read at once. */
let permission: PermissionState | undefined
let onceDecided: Promise<unknown> | undefined
const asked = watchPermission()

async function watchPermission() {
  try {
    const status = await navigator.permissions.query({ name: 'geolocation' })
    permission = status.state
    onceDecided = new Promise((go) => status.addEventListener('change', go, { once: true }))
    status.addEventListener('change', () => {
      permission = status.state
      learnt = 'unknown'
    })
  } catch {
    // Older browsers don't answer; the next request for a position will tell.
  }
}

/** The state as far as it is known by now, without waiting. */
export function knownLocationState(): LocationState {
  return permission === 'denied' ? 'denied' : learnt
}

/** The state now: a position that was off may have been switched on, which only a new request tells. */
export async function locationState(): Promise<LocationState> {
  await asked
  // A phone that gives none refuses at once.
  if (learnt === 'off') await getLocation({ timeout: 1000 }).catch(() => {})
  return knownLocationState()
}

/** The same after the browser has asked its user, if it never did. A fix that takes long isn't waited for. */
export async function askedLocationState(): Promise<LocationState> {
  await asked
  if (permission === 'prompt')
    await Promise.race([onceDecided, getLocation({ timeout: 30_000 }).catch(() => {})])
  return locationState()
}

/** The phone's position: WGS-84 as the satellites give it, or GCJ-02 for Chinese maps. */
export async function getLocation(
  options: {
    type?: 'wgs84' | 'gcj02'
    altitude?: boolean
    timeout?: number
    /** A fix that is no older, in milliseconds, will do. */
    maximumAge?: number
  } = {},
): Promise<Fix> {
  const timeout = options.timeout ?? 15_000
  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) => {
    if (!('geolocation' in navigator)) return reject(new LocationError('unavailable'))
    // The browser's own limit doesn't run while its question to the user stands open.
    setTimeout(() => reject(new LocationError('timeout')), timeout + 1000)
    navigator.geolocation.getCurrentPosition(
      (position) => {
        learnt = 'on'
        resolve(position)
      },
      (error) => {
        const reason = reasons[error.code as 1 | 2 | 3] ?? 'unavailable'
        // Refused although the user allowed it to this page: the phone itself gives none.
        const refused = permission === 'granted' ? 'off' : 'denied'
        learnt = reason === 'denied' ? refused : 'unknown'
        reject(new LocationError(reason))
      },
      { enableHighAccuracy: true, timeout, maximumAge: options.maximumAge ?? 0 },
    )
  })
  const fix: Fix = {
    longitude: coords.longitude,
    latitude: coords.latitude,
    accuracy: coords.accuracy,
    ...(options.altitude && coords.altitude !== null && { altitude: coords.altitude }),
  }
  return options.type === 'gcj02' ? wgs84ToGcj02(fix) : fix
}

/** False: a web page can't open the phone's settings. The caller says in words what to do. */
export async function openLocationSettings(): Promise<boolean> {
  return false
}

/** Shows a GCJ-02 place in the map app that the phone has for such links. False when it has none. */
export async function showOnMap(place: {
  longitude: number
  latitude: number
  name?: string
  address?: string
}): Promise<boolean> {
  const point = `${place.latitude},${place.longitude}`
  const label = place.name || place.address
  // An iPhone knows no `geo:`, and says that the address is wrong.
  if (isIphone()) return openApp(`maps://?ll=${point}&q=${encodeURIComponent(label || point)}`)
  const query = encodeURIComponent(label ? `${point}(${label})` : point)
  return openApp(`geo:${point}?q=${query}`)
}

const EARTH_RADIUS = 6_371_008.8
const radians = (degrees: number) => (degrees * Math.PI) / 180

/** Metres between two points of the same datum, along the earth's surface. */
export function distance(a: Fix, b: Fix, earthRadius = EARTH_RADIUS): number {
  const latitudes = Math.sin(radians(b.latitude - a.latitude) / 2) ** 2
  const longitudes = Math.sin(radians(b.longitude - a.longitude) / 2) ** 2
  const share =
    latitudes + Math.cos(radians(a.latitude)) * Math.cos(radians(b.latitude)) * longitudes
  return 2 * earthRadius * Math.asin(Math.sqrt(Math.min(1, share)))
}
