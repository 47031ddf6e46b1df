import { exchangeField, fields, without } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { Comparison } from '../rules/checks'
import { averageUsage } from '../rules/reference'
import { lowerIsSavedWhereAllowed, notLower, photoOfSample, typed } from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'
import { laterHabits } from './laterHabits'

const from30 = (text: string, far: (usage: number, average: number) => boolean): Comparison => ({
  when: ({ usage = 0, reference }) =>
    reference !== undefined && usage >= 30 && far(usage, reference),
  then: { do: 'ask', text: `本期水量大于30吨！${text}，是否继续抄表？`, vibrates: true },
  doubtsUsage: true,
})

export const brodmere: ReadingProfile = {
  ...commonProfile,
  ...laterHabits,
  entry: { ...commonProfile.entry, maxLength: 8 },
  memo: { ...laterHabits.memo, label: '本期备注', advancedTo: 'own' },
  reference: averageUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    photoOfSample,
    from30('超过平均水量的120%', (usage, average) => usage >= 1.2 * average),
    from30('低于平均水量的50%', (usage, average) => usage <= 0.5 * average),
  ],
  walk: {
    ...commonProfile.walk,
    stopsAt: { ...commonProfile.walk.stopsAt, 未抄: { back: 'all', forward: 'unread' } },
  },
  photo: { source: 'camera', asks: true, joinsRow: false },

  layout: {
    above: whoAndWhere,
    below: [
      [fields.previousDay, fields.caliber],
      [fields.previousUsage],
      [fields.arrears, fields.arrearsPeriods],
      [fields.mobileNumber],
      [fields.meterNo],
      [fields.userState],
      [fields.waterState],
      [fields.estimatedFee],
    ],
    folded: exchangeField(
      without(without(foldedLines, fields.previousDay), fields.userState),
      fields.arrearsPeriods,
      { ...fields.balance, label: '帐户余额' },
    ),
  },
  menu: [
    menu.map,
    menu.photos,
    menu.waterState,
    menu.mobileNumber,
    { text: '本期备注修改', does: 'openMeminfo' },
    menu.contactPhone,
    menu.customerQuery,
    menu.cancelZero,
    menu.cancelReading,
  ],
}
