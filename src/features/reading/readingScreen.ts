import { forEdition } from '@/config/forEdition'
import type { ListRow, Opening } from '@/engines/lists'
import { taskQuery } from './row'

const own = (name: string) => ({ page: `/pages/data/dcopy/copyMeterDetail${name}` })
const drossard = { page: '/pages/business/copyMeter/copyMeterDetailDrossard' }

/** The reading screen of each utility. Its path says by which rules meters are read there. */
const screen = forEdition(
  { page: '/pages/data/copyMeterDetail' },
  {
    brodmere: own('Brodmere'),
    danvick: own('Danvick'),
    drossard,
    dudeduvedu: own('Dudeduvedu'),
    ferrant: own('Ferrant'),
    gandrevik: own('Gandrevik'),
    halvenorsw: own('Dudeduvedu'),
    korvel: own('Korvel'),
    lantero: own('Lantero'),
    mostrel: own('Mostrel'),
    myrthal: own('Myrthal'),
    nembra: own('Nembra'),
    orsella: own('Orsella'),
    pirrowe: own('Pirrowe'),
    quarnis: own('Quarnis'),
    sorveth: own('Sorveth'),
    talquin: own('Talquin'),
    ulvasso: own('Ulvasso'),
    vantrel: { page: '/pages/data/copyMeterDetailVantrel' },
    wendrack: own('Wendrack'),
  },
)

/** The one that the customers of a meter book open. */
const screenOfBook = forEdition(
  { page: '/pages/data/meterDetail/index' },
  { brodmere: own('Brodmere'), drossard, ferrant: own('Ferrant') },
)

const opens =
  (where: typeof screen) =>
  (tabs: readonly string[]) =>
  (row: ListRow, tabIndex: number): Opening => ({
    ...where,
    query: { ...taskQuery(row), selectType: 1, tabIndex, tabtext: tabs[tabIndex] },
  })

/** Where a list's customer is read. The arrows step on through the tab that he was opened from. */
export const readingScreen = opens(screen)
export const bookScreen = opens(screenOfBook)
