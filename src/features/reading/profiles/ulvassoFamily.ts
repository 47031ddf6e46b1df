import { fields, type Layout, type FieldLine } from '../parts/readingFields'
import { menu, type ReadingMenuEntry } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import {
  lowerIsSavedWhereAllowed,
  notLower,
  photoAbove,
  photoOfEstimate,
  photoOfSample,
  typed,
  usageWithin,
} from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'

/** What the family's menus begin with. */
export const ulvassoMenu: ReadingMenuEntry[] = [
  menu.map,
  menu.photos,
  menu.waterState,
  menu.mobileNumber,
  menu.customerQuery,
  menu.refresh,
]

/** The Ulvasso screen and those that follow it. Each adds the usage that it compares with, and its fields. */
export const ulvassoFamily: Omit<ReadingProfile, 'layout'> = {
  ...commonProfile,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    photoOfSample,
    photoAbove(200, 'C01'),
    photoOfEstimate,
    ...usageWithin({ from: 10, above: 1.5, below: 0.5, sounds: true }),
  ],
  walk: {
    ...commonProfile.walk,
    // Back to a customer who was just read, forward to the next one to read.
    stopsAt: { ...commonProfile.walk.stopsAt, 未抄: { back: 'all', forward: 'unread' } },
  },
  cancel: { ...commonProfile.cancel, clearsUsage: true },
  menu: [...ulvassoMenu, menu.cancelReading],
}

/** The family's layout: `meter` stands below the customer's address, `states` below his phone number. */
export const ulvassoLayout = (
  meter: FieldLine[],
  states: FieldLine[] = [[fields.waterState]],
): Layout => ({
  above: [...whoAndWhere, ...meter, [fields.previousUsage]],
  below: [
    [fields.arrears, { ...fields.balance, label: '帐户余额' }],
    [fields.mobileNumber],
    ...states,
    [fields.meterNo],
    [fields.caliber],
    [fields.estimatedFee],
  ],
  folded: foldedLines,
})
