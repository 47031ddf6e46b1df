import { flag, number, text } from '@/common/stored'
import type { ReadingCheck, Comparison, Facts, CheckQuestion, Words } from './checks'
import { waterStateHas } from './rowTests'

const isLower = ({ reading, row }: Pick<Facts, 'reading' | 'row'>) =>
  reading !== undefined && reading < number(row.preTo)

export const typed: ReadingCheck = {
  when: ({ reading }) => reading === undefined,
  then: { do: 'refuse', text: '请输入本期行至！' },
}

/** The lower reading of a meter that started anew is saved at once: no later check fits it. */
export const lowerIsSavedWhereAllowed: ReadingCheck = {
  when: (facts) => facts.mayReadLower && isLower(facts),
  then: { do: 'save' },
}

export const notLower: ReadingCheck = {
  when: (facts) => !facts.mayReadLower && isLower(facts),
  then: { do: 'refuse', text: '您输入的本期行至小于上期 有误 请确认！' },
  doubtsUsage: true,
}

/** A lower reading may be saved, but not by mistake. */
export const lowerIsAsked = (text: Words): ReadingCheck => ({
  when: isLower,
  then: { do: 'ask', text, sound: 'above' },
  doubtsUsage: true,
})

export const notAboveMaximum: ReadingCheck = {
  when: ({ reading, row }) => {
    const maximum = number(row.maxRead)
    return reading !== undefined && maximum > 0 && reading > maximum
  },
  then: { do: 'refuse', text: '输入的行至大于最大读数，有误 请确认！' },
  doubtsUsage: true,
}

/** Demands a photo of this visit where `when` holds. */
export const photoWhen = (when: ReadingCheck['when'], text: string): ReadingCheck => ({
  when: (facts) => !facts.photoTaken && when(facts),
  then: { do: 'photo', text },
})

export const photoOfSample = photoWhen(({ row }) => flag(row.isphoto), '拍照比例用户，需强制拍照')

export const photoOfEstimate = photoWhen(
  ({ row }) => waterStateHas('估抄')(row),
  '估抄，需强制拍照',
)

export const photoAbove = (limit: number, waterType: string): ReadingCheck => ({
  ...photoWhen(
    ({ usage = 0, row }) => usage > limit && text(row.waterType).includes(waterType),
    `水量大于${limit}，需强制拍照`,
  ),
  doubtsUsage: true,
})

export const photoOfNoUsage = photoWhen(
  ({ usage, row }) => row.xysl === '普通表' && !usage,
  '水表类型为普通表，本期水量0吨，需强制拍照',
)

interface Band extends Omit<CheckQuestion, 'sound'> {
  /** Smaller usages aren't compared. */
  from: number
  /** Factors of the reference usage. */
  above: number
  below: number
  /** A usage that equals a bound is asked about too. */
  boundsIncluded?: boolean
  sounds?: boolean
}

/** Asks about a usage that is far from the reference. */
export function usageWithin({
  from,
  above,
  below,
  boundsIncluded = false,
  sounds = false,
  ...question
}: Band): Comparison[] {
  const far = (
    sound: 'above' | 'below',
    text: string,
    beyond: (usage: number, reference: number) => number,
  ): Comparison => ({
    when: ({ usage, reference }) => {
      if (usage === undefined || reference === undefined || usage < from) return false
      const distance = beyond(usage, reference)
      return distance > 0 || (boundsIncluded && distance === 0)
    },
    then: { do: 'ask', text, ...question, ...(sounds && { sound }) },
    doubtsUsage: true,
  })
  return [
    far('above', '本期水量大于上限！是否继续抄表？', (usage, last) => usage - above * last),
    far('below', '本期水量小于下限！是否继续抄表？', (usage, last) => below * last - usage),
  ]
}
