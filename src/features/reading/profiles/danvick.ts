import { fields } from '../parts/readingFields'
import type { ReadingProfile } from '../profile'
import { thirdLastUsage } from '../rules/reference'
import { ulvassoLayout, ulvassoFamily } from './ulvassoFamily'

export const danvick: ReadingProfile = {
  ...ulvassoFamily,
  reference: thirdLastUsage,
  layout: ulvassoLayout([[fields.sealNo, fields.averageUsage], [fields.meterPlace]]),
}
