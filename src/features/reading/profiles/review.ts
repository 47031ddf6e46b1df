import { text } from '@/common/stored'
import { forEdition } from '@/config/forEdition'
import { thisArea } from '@/config/thisArea'
import { fields, type Layout, type FieldLine } from '../parts/readingFields'
import { menu, type ReadingMenuEntry } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { ReadingCheck, OwnFacts } from '../rules/checks'
import { typedNumber, wholePart } from '../rules/typedText'
import { uploadForms } from '../upload/sentRecord'
import { exactAverage } from '../rules/reference'
import { acrossTwoMeters, forwards } from '../rules/usage'
import {
  lowerIsAsked,
  lowerIsSavedWhereAllowed,
  photoOfSample,
  photoWhen,
  typed,
} from '../rules/usualChecks'
import { drossard } from './drossard'

const above = '本期水量大于上限！是否继续抄表？'

/** Asks about a usage, unless the reviewer only confirms the reading that he was sent. */
const asks = <Known extends OwnFacts>(
  question: string,
  when: (usage: number, facts: Known) => boolean,
): ReadingCheck<Known> => ({
  when: (facts) => {
    const { usage, reading, row } = facts
    const confirmed = reading === typedNumber(text(row.thisTO))
    return usage !== undefined && !confirmed && when(usage, facts)
  },
  then: { do: 'ask', text: question, sound: 'above' },
  doubtsUsage: true,
})

const usualChecks: ReadingCheck[] = [
  typed,
  lowerIsSavedWhereAllowed,
  lowerIsAsked('本期行至小于上期行至,是否继续复核抄表?'),
  photoOfSample,
]

const customer: FieldLine[] = [[fields.clientId], [fields.clientName], [fields.address]]
const inArrears: FieldLine[] = [[fields.arrears], [fields.arrearsPeriods]]

const folded = (...more: FieldLine[]): FieldLine[] => [
  [fields.meterNo],
  [fields.copyMeterId],
  ...more,
  [fields.previousDay],
  [fields.averageUsage],
  [fields.mobileNumber],
  [fields.waterState],
  [fields.waterType],
  [fields.changedOn],
  [fields.oldMeterEnd],
  [fields.thisDay],
  [fields.changedUsage],
  [fields.newMeterStart],
]

const layout: Layout = { above: [...customer, [fields.previousUsage]], below: [], folded: folded() }

const menuWith = ({
  place = [],
  sendBack = [],
}: Record<string, ReadingMenuEntry[]>): ReadingMenuEntry[] => [
  menu.map,
  menu.photos,
  ...(thisArea.nfcShow ? [menu.placePhotos] : []),
  ...place,
  menu.waterState,
  menu.mobileNumber,
  ...(thisArea.nfcShow ? [menu.tag] : []),
  ...sendBack,
  menu.cancelReading,
]

const usual: ReadingProfile = {
  ...drossard,
  upload: { ...uploadForms.review, texts: drossard.upload.texts },
  entry: { clean: wholePart, maxLength: 8, startsWithStored: true },
  usage: [acrossTwoMeters(), forwards],
  checks: [...usualChecks, asks(above, (usage, { photoTaken }) => usage >= 30 && !photoTaken)],
  save: { columns: [], photos: 'every dial' },
  walk: {
    ...drossard.walk,
    order: 'number',
    swipe: thisArea.touchShow ? { longerThan: 100, shorterThan: 800 } : undefined,
  },
  cancel: { ...drossard.cancel, leaves: true },
  photo: {
    source: 'both',
    asks: true,
    joinsRow: true,
    afterReading: 'untilSent',
    earlierCount: 'named',
  },
  layout,
  menu: menuWith({}),
}

/** Its reviewers photograph every meter. */
export const reviewDrossard: ReadingProfile = {
  ...usual,
  reference: exactAverage,
  checks: [
    typed,
    photoWhen(() => true, '复核抄表，强制拍照'),
    ...usualChecks.slice(1),
    asks(above, (usage, { reference = Infinity }) => usage > 10 && usage >= 1.5 * reference),
    asks(
      '本期水量小于下限！是否继续抄表？',
      (usage, { reference = 0 }) => usage > 10 && usage < 0.5 * reference,
    ),
  ],
  layout: { ...layout, folded: folded([fields.meterPlace], [fields.userState], ...inArrears) },
}

/** A second look at readings that the office doubts. */
export const review = forEdition<ReadingProfile>(usual, {
  drossard: reviewDrossard,
  imbrel: {
    layout: {
      above: [
        ...customer,
        [fields.userState],
        [fields.meterPlace],
        [fields.previousUsage],
        ...inArrears,
      ],
      below: [],
      folded: [...folded(), [fields.previousMemo]],
    },
    menu: menuWith({ place: [{ ...menu.place, does: 'openMeterPlace' }] }),
  },
  tarvish: {
    photo: { ...usual.photo, source: 'camera' },
    menu: menuWith({ sendBack: [{ text: '退单', does: 'chargeback' }] }),
  },
})
