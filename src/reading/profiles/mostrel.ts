/*
 * Builds a reading profile on ulvassoLine that holds new usage against the first number in
 * lastWaterNum.
 */
import { fields } from '../fields'
import type { ReadingProfile } from '../profile'
import { lastUsage } from '../rules/reference'
import { ulvassoLayout, ulvassoLine } from './ulvassoLine'

export const mostrel: ReadingProfile = {
  ...ulvassoLine,
  reference: lastUsage,
  layout: ulvassoLayout([[fields.averageUsage], [fields.meterPlace]]),
}
