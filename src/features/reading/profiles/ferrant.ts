import { codeOf } from '@/common/coded'
import { text } from '@/common/stored'
import { exchangeField, fields } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import type { Comparison, Facts } from '../rules/checks'
import { lastUsage } from '../rules/reference'
import { lowerIsSavedWhereAllowed, notLower, photoOfSample, typed } from '../rules/usualChecks'
import { commonProfile } from './commonProfile'
import { sorveth } from './sorveth'

/** A question about the usage. The office sees the mark even where the reader has corrected the reading. */
const asks = (
  question: string,
  when: (facts: Facts, usage: number, last: number) => boolean,
): Comparison => ({
  when: (facts) => when(facts, facts.usage ?? 0, facts.reference ?? Infinity),
  then: { do: 'ask', text: question, mark: 3, markStays: true },
  doubtsUsage: true,
})

/** One household with a meter of its own. */
const isHousehold = ({ row }: Facts) => codeOf(row.waterType) === '2'

export const ferrant: ReadingProfile = {
  ...sorveth,
  upload: commonProfile.upload,
  after: commonProfile.after,
  reference: lastUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    photoOfSample,
    asks('本期水量大于上限！是否继续抄表？', (_, usage, last) => usage >= 10 && usage > 1.5 * last),
    asks(
      '一户一表用户超过40方水量判定异常水量，是否继续抄表？',
      (facts, usage) => isHousehold(facts) && usage > 40,
    ),
    asks(
      '用户超过上期水量的30%判定异常水量，是否继续抄表？',
      (facts, usage, last) => !isHousehold(facts) && usage > 1.3 * last,
    ),
  ],
  layout: {
    ...sorveth.layout,
    above: exchangeField(sorveth.layout.above, fields.address, {
      ...fields.address,
      does: 'showMap',
      icon: ({ basicgpspoint }) => (text(basicgpspoint) ? 'placeKnown' : 'place'),
    }),
    below: [...sorveth.layout.below, [fields.estimatedFee]],
  },
  menu: sorveth.menu.filter((entry) => entry !== menu.place),
}
