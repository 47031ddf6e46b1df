/*
 * Derives a reading profile from templateLine for rows whose meter may have been zeroed or
 * changed, and adds a position gate, its own checks, layout and menu.
 */
import { exchange, fields } from '../fields'
import { positionOn } from '../gates'
import { menu } from '../menu'
import type { ReadingProfile } from '../profile'
import { changeOnRecord, zeroed } from '../rules/meter'
import { acrossTwoMeters, forwards } from '../rules/usage'
import {
  lowerIsSavedWhenMarked,
  notAboveMaximum,
  notLower,
  photoOfSample,
  typed,
} from '../rules/usualChecks'
import { templateLine } from './templateLine'

/**
 * changeOnRecord serves twice, as marked and inside the condition for acrossTwoMeters, so a change
 * to that rule moves both. Keys written after the spread replace the template's, and nested
 * objects spread it again to keep their other settings. over holds other alone, so tab entries of
 * the template are dropped.
 */
export const vantrel: ReadingProfile = {
  ...templateLine,
  marked: changeOnRecord,
  usage: [acrossTwoMeters((row) => zeroed(row) || changeOnRecord(row)), forwards],

  gates: [positionOn],
  checks: [typed, lowerIsSavedWhenMarked, notLower, notAboveMaximum, photoOfSample],
  save: { ...templateLine.save, columns: ['byyl'] },
  after: { ...templateLine.after, advance: 'always' },
  walk: { ...templateLine.walk, over: { other: ['all', 'unread'] } },
  cancel: { ...templateLine.cancel, leaves: true },
  photo: { source: 'both', asks: true, joinsRow: false },

  layout: {
    above: [
      [fields.clientId],
      [fields.clientName],
      [fields.address],
      [fields.meterNo],
      [fields.waterState],
      [fields.previousUsageAsOpened],
    ],
    below: [[fields.arrears], [fields.arrearsPeriods], [fields.caliber]],
    folded: exchange(
      templateLine.layout.folded,
      [fields.averageUsage, fields.averageUsage, fields.mobileNumber],
      [fields.arrearsPeriods, fields.balance],
    ),
  },
  menu: [
    menu.map,
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    menu.zero,
    menu.cancelZero,
    menu.cancelReading,
  ],
}
