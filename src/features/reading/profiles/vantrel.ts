import { fields } from '../parts/readingFields'
import { positionOn } from '../parts/gates'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { changeOnRecord, zeroed } from '../rules/rowTests'
import { acrossTwoMeters, forwards } from '../rules/usage'
import {
  lowerIsSavedWhereAllowed,
  notAboveMaximum,
  notLower,
  photoOfSample,
  typed,
} from '../rules/usualChecks'
import { commonProfile } from './commonProfile'

export const vantrel: ReadingProfile = {
  ...commonProfile,
  mayReadLower: changeOnRecord,
  usage: [acrossTwoMeters((row) => zeroed(row) || changeOnRecord(row)), forwards],

  gates: [positionOn],
  checks: [typed, lowerIsSavedWhereAllowed, notLower, notAboveMaximum, photoOfSample],
  save: { ...commonProfile.save, columns: ['byyl'] },
  after: { ...commonProfile.after, advance: 'always' },
  walk: { ...commonProfile.walk, stopsAt: { other: { back: 'all', forward: 'unread' } } },
  cancel: { ...commonProfile.cancel, leaves: true },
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
    folded: [
      [fields.copyMeterId],
      [fields.previousDay],
      [fields.averageUsage],
      [fields.mobileNumber],
      [fields.userState],
      [fields.waterType],
      [fields.changedOn],
      [fields.oldMeterEnd],
      [fields.thisDay],
      [fields.changedUsage],
      [fields.newMeterStart],
      [fields.balance],
      [fields.previousMemo],
    ],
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
