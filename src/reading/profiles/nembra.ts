/*
 * Derives a reading profile from templateLine, with its own checks, saved columns, tab walks,
 * layout and menu.
 */
import { exchange, fields } from '../fields'
import { menu } from '../menu'
import type { ReadingProfile } from '../profile'
import { lowerIsSavedWhenMarked, notLower, typed } from '../rules/usualChecks'
import { customerLines, templateLine } from './templateLine'

/**
 * A spread copies one level only, so entry, save and walk each spread their templateLine
 * counterpart again; without that, the settings not named here would be lost. over, checks and
 * menu are replaced whole, so an entry added to the template's versions does not reach this
 * profile.
 */
export const nembra: ReadingProfile = {
  ...templateLine,
  entry: { ...templateLine.entry, maxLength: 8, supplement: 'open' },
  checks: [typed, lowerIsSavedWhenMarked, notLower],
  save: { ...templateLine.save, columns: ['byyl', 'sfje', 'ycbz', 'waterSupplement'] },
  walk: {
    ...templateLine.walk,
    over: {
      未抄: ['all', 'unread'],
      已抄未上传: ['readUnsent', 'readUnsent'],
      other: ['readSent', 'readSent'],
    },
  },
  photo: { source: 'camera', asks: true, joinsRow: true },

  layout: {
    above: [...customerLines, [fields.mobileNumber], [fields.previousUsage]],
    below: [
      [fields.arrears, { ...fields.balance, label: '帐户余额' }],
      [fields.meterNo],
      [fields.waterState],
      [fields.caliber],
    ],
    folded: exchange(templateLine.layout.folded, [fields.waterType]),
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
  bar: [{ text: '费用信息', does: 'showCost' }],
}
