import { fields } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { thirdLastUsage } from '../rules/reference'
import { whoAndWhere, foldedLines } from './commonProfile'
import { laterHabits } from './laterHabits'
import { ulvassoFamily } from './ulvassoFamily'

export const myrthal: ReadingProfile = {
  ...ulvassoFamily,
  ...laterHabits,
  reference: thirdLastUsage,
  layout: {
    above: [
      ...whoAndWhere,
      [fields.arrears, { ...fields.balance, label: '帐户余额' }],
      [fields.previousUsage],
    ],
    below: [
      [fields.meterPlace],
      [fields.averageUsage],
      [fields.mobileNumber],
      [fields.waterState],
      [fields.meterNo],
      [fields.caliber],
    ],
    folded: foldedLines,
  },
  menu: [
    menu.map,
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    menu.customerQuery,
    { text: '表身号', does: 'bodynumber' },
    menu.refresh,
    menu.cancelReading,
  ],
  bar: [{ text: '打印通知单', does: 'openPrinter', icon: 'print' }],
}
