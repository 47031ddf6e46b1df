import { nameOf } from '@/common/coded'
import { flag, isSet } from '@/common/stored'
import { forEdition, type Differences } from '@/config/forEdition'
import {
  fields,
  without,
  type ReadingField,
  type Layout,
  type FieldLine,
} from '../parts/readingFields'
import { positionAllowed, positionOn } from '../parts/gates'
import { menu, type ReadingMenuEntry } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { withoutMemoSigns, withoutSlashes, wholePart } from '../rules/typedText'
import { unreadable, waterStateHas, zeroedOrChanged } from '../rules/rowTests'
import { UPLOAD_FAILED, uploadForms, withoutRecordings } from '../upload/sentRecord'
import { acrossTwoMeters, backwards, forwardsWithSupplement } from '../rules/usage'
import {
  lowerIsSavedWhereAllowed,
  notAboveMaximum,
  notLower,
  photoOfNoUsage,
  photoOfSample,
  typed,
} from '../rules/usualChecks'

const reversed = waterStateHas('倒转')

const meter: FieldLine[] = [[fields.meterNo, fields.caliber]]
const states: FieldLine[] = [[fields.waterState, fields.userState]]
const usages: FieldLine[] = [[fields.averageUsage, fields.previousUsage]]
const customer: FieldLine[] = [
  [fields.clientId],
  [fields.clientName],
  [fields.address],
  [fields.meterPlace],
]

const waterType: ReadingField = { ...fields.waterType, shows: (row) => nameOf(row.waterType) }
const price: ReadingField = {
  label: '单价',
  shows: ({ waterPrice }) => (isSet(waterPrice) ? `${waterPrice}元/方` : ''),
}

const folded: FieldLine[] = [
  [fields.contactPhone],
  [fields.arrears],
  [fields.arrearsPeriods],
  [fields.mobileNumber],
  [fields.previousDay],
  [fields.copyMeterId],
  [waterType],
  [fields.changedOn],
  [fields.oldMeterEnd],
  [fields.thisDay],
  [fields.changedUsage],
  [fields.newMeterStart],
  [fields.maximum],
  [fields.meterKind],
  [fields.balance],
  [fields.previousMemo],
]

const usualLayout: Layout = { above: customer, below: [...usages, ...states, ...meter], folded }

const address: ReadingMenuEntry = { text: '用户地址', does: 'openAddress' }
const usualMenu: ReadingMenuEntry[] = [
  menu.map,
  menu.photos,
  { ...menu.waterState, when: (row) => !flag(row.finished) },
  menu.mobileNumber,
  { text: '修改表位', does: 'waterMeter' },
  { text: '修改井位', does: 'wells' },
  { text: '用户详情', does: 'openDetails' },
  menu.cancelReading,
]

const usual: ReadingProfile = {
  upload: {
    ...uploadForms.usual,
    fields: withoutRecordings,
    texts: { refused: UPLOAD_FAILED },
  },
  entry: {
    clean: wholePart,
    maxLength: 8,
    ownKeypad: true,
    supplement: 'open',
    correctable: true,
  },
  memo: {
    opened: 'ownOrPrevious',
    walkedTo: 'ownOrPrevious',
    advancedTo: 'ownOrPrevious',
    clean: withoutMemoSigns,
    cleanStored: withoutSlashes,
    storedOnLeaving: true,
  },

  mayReadLower: zeroedOrChanged,
  usage: [acrossTwoMeters(), backwards(reversed), forwardsWithSupplement],

  gates: [positionAllowed, positionOn],
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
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

  after: { advance: 'setting', atEnd: 'reloads' },
  walk: {
    order: ({ selectType }) => (selectType === '2' ? 'date' : 'number'),
    stopsAt: { other: 'all' },
    savesTyped: true,
    swipe: {},
  },
  cancel: { clears: ['thisTO', 'memoInfo', 'thisCopyDate', 'PhotoFile'] },
  stateChange: 'coded',
  photo: { source: 'both', joinsRow: true, readBy: 'Identify', afterReading: true },

  layout: usualLayout,
  menu: usualMenu,
  bar: [{ text: '打印通知单', does: 'buletooth', icon: 'print' }],
}

/** Utilities that show or take something else there. */
const differences: Differences<ReadingProfile> = {
  // Collects a fee together with the reading.
  imbrel: {
    entry: {
      clean: wholePart,
      maxLength: 8,
      supplement: 'folded',
      extraFee: (row) => flag(row.totolMeter),
    },
    memo: { ...usual.memo, afterReading: true },
    walk: { ...usual.walk, withoutArrows: true },
    layout: {
      above: [
        [fields.clientId, fields.meterNumber],
        [fields.clientName],
        [fields.address],
        ...meter,
        [fields.previousUsage],
        [fields.meterPlace],
        [waterType, price],
      ],
      below: [[fields.averageUsage], ...states],
      folded: without(folded, waterType),
    },
    menu: [...usualMenu.slice(0, 2), address, ...usualMenu.slice(2)],
  },

  // The reader sets up keys and details himself.
  ostrevan: {
    entry: { ...usual.entry, ownKeypad: false, typedUsage: unreadable },
    detailedLayout: {
      above: [...customer, ...states, ...usages],
      below: meter,
      folded,
    },
    menu: [
      ...usualMenu,
      { text: '键盘颜色', does: 'setColor' },
      { text: '打开语音', whileOn: '关闭语音', does: 'keyboaguanbi' },
      { text: '打开详情', whileOn: '关闭详情', does: 'detailsguanbi' },
    ],
  },

  tarvish: {
    layout: {
      above: [
        [fields.waterState],
        [fields.userState],
        [fields.mobileNumber],
        [fields.meterNo, fields.meterPlace],
        [fields.previousUsage],
        [fields.clientId],
        [fields.clientName],
        [fields.address],
      ],
      below: [[fields.averageUsage, fields.caliber]],
      folded: without(folded, fields.mobileNumber),
    },
  },
}

/** The general screen: nearby meters, the task search, and utilities without a screen of their own. */
export const copyMeterDetail = forEdition<ReadingProfile>(usual, differences)
