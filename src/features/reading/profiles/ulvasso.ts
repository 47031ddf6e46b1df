import { fields } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { thirdLastUsage } from '../rules/reference'
import { notEstimatedTwice } from '../rules/waterState'
import { ulvassoLayout, ulvassoFamily, ulvassoMenu } from './ulvassoFamily'

export const ulvasso: ReadingProfile = {
  ...ulvassoFamily,
  reference: thirdLastUsage,
  position: 'always',
  stateRule: notEstimatedTwice,
  photo: { source: 'camera', watermark: true, joinsRow: true },
  layout: ulvassoLayout([[fields.meterPlace]], [[fields.waterState], [fields.previousState]]),
  menu: [...ulvassoMenu, menu.lastPhotos, menu.cancelReading],
}
