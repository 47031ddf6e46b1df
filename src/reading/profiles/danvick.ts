import { fields } from '../fields'
import type { ReadingProfile } from '../profile'
import { thirdLastUsage } from '../rules/reference'
import { ulvassoLayout, ulvassoLine } from './ulvassoLine'

export const danvick: ReadingProfile = {
  ...ulvassoLine,
  reference: thirdLastUsage,
  layout: ulvassoLayout([[fields.sealNo, fields.averageUsage], [fields.meterPlace]]),
}
