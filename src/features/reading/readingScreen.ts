import { forEdition } from '@/config/forEdition'
import type { ListRow, Opening } from '@/engines/lists'
import { taskQuery } from './row'

const drossard = { page: '/pages/business/copyMeter/copyMeterDetailDrossard' }

/** The reading screen of each utility. Its path says by which rules meters are read there. */
const screen = forEdition(
  { page: '/pages/data/copyMeterDetail' },
  {
    brodmere: { page: '/pages/data/dcopy/copyMeterDetailBrodmere' },
    danvick: { page: '/pages/data/dcopy/copyMeterDetailDanvick' },
    drossard,
    dudeduvedu: { page: '/pages/data/dcopy/copyMeterDetailDudeduvedu' },
    ferrant: { page: '/pages/data/dcopy/copyMeterDetailFerrant' },
    gandrevik: { page: '/pages/data/dcopy/copyMeterDetailGandrevik' },
    halvenorsw: { page: '/pages/data/dcopy/copyMeterDetailDudeduvedu' },
    korvel: { page: '/pages/data/dcopy/copyMeterDetailKorvel' },
    lantero: { page: '/pages/data/dcopy/copyMeterDetailLantero' },
    mostrel: { page: '/pages/data/dcopy/copyMeterDetailMostrel' },
    myrthal: { page: '/pages/data/dcopy/copyMeterDetailMyrthal' },
    nembra: { page: '/pages/data/dcopy/copyMeterDetailNembra' },
    orsella: { page: '/pages/data/dcopy/copyMeterDetailOrsella' },
    pirrowe: { page: '/pages/data/dcopy/copyMeterDetailPirrowe' },
    quarnis: { page: '/pages/data/dcopy/copyMeterDetailQuarnis' },
    sorveth: { page: '/pages/data/dcopy/copyMeterDetailSorveth' },
    talquin: { page: '/pages/data/dcopy/copyMeterDetailTalquin' },
    ulvasso: { page: '/pages/data/dcopy/copyMeterDetailUlvasso' },
    vantrel: { page: '/pages/data/copyMeterDetailVantrel' },
    wendrack: { page: '/pages/data/dcopy/copyMeterDetailWendrack' },
  },
)

/** The one that the customers of a meter book open. */
const screenOfBook = forEdition(
  { page: '/pages/data/meterDetail/index' },
  {
    brodmere: { page: '/pages/data/dcopy/copyMeterDetailBrodmere' },
    drossard,
    ferrant: { page: '/pages/data/dcopy/copyMeterDetailFerrant' },
  },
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
