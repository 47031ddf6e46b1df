import { exchangeField, fields } from '../parts/readingFields'
import { periodicCheckDone, positionAllowed, positionOn } from '../parts/gates'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { wholePart } from '../rules/typedText'
import { waterStateHas, zeroedOrChanged } from '../rules/rowTests'
import { uploadForms } from '../upload/sentRecord'
import { lastUsage } from '../rules/reference'
import { acrossTwoMeters, forwards } from '../rules/usage'
import { notLower, photoOfEstimate, photoOfSample, typed, usageWithin } from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'

const changed = waterStateHas('换表')

export const dudeduvedu: ReadingProfile = {
  ...commonProfile,
  upload: { ...commonProfile.upload, ...uploadForms.older },
  entry: {
    label: '本期指数',
    clean: wholePart,
    maxLength: 10,
    waitsForTap: true,
    keepsMethod: true,
  },
  usage: [acrossTwoMeters((row) => zeroedOrChanged(row) || changed(row)), forwards],
  liveFee: { missingPrices: '检测计算水费异常，是否刷新算法?' },

  gates: [positionAllowed, periodicCheckDone('stays'), positionOn],
  reference: lastUsage,
  checks: [
    typed,
    {
      when: ({ mayReadLower }) => mayReadLower,
      then: { do: 'ask', text: '该用户为换表用户首次抄表', notice: true },
    },
    notLower,
    photoOfSample,
    photoOfEstimate,
    ...usageWithin({ from: 10, above: 1.5, below: 0.5, sounds: true }),
  ],
  walk: { ...commonProfile.walk, stopsAt: { 已抄: 'read', other: 'all' } },
  cancel: { ...commonProfile.cancel, clearsUsage: true },
  photo: { source: 'camera', watermark: true, joinsRow: true },

  layout: {
    above: [...whoAndWhere, [fields.averageUsage], [fields.meterPlace], [fields.previousUsage]],
    below: [
      [fields.waterState],
      [fields.waterType],
      [fields.unitPrice],
      [fields.meterNo],
      [fields.mobileNumber],
    ],
    folded: exchangeField(foldedLines, fields.waterType, fields.caliber),
  },
  menu: [
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    menu.zero,
    menu.customerQuery,
    menu.refresh,
    menu.cancelReading,
  ],
  bar: [
    { text: '打印通知单', does: 'usrtPrint', icon: 'print' },
    { text: '业务办理', does: 'startFlow' },
  ],
}
