import { DOWNLOADED } from '@/common/agreed'
import { basicKinds } from '@/common/dictionary/dictionaryKinds'
import type { StepReport } from '@/common/stepReport'
import { dictionariesOf, downloadDictionaries } from '@/features/dictionary'
import { toast, withLoading } from '@/platform/dialogs'

/** What the web edition's home page fetches, as its server has the list: one kind stands in it twice. */
const homeKinds =
  `startcopyrange copyrange ${basicKinds.join(' ')} changetablemodel rtableway1 stopwateruser
  wellstatus copyarea userstate userstatus cardtype yesno2 changetablemodel gwmaintaintype matermaintaintype
  hang_method metercondition calibercondition runcondition secondflate ifelse calcreson tranmode`.split(
    /\s+/,
  )

/** For the home page, which tells how it went. */
export async function downloadForHome(): Promise<void> {
  const failed: StepReport[] = []
  await withLoading('loading', () =>
    downloadDictionaries(dictionariesOf(homeKinds, { withSteps: true }), (report) => {
      if (report.state === 'failed') failed.push(report)
    }),
  )
  toast(failed.map(({ words }) => words).join('\n') || DOWNLOADED)
}

/** For the work lists, which go on without a word. */
export const downloadForLists = (): Promise<void> =>
  downloadDictionaries(dictionariesOf(basicKinds, { withSteps: false }))
