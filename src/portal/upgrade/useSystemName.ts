import { ref } from 'vue'
import { text } from '@/common/stored'
import { edition } from '@/config/editions'
import { refreshUpdateInfo, storedUpdateInfo } from './appUpdateInfo'
import { atStart, checkUpgrade } from './checkUpgrade'

/** What the utility calls its system. The same answer tells the newest version, which is checked here. */
export function useSystemName() {
  const name = ref(edition.companyName)

  async function refresh() {
    await refreshUpdateInfo()
    name.value = text(storedUpdateInfo().systemName) || edition.companyName
    await checkUpgrade(atStart)
  }

  refresh().catch(() => {
    // Without an answer the built-in name stands, and the next start asks again.
  })
  return name
}
