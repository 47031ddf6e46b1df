import { flag } from '@/common/stored'
import { fields } from '../fields'
import { positionAllowed, positionOn } from '../gates'
import { menu } from '../menu'
import type { ReadingProfile } from '../profile'
import { withoutMemoSigns, withoutSlashes, wholePart } from '../rules/input'
import { waterStateHas, zeroedOrChanged } from '../rules/meter'
import { withoutRecordings } from '../rules/record'
import { acrossTwoMeters, backwards, forwardsWithSupplement } from '../rules/usage'
import {
  lowerIsSavedWhenMarked,
  notAboveMaximum,
  notLower,
  photoOfNoUsage,
  photoOfSample,
  typed,
} from '../rules/usualChecks'

const reversed = waterStateHas('倒转')

/** The general screen: nearby meters, the task search, and editions without a screen of their own. */
export const copyMeterDetail: ReadingProfile = {
  upload: {
    table: 'tb_task',
    taskType: 1,
    path: 'copy/uploadCopyData',
    fields: withoutRecordings,
    texts: { refused: '上传抄表失败' },
  },
  entry: { clean: wholePart, maxLength: 8, supplement: true },
  memo: {
    opened: 'ownOrPrevious',
    walkedTo: 'ownOrPrevious',
    advancedTo: 'ownOrPrevious',
    clean: withoutMemoSigns,
    cleanStored: withoutSlashes,
    storedOnLeaving: true,
  },

  marked: zeroedOrChanged,
  usage: [acrossTwoMeters(), backwards(reversed), forwardsWithSupplement],

  gates: [positionAllowed, positionOn],
  checks: [
    typed,
    lowerIsSavedWhenMarked,
    // A reversed meter counts down: its reading is always below the previous one.
    { ...notLower, when: (facts) => !reversed(facts.row) && notLower.when(facts) },
    notAboveMaximum,
    photoOfSample,
    photoOfNoUsage,
  ],
  save: {
    columns: ['byyl', 'waterSupplement', 'extrateFee', 'ycbz'],
    photos: 'dial',
    placePhotos: true,
    placePoint: true,
  },
  position: 'whenOnline',

  after: { advance: 'setting', sameDateByNumber: true, atEnd: 'reloads' },
  walk: {
    order: ({ selectType }) => (selectType === '2' ? 'date' : 'number'),
    over: { other: ['all', 'all'] },
    savesTyped: true,
    swipe: {},
  },
  cancel: { clears: ['thisTO', 'memoInfo', 'thisCopyDate', 'PhotoFile'] },
  stateChange: 'coded',
  photo: { source: 'both', asks: true, joinsRow: true },

  layout: {
    above: [
      [fields.clientId],
      [fields.clientName],
      [fields.address],
      [fields.meterPlace],
      [fields.previousReading],
    ],
    below: [
      [fields.averageUsage, fields.previousUsage],
      [fields.waterState, fields.userState],
      [fields.meterNo, fields.caliber],
    ],
    folded: [
      [fields.contactPhone],
      [fields.arrears, fields.arrearsPeriods],
      [fields.mobileNumber],
      [fields.previousDay],
      [fields.copyMeterId],
      [fields.waterType],
      [fields.changedOn],
      [fields.oldMeterEnd],
      [fields.thisDay],
      [fields.changedUsage],
      [fields.newMeterStart],
      [fields.maximum],
      [fields.meterKind],
      [fields.balance],
      [fields.previousMemo],
    ],
  },
  menu: [
    menu.map,
    menu.photos,
    { ...menu.waterState, when: (row) => !flag(row.finished) },
    menu.mobileNumber,
    { text: '修改表位', does: 'waterMeter' },
    { text: '修改井位', does: 'wells' },
    { text: '用户详情', does: 'openDetails' },
    menu.cancelReading,
  ],
}
