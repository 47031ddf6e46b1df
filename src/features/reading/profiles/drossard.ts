import { flag, text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { fields } from '../parts/readingFields'
import { positionOn } from '../parts/gates'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { ReadingCheck, Comparison } from '../rules/checks'
import { UPLOAD_FAILED, uploadForms, withoutRecordings } from '../upload/sentRecord'
import { averageUsage } from '../rules/reference'
import { lowerIsAsked, lowerIsSavedWhereAllowed, photoOfSample, typed } from '../rules/usualChecks'
import { commonProfile } from './commonProfile'

/** Where the state of the water isn't normal, the reader has to write a memo or take a photo. */
const stateExplained: ReadingCheck = {
  when: ({ row, memo, photoTaken }) =>
    !text(row.waterState).includes('正常') && !memo && !photoTaken,
  then: { do: 'photo', text: '用水状态异常，请拍照，录入原因备注', sound: 'above' },
}

/** A usage far from the average is photographed, and the office learns of it. */
const photoOutside = (
  words: string,
  outside: (usage: number, average: number) => boolean,
): Comparison => ({
  when: ({ usage, reference, photoTaken }) =>
    !photoTaken &&
    usage !== undefined &&
    reference !== undefined &&
    usage > 10 &&
    outside(usage, reference),
  then: {
    do: 'photo',
    text: ({ usage }) => `本期水量：${usage}; 本期水量${words},需强制拍照,是否继续抄表？`,
    sound: 'above',
    mark: 3,
  },
  doubtsUsage: true,
})

export const drossard: ReadingProfile = {
  ...commonProfile,
  upload: {
    ...uploadForms.usual,
    fields: withoutRecordings,
    texts: { taken: { text: '上传数据成功', success: true }, refused: UPLOAD_FAILED },
  },
  entry: { ...commonProfile.entry, maxLength: 8, supplement: 'open' },
  memo: { ...commonProfile.memo, advancedTo: 'ownOrPrevious', afterReading: true },
  gates: [positionOn],
  reference: averageUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    lowerIsAsked(({ usage }) => `本期水量：${usage}; 本期行至小于上期行至,是否继续抄表?`),
    photoOfSample,
    stateExplained,
    photoOutside('大于上限', (usage, average) => usage > 1.5 * average),
    photoOutside('小于异常下限', (usage, average) => usage < 0.5 * average),
  ],
  save: {
    columns: ['byyl', 'waterSupplement', 'extrateFee', 'ycbz'],
    photos: 'dial',
    placePhotos: true,
    placePoint: true,
  },
  after: { ...commonProfile.after, atEnd: 'reloads' },
  walk: {
    order: ({ selectType }) => (selectType === '2' ? 'date' : 'number'),
    stopsAt: { other: { back: 'all', forward: 'unread' } },
    says: true,
    swipe: thisArea.touchShow ? { longerThan: 250, shorterThan: 900 } : undefined,
  },
  cancel: { clears: ['thisTO', 'memoInfo', 'thisCopyDate', 'PhotoFile'] },
  stateChange: 'coded',
  photo: { source: 'both', asks: true, joinsRow: false },

  layout: {
    above: [
      [fields.clientId],
      [fields.address],
      [fields.meterNo],
      [fields.previousUsage],
      [{ ...fields.stopFlag, red: () => true }],
      [fields.previousMemo],
    ],
    below: [],
    folded: [
      [{ ...fields.clientName, strong: false }],
      [fields.userState],
      [fields.meterPlace],
      [fields.arrears],
      [fields.arrearsPeriods],
      [fields.copyMeterId],
      [fields.previousDay],
      [fields.averageUsage],
      [fields.caliber],
      [fields.contactPhone],
      [fields.mobileNumber],
      [fields.waterType],
      [fields.changedOn],
      [fields.oldMeterEnd],
      [fields.thisDay],
      [fields.changedUsage],
      [fields.newMeterStart],
      [fields.lowIncome],
      [fields.balance],
    ],
  },
  menu: [
    menu.map,
    menu.photos,
    { ...menu.place, does: 'openMeterPlace' },
    { ...menu.waterState, when: (row) => !flag(row.finished) },
    menu.mobileNumber,
    { text: '业务办理', does: 'goHandle' },
    menu.cancelReading,
  ],
}
