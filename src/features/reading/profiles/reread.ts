import { thisArea } from '@/config/thisArea'
import { fields, orZero } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { UPLOAD_FAILED, uploadForms } from '../upload/sentRecord'
import { lastUsage } from '../rules/reference'
import {
  lowerIsSavedWhereAllowed,
  notLower,
  photoAbove,
  photoOfEstimate,
  photoOfSample,
  typed,
  usageWithin,
} from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'

/** Meters that the office wants to be read once more. */
export const reread: ReadingProfile = {
  ...commonProfile,
  upload: { ...uploadForms.rereadAtOnce, texts: { refused: UPLOAD_FAILED } },
  reference: lastUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    photoOfSample,
    photoAbove(200, 'C01'),
    photoOfEstimate,
    ...usageWithin({ from: 10, above: 1.5, below: 0.5 }),
  ],
  after: { ...commonProfile.after, saved: { text: '抄表成功' }, atEnd: 'reloads' },
  cancel: { ...commonProfile.cancel, keepsTyped: true },

  layout: {
    above: [...whoAndWhere, [fields.meterNo], [fields.meterPlace], [fields.previousUsage]],
    below: [
      [fields.arrears, orZero({ ...fields.balance, label: '帐户余额' })],
      [fields.mobileNumber],
      [fields.waterState],
      [fields.caliber],
      [fields.estimatedFee],
    ],
    folded: foldedLines,
  },
  menu: [
    menu.map,
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    menu.customerQuery,
    ...(thisArea.reviewWell ? [menu.meterWell] : []),
    menu.refresh,
    ...(thisArea.reviewWell ? [menu.position] : []),
    menu.cancelZero,
    menu.cancelReading,
  ],
}
