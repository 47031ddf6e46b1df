import { fields } from '../parts/readingFields'
import type { ReadingProfile } from '../profile'
import { thirdLastUsage } from '../rules/reference'
import { ulvassoLayout, ulvassoFamily } from './ulvassoFamily'

export const orsella: ReadingProfile = {
  ...ulvassoFamily,
  reference: thirdLastUsage,
  layout: ulvassoLayout([[fields.meterPlace], [fields.averageUsage]]),
}
