import { fields, orZero, type FieldLine } from '../parts/readingFields'
import { positionAllowed, positionOn } from '../parts/gates'
import type { ReadingProfile } from '../profile'
import { wholePart, withoutMemoSigns } from '../rules/typedText'
import { zeroedOrChanged } from '../rules/rowTests'
import { UPLOAD_FAILED, uploadForms } from '../upload/sentRecord'
import { usualTraces } from '../rules/savedColumns'
import { acrossTwoMeters, forwardsWithSupplement } from '../rules/usage'

/** The lines that nearly every screen begins with. */
export const whoAndWhere: FieldLine[] = [
  [fields.clientId, fields.copyNo],
  [fields.clientName],
  [fields.address],
]

/** What a reader needs only now and then. */
export const foldedLines: FieldLine[] = [
  [fields.copyMeterId],
  [fields.previousDay],
  [fields.averageUsage],
  [fields.userState],
  [fields.waterType],
  [fields.changedOn],
  [fields.oldMeterEnd],
  [fields.thisDay],
  [fields.changedUsage],
  [fields.newMeterStart],
  [fields.arrearsPeriods],
  [fields.previousMemo],
]

/** What most utilities' screens have in common. Each adds its checks, its menu and its differences. */
export const commonProfile = {
  upload: { ...uploadForms.usual, texts: { refused: UPLOAD_FAILED } },
  entry: { clean: wholePart, maxLength: 10 },
  memo: {
    opened: 'ownOrPrevious',
    walkedTo: 'ownOrPrevious',
    advancedTo: 'empty',
    clean: withoutMemoSigns,
  },
  mayReadLower: zeroedOrChanged,
  usage: [acrossTwoMeters(), forwardsWithSupplement],
  gates: [positionAllowed, positionOn],
  save: { columns: ['byyl', 'sfje'], photos: 'all' },
  position: 'whenOnline',
  after: { advance: 'setting', saved: { text: '抄表成功', success: true }, atEnd: 'stays' },
  walk: {
    order: 'stored',
    stopsAt: { 未抄: 'unread', 已抄: 'read', other: 'all' },
    says: true,
  },
  cancel: { clears: usualTraces },
  refresh: {
    columns: {
      userState: 'userState',
      ztrq: 'changWaterDate',
      newTO: 'newTo',
      oldTo: 'oldTo',
      changewater: 'changewater',
      balance: 'balance',
      meterNo: 'meterNo',
      arrearsMoney: 'arrearsMoney',
    },
    state: 'name',
  },
  stateChange: 'name',
  photo: {
    source: 'camera',
    saved: { text: '图片保存成功' },
    joinsRow: true,
  },

  layout: {
    above: [...whoAndWhere, [fields.meterNo], [fields.meterPlace], [fields.previousUsageAsOpened]],
    below: [
      [fields.arrears, orZero({ ...fields.balance, label: '帐户余额' })],
      [fields.mobileNumber],
      [{ ...fields.contactPhone, label: '短信号码' }],
      [fields.waterState],
      [fields.caliber],
      [fields.estimatedFee],
    ],
    folded: foldedLines,
  },
} satisfies Omit<ReadingProfile, 'checks' | 'menu'>
