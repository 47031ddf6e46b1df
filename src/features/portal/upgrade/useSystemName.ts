import { ref } from 'vue'
import { text } from '@/common/stored'
import { company } from '@/config/company'
import { refreshUpdateInfo, storedUpdateInfo } from './appUpdateInfo'
import { checkAtStart } from './checkUpgrade'

/** What the utility calls its system. The same answer tells the newest version, which is checked here. */
export function useSystemName() {
  const known = () => text(storedUpdateInfo().systemName) || company.name
  const name = ref(known())

  async function refresh() {
    await refreshUpdateInfo()
    name.value = known()
    await checkAtStart()
  }

  refresh().catch(() => {
    // Without an answer the last known name stands, and the next start asks again.
  })
  return name
}
