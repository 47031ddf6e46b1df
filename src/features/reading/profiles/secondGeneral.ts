import { flag, text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { fields } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { waterStateHas, type RowTest } from '../rules/rowTests'
import { UPLOAD_FAILED, uploadForms } from '../upload/sentRecord'
import { averageUsage } from '../rules/reference'
import { notLower, photoOfSample, photoWhen, typed } from '../rules/usualChecks'
import { drossard } from './drossard'

const isUnread: RowTest = (row) => !flag(row.finished)

/** Codes of the states in which something is wrong with the meter. */
const faulty = waterStateHas('07', '09', '11', '13')

/** A second screen for every utility, smaller than the others: its photos leave with the day's upload. */
export const secondGeneral: ReadingProfile = {
  ...drossard,
  upload: { ...uploadForms.short, texts: { refused: UPLOAD_FAILED } },
  entry: { ...drossard.entry, supplement: thisArea.touchShow ? undefined : 'always' },
  memo: { ...drossard.memo, afterReading: false },
  reference: averageUsage,
  checks: [
    typed,
    { ...notLower, then: { do: 'refuse', text: '本期行至小于上期行至不予保存！' } },
    {
      when: ({ usage = 0, reference }) =>
        reference !== undefined && usage > 50 && Math.trunc(usage) >= 2 * reference,
      then: { do: 'ask', text: '抄表水量大于一倍平均水量！是否继续抄表？' },
      doubtsUsage: true,
    },
    photoOfSample,
    photoWhen(({ row }) => faulty(row), '用水状态异常，需强制拍照'),
  ],
  save: { columns: ['byyl', 'waterSupplement'], photos: 'dial', placePhotos: true },
  walk: {
    ...drossard.walk,
    stopsAt: { other: 'all' },
    swipe: thisArea.touchShow ? { longerThan: 200, shorterThan: 800 } : undefined,
  },
  cancel: { clears: [...drossard.cancel.clears, 'basicpicno'] },
  zeroTakenBack: { newTO: 0 },
  photo: { ...drossard.photo, sentLater: true },

  layout: {
    above: [
      [fields.clientId, fields.waterType],
      [fields.clientName],
      [fields.address],
      [fields.meterPlace],
      [fields.arrears],
      [fields.arrearsPeriods, fields.averageUsage],
      [fields.stopFlag],
    ],
    below: [],
    folded: [
      [fields.meterNo],
      [fields.copyMeterId],
      [fields.waterState],
      [fields.userState],
      [fields.previousUsage],
      [fields.previousDay],
      [fields.caliber],
      [fields.contactPhone],
      [fields.mobileNumber],
      [fields.changedOn],
      [fields.oldMeterEnd],
      [fields.thisDay],
      [fields.changedUsage],
      [fields.newMeterStart],
      [fields.lowIncome],
      [fields.balance],
      [fields.previousMemo],
    ],
  },
  menu: [
    menu.map,
    menu.photos,
    menu.place,
    { ...menu.waterState, when: isUnread },
    menu.mobileNumber,
    {
      ...menu.zero,
      text: '归零',
      when: (row) => isUnread(row) && text(row.userState).includes('正常'),
    },
    menu.cancelZero,
    menu.cancelReading,
  ],
}
