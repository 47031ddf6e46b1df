import { nothingOldUnsent } from '../parts/gates'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { lastUsageAsOpened } from '../rules/reference'
import {
  lowerIsSavedWhereAllowed,
  notLower,
  photoAbove,
  photoOfEstimate,
  photoOfSample,
  typed,
  usageWithin,
} from '../rules/usualChecks'
import { commonProfile } from './commonProfile'

export const lantero: ReadingProfile = {
  ...commonProfile,
  gates: [...commonProfile.gates, nothingOldUnsent],
  reference: lastUsageAsOpened,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    photoOfSample,
    photoAbove(200, 'C01'),
    photoAbove(1000, 'O01'),
    photoOfEstimate,
    ...usageWithin({ from: 10, above: 1.5, below: 0.5 }),
  ],
  after: { ...commonProfile.after, saved: { text: '抄表成功' } },
  refresh: {
    ...commonProfile.refresh,
    columns: { ...commonProfile.refresh.columns, linkPhone: 'dxhm' },
  },
  menu: [
    menu.map,
    menu.photos,
    menu.placePhotos,
    menu.waterState,
    menu.mobileNumber,
    menu.customerQuery,
    menu.meterWell,
    menu.refresh,
    menu.position,
    menu.cancelZero,
    menu.cancelReading,
  ],
}
