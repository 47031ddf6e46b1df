import { edition } from '@/config/editions'
import { navigation } from '@/platform/navigation'
import type { ListRow } from './taskList'

/** Opens the edition's reading screen, which steps on through the list's tab. */
export function openCustomer(
  { clientId, sheetNo }: Pick<ListRow, 'clientId' | 'sheetNo'>,
  tab: { tabtext: string; tabIndex: number },
): Promise<void> {
  const { readingScreen, readingTab } = edition
  const told = readingTab === 'none' ? {} : { [readingTab]: tab[readingTab] }
  return navigation.open(readingScreen, { clientId, sheetNo, selectType: 1, ...told })
}
