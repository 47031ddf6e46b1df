import { dictionary } from '@/common/dictionary'
import { thisArea } from '@/config/thisArea'
import { storage, storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { downloadDictionaries, fullDownload, type DictionaryDownload } from './dictionaryDownload'
import { FLOWS_OF, flowKeys, flowSteps } from './dictionarySteps'

/** Shorter downloads of other pages lack the ways of reading, without which no reading can be saved. */
const isWhole = () => dictionary.kind('checkManner').length > 0

/** What the phone lacks for the user who is signed in. */
function lacking(): DictionaryDownload {
  const isNewHere = storedText(FLOWS_OF) !== storedText('userno')
  // The flows of the user before him would hide his own bills.
  if (isNewHere && storedText(FLOWS_OF)) for (const key of flowKeys) storage.remove(key)
  if (!isWhole()) return fullDownload
  return isNewHere && thisArea.formcode ? [[flowSteps]] : []
}

let underWay: Promise<string[]> | undefined

/** Fetches what the phone lacks of the dictionary, if anything, and names what couldn't be had. */
export function completeDictionary(begun?: () => void): Promise<string[]> {
  underWay ??= complete(begun).finally(() => (underWay = undefined))
  return underWay
}

async function complete(begun?: () => void): Promise<string[]> {
  const userno = storedText('userno')
  const wanted = lacking()
  const failed: string[] = []
  if (!wanted.length) return failed
  begun?.()
  await downloadDictionaries(wanted, ({ name, state }) => {
    if (state === 'failed') failed.push(name)
  })
  // Somebody else has signed in meanwhile, and waits for this download: it goes on with what he lacks.
  const isReplaced = storage.get('hasLogin') && !isStillWith(userno)
  return isReplaced ? complete(begun) : failed
}
