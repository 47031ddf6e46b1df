import type { ReadingProfile } from '../profile'
import { copyMeterDetail } from './copyMeterDetail'
import { danvick } from './danvick'
import { lantero } from './lantero'
import { meterDetail } from './meterDetail'
import { mostrel } from './mostrel'
import { orsella } from './orsella'
import { ulvasso } from './ulvasso'

/** Every reading screen by its page's path. */
const profiles: Record<string, ReadingProfile> = {
  'pages/data/meterDetail/index': meterDetail,
  'pages/data/copyMeterDetail': copyMeterDetail,
  'pages/data/dcopy/copyMeterDetailLantero': lantero,
  'pages/data/dcopy/copyMeterDetailUlvasso': ulvasso,
  'pages/data/dcopy/copyMeterDetailMostrel': mostrel,
  'pages/data/dcopy/copyMeterDetailDanvick': danvick,
  'pages/data/dcopy/copyMeterDetailOrsella': orsella,
}

export function profileOf(path: string): ReadingProfile {
  const profile = profiles[path]
  if (!profile) throw new Error(`No reading rules for ${path}`)
  return profile
}
