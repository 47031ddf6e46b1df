/*
 * Builds a reading profile on ulvassoLine that compares usage with the third entry of
 * lastWaterNum, or 1 when that entry is empty.
 */
import { fields } from '../fields'
import type { ReadingProfile } from '../profile'
import { thirdLastUsage } from '../rules/reference'
import { ulvassoLayout, ulvassoLine } from './ulvassoLine'

export const orsella: ReadingProfile = {
  ...ulvassoLine,
  reference: thirdLastUsage,
  layout: ulvassoLayout([[fields.meterPlace], [fields.averageUsage]]),
}
