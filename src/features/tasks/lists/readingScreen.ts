import { edition } from '@/config/editions'
import type { ListRow, Opening } from '@/engines/lists'

/** The edition's reading screen, which steps on through the tab that it was opened from. */
export const readingScreen =
  (tabs: readonly string[]) =>
  ({ clientId, sheetNo }: ListRow, tabIndex: number): Opening => {
    const { readingScreen, readingTab } = edition
    const told = { tabtext: { tabtext: tabs[tabIndex] }, tabIndex: { tabIndex }, none: {} }
    return { page: readingScreen, query: { clientId, sheetNo, selectType: 1, ...told[readingTab] } }
  }
