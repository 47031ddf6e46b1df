import { beep } from '@/platform/sound'
import { vibrate } from '@/platform/vibration'
import type { Judgement } from './judge'

type Outcome = Judgement['outcome']

/** The gravest first. They are told apart by ear or in the hand, without a look at the phone. */
const signals: Record<Outcome, () => void> = {
  unknown() {
    beep([660, 120], [440, 120], [294, 200])
    vibrate([150, 80, 150, 80, 150])
  },
  refused() {
    beep([330, 350])
    vibrate(400)
  },
  waiting() {
    beep([587, 200])
    vibrate([200, 80, 60])
  },
  double() {
    beep([1175, 70], [0, 50], [1175, 70])
    vibrate([50, 70, 50])
  },
  taken() {
    beep([1760, 90])
    vibrate(60)
  },
}

/** One signal for all numbers of a code: that of the worst answer. */
export function signal(answers: readonly Judgement[]): void {
  const outcomes = answers.map(({ outcome }) => outcome)
  const gravest = (Object.keys(signals) as Outcome[]).find((outcome) => outcomes.includes(outcome))
  if (gravest) signals[gravest]()
}
