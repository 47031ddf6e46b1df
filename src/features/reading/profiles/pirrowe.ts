import { dictionary, findEntry } from '@/common/dictionary'
import { fen, inYuan } from '@/common/money'
import { pointOf, pointText } from '@/common/position'
import { flag, text } from '@/common/stored'
import { bd09ToGcj02 } from '@/platform/datum'
import { edits } from '../parts/customerEdits'
import {
  exchangeField,
  fields,
  without,
  type ReadingField,
  type Seen,
} from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { TaskRow } from '../row'
import type { ReadingCheck, Comparison } from '../rules/checks'
import { lastUsage, type Reference } from '../rules/reference'
import { priceTimesUsage } from '../rules/savedColumns'
import { acrossTwoMeters, forwards } from '../rules/usage'
import { lowerIsSavedWhereAllowed, notLower, typed } from '../rules/usualChecks'
import { commonProfile, whoAndWhere, foldedLines } from './commonProfile'
import { laterHabits } from './laterHabits'
import { insideFence, typeOf } from './pirroweFence'

/** A period without any usage counts as 1 m³: otherwise every usage would be far above it. */
const lastUsageOrOne: Reference = {
  ...lastUsage,
  of(row, opened) {
    const last = lastUsage.of(row, opened)
    return last === 0 ? 1 : last
  },
}

const photographed: ReadingCheck = {
  when: ({ photoTaken }) => !photoTaken,
  then: { do: 'refuse', text: '录入抄表必须拍照' },
}

/** From which usage a type of customer is asked about. */
const asksFrom: Record<string, number> = { 1: 50, 2: 100, 3: 0 }

const muchForItsType: Comparison = {
  when: ({ row, usage, reference }) => {
    const type = typeOf(row)
    if (!type || usage === undefined || reference === undefined) return false
    return usage >= asksFrom[type] && usage > 1.5 * reference
  },
  then: { do: 'ask', text: '本期水量大于上限！是否继续抄表?' },
  doubtsUsage: true,
}

/** What the account holds once this reading is paid. `fee` is there when the server has charged it already. */
function left(row: TaskRow, { usage, fee }: Seen): string {
  const charge = flag(row.finished) ? fee || row.sfje : priceTimesUsage(row, usage)
  return inYuan(fen(row.balance) - fen(row.arrearsMoney) - fen(charge))
}

const accountAfter: ReadingField = { label: '累计余额', shows: left, red: fields.arrears.red }
const thisFee: ReadingField = {
  label: '本期水费',
  shows: (row, { usage }) => (flag(row.finished) ? text(row.sfje) : priceTimesUsage(row, usage)),
}
const customerType: ReadingField = {
  label: '用户类型',
  shows({ bnhs }) {
    const entry = findEntry(bnhs, dictionary.kind('cardtype'))
    return entry ? entry.pam + entry.pav : text(bnhs)
  },
}

export const pirrowe: ReadingProfile = {
  ...commonProfile,
  ...laterHabits,
  entry: { ...commonProfile.entry, prompt: '请输入行至' },
  memo: { ...laterHabits.memo, advancedTo: 'own' },
  upload: { ...commonProfile.upload, fields: [...commonProfile.upload.fields, 'copyMon'] },
  usage: [
    acrossTwoMeters(),
    { ...forwards, usage: (reading, row) => Math.max(0, forwards.usage(reading, row, 0)) },
  ],
  reference: lastUsageOrOne,
  checks: [typed, photographed, lowerIsSavedWhereAllowed, notLower, muchForItsType],
  lastGates: [insideFence],
  walk: {
    order: ({ sorting }) => (sorting === '倒序' ? 'numberDown' : 'stored'),
    stopsAt: commonProfile.walk.stopsAt,
  },
  cancel: { clears: [...commonProfile.cancel.clears, 'sfje'] },
  refresh: { ...commonProfile.refresh, takesBackLost: true },
  photo: {
    source: 'camera',
    joinsRow: true,
    earlierCount: 'dial',
    namesCustomer: true,
    opensPage: true,
    notTaken: '照片上传失败',
    leastSure: 50,
  },
  edits: {
    ...laterHabits.edits,
    // The office is told the point in both datums, the phone keeps that of its readings.
    point: {
      ...edits.point,
      says: (point) => `${point}-${pointText(bd09ToGcj02(pointOf(point)!))}`,
      stores: (point) => ({ gpspoint: point, basicgpspoint: point }),
    },
  },

  layout: {
    above: [
      ...exchangeField(whoAndWhere, fields.address, {
        ...fields.address,
        does: 'showMap',
        icon: ({ basicgpspoint }) => (text(basicgpspoint) ? 'placeKnown' : 'place'),
      }),
      [fields.meterPlace],
      [fields.meterNo, customerType],
      [{ ...fields.sealNo, label: '封铅号' }],
      [accountAfter, thisFee],
    ],
    below: [],
    folded: [
      [fields.mobileNumber],
      [fields.waterState],
      [fields.caliber],
      [{ ...fields.balance, label: '预存金额' }],
      ...without(foldedLines, fields.copyMeterId).flatMap((line) =>
        line.includes(fields.waterType) ? [line, [fields.previousUsage]] : [line],
      ),
    ],
  },
  menu: [
    menu.map,
    menu.photos,
    menu.place,
    menu.waterState,
    { text: '水表性质', does: 'showPops' },
    menu.mobileNumber,
    menu.zero,
    menu.customerQuery,
    { ...menu.refresh, when: (row) => !flag(row.finished) || flag(row.isupload) },
    { text: '表身号', does: 'bodynumber' },
    { text: '解绑GPS', does: 'unbundling' },
    menu.cancelZero,
    menu.cancelReading,
  ],
  bar: [
    { text: '费用信息', does: 'showCost', icon: 'receipt' },
    {
      text: '拍照识别',
      does: 'upimagethistobtn',
      icon: 'scan',
      when: (row) => !flag(row.finished),
    },
  ],
}
