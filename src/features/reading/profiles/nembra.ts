import { fields, without } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { lowerIsSavedWhereAllowed, notLower, typed } from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'

export const nembra: ReadingProfile = {
  ...commonProfile,
  entry: { ...commonProfile.entry, maxLength: 8, supplement: 'open' },
  checks: [typed, lowerIsSavedWhereAllowed, notLower],
  save: { ...commonProfile.save, columns: ['byyl', 'sfje', 'ycbz', 'waterSupplement'] },
  walk: {
    ...commonProfile.walk,
    stopsAt: {
      未抄: { back: 'all', forward: 'unread' },
      已抄未上传: 'readUnsent',
      other: 'readSent',
    },
  },
  photo: { source: 'camera', asks: true, joinsRow: true },

  layout: {
    above: [...whoAndWhere, [fields.mobileNumber], [fields.previousUsage]],
    below: [
      [fields.arrears, { ...fields.balance, label: '帐户余额' }],
      [fields.meterNo],
      [fields.waterState],
      [fields.caliber],
    ],
    folded: without(foldedLines, fields.waterType),
  },
  menu: [
    menu.map,
    menu.photos,
    menu.place,
    menu.waterState,
    menu.basePrice,
    menu.zero,
    menu.customerQuery,
    menu.cancelZero,
    menu.cancelReading,
  ],
  bar: [{ text: '费用信息', does: 'showCost', icon: 'receipt' }],
}
