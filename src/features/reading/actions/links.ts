import { NO_METER_PLACE } from '@/common/position'
import { text } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { showOnMap } from '@/platform/location'
import type { ReadingSession } from '../session'
import { meterPlaceOf, openInMapApp, placeAt } from './mapApps'
import type { ReadingActions } from './readingActions'

/** Opens a page about the customer on screen. */
const page =
  (address: string, columns: readonly string[], more: Record<string, string | undefined> = {}) =>
  ({ state: { item }, services: { screen } }: ReadingSession) => {
    const row: Record<string, unknown> = { ...item }
    const query = Object.fromEntries(columns.map((column) => [column, text(row[column])]))
    return screen.open(address, { ...query, ...more })
  }

const photos = (phType: string) => (session: ReadingSession) => {
  const { table, state } = session
  const task = state.item && taskKey(table, state.item)
  return page('/pages/data/photoView', ['clientId'], { phType, reviewType: table, task })(session)
}

/** Shows a place in the phone's map app. If none opens, offers several, once the reader is back on this page. */
export async function showPlace(
  { services: { screen } }: ReadingSession,
  place: Parameters<typeof openInMapApp>[0],
): Promise<void> {
  if (await showOnMap(place)) return
  await screen.here()
  await openInMapApp(place)
}

/**
 * Shows the meter on the phone's map: at its own place where that is known, else where it was last read. With
 * `evenEmptied` also if the office has emptied the meter's own place.
 */
export async function openLocation(
  session: ReadingSession,
  { ownPlaceFirst = session.profile.save.placePoint, evenEmptied = true } = {},
) {
  // The position of a reading reaches the row after the reading itself.
  await session.refrehDate()
  const { state, services } = session
  const { item } = state
  const own = item && ownPlaceFirst ? meterPlaceOf(item) : undefined
  const isEmptied = !evenEmptied && item?.basicgpspoint !== 'undefined'
  // Several points are joined by "-": the first counts.
  const read = item && !isEmptied ? placeAt(text(item.gpspoint).split('-')[0], item) : undefined
  const place = own ?? read
  if (!place) services.screen.toast({ text: NO_METER_PLACE })
  else await showPlace(session, place)
}

/** Menu entries that lead to another page or app. */
export const links = {
  openLocation: (session: ReadingSession) => openLocation(session),
  openPhotoView: photos('zc'),
  openPlacePhotos: photos('bwtp'),
  lastPhoto: page('/pages/data/dpackage/showLastPhoto', ['clientId']),
  openNFCview: ({ state: { item }, table, services: { screen } }: ReadingSession) =>
    screen.open('/pages/data/dnetcopy/nfcWrite', {
      clientId: item?.clientId,
      nfcId: item?.nfccardid,
      taskType: table,
    }),
  goHandle: ({ state: { item }, services: { screen } }: ReadingSession) =>
    screen.open('/pages/data/handle', { userClientId: item?.clientId }),
  toDetails: page('/pages/data/usernoQuery', ['clientId'], { pagename: '用户查询' }),
  openDetails: page('/pages/data/details', ['clientId']),
  toTable: page('/pages/business/bmeter/enterInformation', ['clientId', 'clientName', 'address']),
} satisfies ReadingActions
