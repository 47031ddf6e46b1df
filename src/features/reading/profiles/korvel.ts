import { flag, number, text } from '@/common/stored'
import { exchangeField, fields, type ReadingField } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { Comparison, Facts } from '../rules/checks'
import { waterStateHas, zeroedOrChanged } from '../rules/rowTests'
import { thirdLastUsage } from '../rules/reference'
import { acrossTwoMeters, backwards, forwards, type UsageRule } from '../rules/usage'
import { lowerIsSavedWhereAllowed, notLower, photoOfSample, typed } from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'
import { laterHabits } from './laterHabits'

/** Built in the wrong way round, it counts down, and past 0 it goes on from its maximum. */
const turned: UsageRule = {
  fits: waterStateHas('倒装'),
  usage: (reading, row) => {
    const previous = number(row.preTo)
    return previous - reading + (reading > previous ? number(row.maxRead) : 0)
  },
}
const countsDown = waterStateHas('倒装', '倒流')

const asks = (question: string, when: (usage: number, last: number) => boolean): Comparison => ({
  when: ({ usage, reference }) =>
    usage !== undefined && reference !== undefined && when(usage, reference),
  then: { do: 'ask', text: question },
  doubtsUsage: true,
})

/** The reader decides in the settings whether he is asked. */
const whereWished = (check: Comparison): Comparison => ({
  ...check,
  when: (facts: Facts) => facts.setting('copymeterabnormal') && check.when(facts),
})

const feeOnServer: ReadingField = {
  label: '预估水费',
  shows: (row, { fee }) => (flag(row.finished) ? text(row.sfje) : (fee ?? '')),
  does: 'foreFee',
  icon: 'calculator',
}

export const korvel: ReadingProfile = {
  ...commonProfile,
  ...laterHabits,
  upload: {
    ...commonProfile.upload,
    fields: [...commonProfile.upload.fields, 'copyMon'],
  },
  entry: { ...commonProfile.entry, maxLength: 8 },
  mayReadLower: (row) => zeroedOrChanged(row) || countsDown(row),
  usage: [acrossTwoMeters(), backwards(waterStateHas('倒流')), turned, forwards],
  reference: thirdLastUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    photoOfSample,
    asks(
      '上期水量等于0吨，本期大于等于10！是否继续抄表？',
      (usage, last) => last === 0 && usage >= 10,
    ),
    whereWished(
      asks(
        '实用水量大于上期水量的30%，建议拍照，是否继续抄表？',
        (usage, last) => usage >= 20 && usage > 1.3 * last,
      ),
    ),
    whereWished(
      asks(
        '实用水量小于上期水量的30%，建议拍照，是否继续抄表？',
        (usage, last) => usage >= 20 && usage < 0.3 * last,
      ),
    ),
  ],
  save: { columns: ['byyl'], photos: 'all', own: ({ shownFee }) => ({ sfje: shownFee }) },
  walk: {
    ...commonProfile.walk,
    stopsAt: { other: 'all' },
    swipe: { longerThan: 150, setting: 'showS' },
  },
  refresh: {
    isSplit: 1,
    columns: { balance: 'balance', arrearsMoney: 'arrearsMoney' },
    state: 'name',
  },
  photo: { source: 'camera', asks: true, joinsRow: true },

  layout: {
    above: [
      ...exchangeField(whoAndWhere, fields.clientId, {
        ...fields.clientId,
        does: 'getUserAddss',
        icon: 'search',
      }),
      [fields.mobileNumber],
      [fields.previousUsage],
    ],
    below: [
      [
        fields.arrears,
        { ...fields.balance, label: '帐户余额', does: 'downloadDate', icon: 'refresh' },
      ],
      [fields.meterNo],
      [feeOnServer],
      [fields.meterPlace],
      [fields.waterState],
    ],
    folded: foldedLines.flatMap((line) =>
      line.includes(fields.averageUsage) ? [line, [fields.caliber]] : [line],
    ),
  },
  menu: [
    menu.map,
    menu.photos,
    menu.place,
    menu.waterState,
    { ...menu.mobileNumber, text: '短信号码修改' },
    menu.contactPhone,
    { text: '表身号修改', does: 'contactMeterNo' },
    { text: '填写地址', does: 'setAddress' },
    menu.customerQuery,
    menu.cancelReading,
  ],
}
