import { positionAllowed, positionOn } from '../gates'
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
  entry: { clean: wholePart, maxLength: 8 },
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
  },
  cancel: { clears: ['thisTO', 'memoInfo', 'thisCopyDate', 'PhotoFile'] },
  stateChange: 'coded',
  photo: { source: 'both', asks: true, joinsRow: true },
}
