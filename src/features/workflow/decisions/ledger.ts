import { storage } from '@/platform/storage'

/** A decision as it went out, and the step for which it was made. */
export interface SentDecision {
  stepname: string
  decision: string
  /** Which time the bill was at that step, where the engine told. */
  visit?: number
  /**
   * The bill has left that step: in the words that the decision's maker has to hear, or `true` where it was simply taken.
   * Without it nobody has answered yet.
   */
  over?: true | string
}

const KEY = 'sentDecisions'
/** Of decisions whose step is over the last ones are kept: pages that were opened before may still show that step. */
const OPEN_PAGES = 20

const entries = () => storage.get<Record<string, SentDecision>>(KEY) ?? {}

/** Each user's last decision about a bill, by the numbers of both. */
export const lastSent = (key: string): SentDecision | undefined => entries()[key]

export function note(key: string, sent?: SentDecision): void {
  const others = Object.entries(entries()).filter(([each]) => each !== key)
  const noted: [string, SentDecision][] = sent ? [...others, [key, sent]] : others
  const old = noted.filter(([, { over }]) => over).slice(0, -OPEN_PAGES)
  storage.remember(KEY, Object.fromEntries(noted.filter((each) => !old.includes(each))))
}
