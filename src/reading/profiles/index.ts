import type { ReadingProfile } from '../profile'
import { copyMeterDetail } from './copyMeterDetail'
import { danvick } from './danvick'
import { dudeduvedu } from './dudeduvedu'
import { lantero } from './lantero'
import { meterDetail } from './meterDetail'
import { mostrel } from './mostrel'
import { nembra } from './nembra'
import { orsella } from './orsella'
import { ulvasso } from './ulvasso'
import { vantrel } from './vantrel'
import { wendrack } from './wendrack'

/** Every reading screen by its page's path. */
const profiles: Record<string, ReadingProfile> = {
  'pages/data/meterDetail/index': meterDetail,
  'pages/data/copyMeterDetail': copyMeterDetail,
  'pages/data/copyMeterDetailVantrel': vantrel,
  'pages/data/dcopy/copyMeterDetailLantero': lantero,
  'pages/data/dcopy/copyMeterDetailUlvasso': ulvasso,
  'pages/data/dcopy/copyMeterDetailMostrel': mostrel,
  'pages/data/dcopy/copyMeterDetailDanvick': danvick,
  'pages/data/dcopy/copyMeterDetailOrsella': orsella,
  'pages/data/dcopy/copyMeterDetailWendrack': wendrack,
  'pages/data/dcopy/copyMeterDetailNembra': nembra,
  'pages/data/dcopy/copyMeterDetailDudeduvedu': dudeduvedu,
}

export function profileOf(path: string): ReadingProfile {
  const profile = profiles[path]
  if (!profile) throw new Error(`No reading rules for ${path}`)
  return profile
}
