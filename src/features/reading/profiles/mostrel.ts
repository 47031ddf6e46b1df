import { fields } from '../parts/readingFields'
import type { ReadingProfile } from '../profile'
import { lastUsage } from '../rules/reference'
import { ulvassoLayout, ulvassoFamily } from './ulvassoFamily'

export const mostrel: ReadingProfile = {
  ...ulvassoFamily,
  reference: lastUsage,
  layout: ulvassoLayout([[fields.averageUsage], [fields.meterPlace]]),
}
