/*
 * Derives a reading profile from templateLine that holds usage against the customer's average and
 * lets a timed swipe walk the book or save.
 */
import { exchange, fields, orZero } from '../fields'
import { menu } from '../menu'
import type { ReadingProfile } from '../profile'
import { averageUsage } from '../rules/reference'
import {
  lowerIsSavedWhenMarked,
  notAboveMaximum,
  notLower,
  photoOfSample,
  typed,
  usageWithin,
} from '../rules/usualChecks'
import { customerLines, templateLine } from './templateLine'

/**
 * The reference is the leading whole number of avgwaterNum, so with an average of 40 the factors
 * 0.5 and 1.5 put the bounds of usageWithin at 20 and 60. A swipe counts strictly between 150 and
 * 300 ms: 200 passes, both limits fail. folded takes the template's rows through exchange and then
 * appends the two owner rows.
 */
export const wendrack: ReadingProfile = {
  ...templateLine,
  reference: averageUsage,
  checks: [
    typed,
    lowerIsSavedWhenMarked,
    notLower,
    notAboveMaximum,
    photoOfSample,
    ...usageWithin({ from: 20, above: 1.5, below: 0.5 }),
  ],
  walk: {
    ...templateLine.walk,
    over: { other: ['all', 'all'] },
    swipe: { longerThan: 150, shorterThan: 300, setting: 'showS', savesTyped: true },
  },
  photo: { source: 'camera', asks: true, joinsRow: true },

  layout: {
    above: [...customerLines, [orZero(fields.mobileNumber)], [fields.previousUsage]],
    below: [
      [fields.arrears, fields.arrearsPeriods],
      [fields.meterNo],
      [fields.meterPlace],
      [fields.waterState],
      [fields.caliber],
    ],
    folded: [
      ...exchange(
        templateLine.layout.folded,
        [fields.changedOn],
        [fields.arrearsPeriods, orZero(fields.balance)],
      ),
      [fields.ownerPhone],
      [fields.ownerMobile],
    ],
  },
  menu: [
    menu.map,
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    menu.contactPhone,
    { text: '水表位置修改', does: 'contactLocation' },
    menu.zero,
    menu.cancelZero,
    menu.cancelReading,
  ],
}
