import type { ReadingProfile } from '../profile'
import { copyMeterDetail } from './copyMeterDetail'
import { meterDetail } from './meterDetail'

/** Every reading screen by its page's path. */
const profiles: Record<string, ReadingProfile> = {
  'pages/data/meterDetail/index': meterDetail,
  'pages/data/copyMeterDetail': copyMeterDetail,
}

export function profileOf(path: string): ReadingProfile {
  const profile = profiles[path]
  if (!profile) throw new Error(`No reading rules for ${path}`)
  return profile
}
