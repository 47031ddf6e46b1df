import { exchangeField, fields, orZero, without } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { averageUsage } from '../rules/reference'
import {
  lowerIsSavedWhereAllowed,
  notAboveMaximum,
  notLower,
  photoOfSample,
  typed,
  usageWithin,
} from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'

export const wendrack: ReadingProfile = {
  ...commonProfile,
  reference: averageUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    notAboveMaximum,
    photoOfSample,
    ...usageWithin({ from: 20, above: 1.5, below: 0.5 }),
  ],
  walk: {
    ...commonProfile.walk,
    stopsAt: { other: 'all' },
    swipe: { longerThan: 150, shorterThan: 300, setting: 'showS', savesTyped: true },
  },
  photo: { source: 'camera', asks: true, joinsRow: true },

  layout: {
    above: [...whoAndWhere, [orZero(fields.mobileNumber)], [fields.previousUsage]],
    below: [
      [fields.arrears, fields.arrearsPeriods],
      [fields.meterNo],
      [fields.meterPlace],
      [fields.waterState],
      [fields.caliber],
    ],
    folded: [
      ...exchangeField(
        without(foldedLines, fields.changedOn),
        fields.arrearsPeriods,
        orZero(fields.balance),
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
