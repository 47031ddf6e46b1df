import { exchangeField, fields } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { foldedLines } from './commonProfile'
import { gandrevik } from './gandrevik'

export const quarnis: ReadingProfile = {
  ...gandrevik,
  layout: {
    above: gandrevik.layout.above,
    below: [
      [fields.arrears, { ...fields.balance, label: '帐户余额' }],
      [fields.waterState],
      [fields.waterType],
      [fields.unitPrice],
      [fields.meterNo],
      [fields.mobileNumber],
      [fields.estimatedFee],
    ],
    folded: exchangeField(foldedLines, fields.waterType, fields.caliber),
  },
  menu: [
    menu.map,
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    menu.zero,
    menu.customerQuery,
    menu.refresh,
    menu.cancelReading,
  ],
}
