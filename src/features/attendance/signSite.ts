import { pointOf } from '@/common/position'
import { pointInsideCircle } from '@/common/util'
import { settings } from '@/config/settings'
import type { Fix } from '@/platform/location'

/** The place where staff clock in, in GCJ-02, and how many metres around it still belong to it. */
export const signSite = {
  name: settings.signSite.name,
  ...pointOf(settings.signSite.point)!,
  r: 80,
}

/** Degrees for the radius in metres; ten times as many once the user has named the place himself. */
const radius = (picked: boolean) => signSite.r / (picked ? 10_000 : 100_000)

export const isAtSite = ({ latitude, longitude }: Fix, picked = false): boolean =>
  pointInsideCircle([latitude, longitude], [signSite.latitude, signSite.longitude], radius(picked))
