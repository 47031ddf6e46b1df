import { flag } from '@/common/stored'
import { fields, shown, type ReadingField } from '../parts/readingFields'
import { changedMeterKnown, periodicCheckDone } from '../parts/gates'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { TaskRow } from '../row'
import { withoutZeros } from '../rules/typedText'
import type { OwnFacts, ReadingCheck } from '../rules/checks'
import { zeroedOrChanged } from '../rules/rowTests'
import { uploadForms } from '../upload/sentRecord'
import { averageUsage } from '../rules/reference'
import { forwardsWithSupplement, withChangedMeter } from '../rules/usage'
import { notLower } from '../rules/usualChecks'

/**
 * The office sets each customer's bounds, in percent of the average usage. An empty bound is 0; one that the
 * server left out is no number and asks nothing.
 */
const bound = (column: 'topLimit' | 'lowLimit', row: TaskRow) =>
  (Number(row[column]) * Number(row.avgwaterNum)) / 100

const isAbove = ({ usage = 0, row }: OwnFacts) => usage > bound('topLimit', row)
const isBelow = ({ usage = 0, row }: OwnFacts) => usage < bound('lowLimit', row)

const confirmed = { mark: 1, thenOtherChecks: true } as const

const checks: ReadingCheck[] = [
  {
    when: ({ reading, checkManner }) => reading === undefined || !checkManner,
    then: { do: 'refuse', text: '校验失败' },
  },
  notLower,
  {
    when: isAbove,
    then: { do: 'ask', text: '实用水量大于异常上限！', ...confirmed },
    doubtsUsage: true,
  },
  {
    // Without an upper bound a usage can be beyond both.
    when: (facts) => isBelow(facts) && !isAbove(facts),
    then: { do: 'ask', text: '实用水量小于异常下限！', ...confirmed },
    doubtsUsage: true,
  },
  { when: ({ photos }) => photos.length === 0, then: { do: 'refuse', text: '请上传照片' } },
]

/** Where a 0 says no more than an empty line. */
const unlessZero = (field: ReadingField): ReadingField => ({
  ...field,
  shows: (row, seen) => shown(field, row, seen).replace(/^0$/, ''),
})

/** The component screen, which the customers of a meter book open. */
export const meterDetail: ReadingProfile = {
  upload: {
    ...uploadForms.full,
    waits: '正在提交...',
    texts: { taken: { text: '上传数据成功', success: true }, refused: '上传失败' },
  },
  entry: {
    clean: withoutZeros,
    maxLength: 8,
    supplement: 'saved',
    startsWithStored: true,
    correctable: true,
  },
  memo: { opened: 'own', walkedTo: 'own', advancedTo: 'own' },

  mayReadLower: zeroedOrChanged,
  usage: [withChangedMeter, forwardsWithSupplement],
  liveFee: { lastStays: true },

  welcome: [periodicCheckDone('leaves'), changedMeterKnown],
  gates: [],
  reference: averageUsage,
  checks,
  save: { columns: ['byyl', 'waterSupplement', 'ycbz', 'checkManner'], photos: 'all' },
  position: 'whenOnline',

  after: {
    advance: 'setting',
    saved: { text: '保存成功', success: true },
    offline: { text: '网络异常，请稍后修改' },
    atEnd: 'reloads',
    notice: 'shown',
  },
  walk: {
    order: 'number',
    stopsAt: { 未抄: 'unread', 已抄: 'read', other: 'all' },
    allSwitch: true,
    says: true,
  },
  cancel: {
    clears: ['thisTO', 'memoInfo', 'thisCopyDate', 'ycbz', 'checkManner', 'gpspoint'],
    clearsUsage: true,
    leaves: true,
  },
  refresh: {
    isSplit: 1,
    columns: {
      userState: 'userState',
      meterNo: 'meterNo',
      oldTo: 'oldTo',
      newTO: 'newTo',
      changewater: 'changewater',
    },
    state: 'coded',
  },
  stateChange: 'coded',
  photo: {
    source: 'camera',
    watermark: true,
    joinsRow: true,
    notWhileWaiting: '先上传抄表数据,再补录拍照!',
  },

  // The form shows its own fields; these stand folded away below the photos.
  layout: {
    above: [],
    below: [],
    folded: [
      [fields.previousDay],
      [unlessZero(fields.averageUsage)],
      [fields.userState],
      [{ ...fields.caliber, label: '水表口径' }],
      [fields.changedOn],
      [unlessZero(fields.changedUsage)],
      [fields.previousMemo],
    ],
  },
  menu: [
    { text: '周期检', does: 'cycleCheck', when: (row) => flag(row.cycleFlag) },
    { text: '打印水费清单', does: 'printFun' },
    menu.cancelReading,
    menu.refresh,
  ],
}
