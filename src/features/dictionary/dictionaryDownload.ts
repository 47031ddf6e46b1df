import { basicKinds } from '@/common/dictionary/dictionaryKinds'
import { problemText } from '@/common/problemText'
import type { StepReport } from '@/common/stepReport'
import { thisArea } from '@/config/thisArea'
import {
  businessDictionary,
  feeParameters,
  flowCodes,
  flowSteps,
  someKinds,
  standardAddresses,
  workflowEntries,
  type DictionaryStep,
} from './dictionarySteps'

/** Lists of steps that are taken side by side; in a list, each step waits for the success of the one before. */
export type DictionaryDownload = readonly (readonly DictionaryStep[])[]

const when = (on: boolean | undefined, ...lists: DictionaryDownload) => (on ? lists : [])

/** Everything that the app decodes without a network. */
export const fullDownload: DictionaryDownload = [
  [businessDictionary, feeParameters],
  ...when(thisArea.formcode, [workflowEntries], [flowSteps]),
  ...when(thisArea.addressStand, [standardAddresses]),
]

/** What the web edition decodes. `withSteps` brings the names of the flows' steps, for pages that filter by them. */
export const dictionariesOf = (
  kinds: readonly string[],
  { withSteps }: { withSteps: boolean },
): DictionaryDownload => [
  [someKinds(kinds)],
  ...when(thisArea.formcode, [workflowEntries], [flowCodes(withSteps)]),
]

export const webDownload = dictionariesOf(basicKinds, { withSteps: true })

/** Takes all steps and tells of each as it goes. Never rejects. */
export async function downloadDictionaries(
  download: DictionaryDownload,
  tell: (report: StepReport) => void = () => {},
): Promise<void> {
  const take = async ({ name, run }: DictionaryStep) => {
    tell({ name, state: 'running', words: '' })
    try {
      tell({ name, state: 'done', words: await run() })
      return true
    } catch (error) {
      tell({ name, state: 'failed', words: problemText(error) })
      return false
    }
  }
  await Promise.all(
    download.map(async (steps) => {
      for (const step of steps) if (!(await take(step))) return
    }),
  )
}
