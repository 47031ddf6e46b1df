import { chooseFrom } from '@/common/chooseFrom'
import { text } from '@/common/stored'
import { forEdition } from '@/config/forEdition'
import { bd09ToGcj02, wgs84ToGcj02 } from '@/platform/datum'
import { alert } from '@/platform/dialogs'
import { isAndroid, openApp } from '@/platform/phone'
import type { TaskRow } from '../row'

interface Place {
  latitude: number
  longitude: number
  address: string
}

const mapApps: { name: string; link(place: Place): string }[] = [
  {
    name: '腾讯地图',
    link: ({ latitude, longitude }) =>
      `qqmap://map/geocoder?coord=${latitude},${longitude}&referer=Velmora`,
  },
  {
    name: '百度地图',
    link: ({ latitude, longitude, address }) =>
      `baidumap://map/marker?location=${latitude},${longitude}&title=${address}&content=${address}&coord_type=gcj02&src=Velmora`,
  },
  {
    name: '高德地图',
    link: ({ latitude, longitude, address }) =>
      `${isAndroid() ? 'androidamap' : 'iosamap'}://viewMap?sourceApplication=Velmora&poiname=${address}&lat=${latitude}&lon=${longitude}&dev=0`,
  },
]

/** Shows a GCJ-02 place in a map app of the reader's choice. */
export async function openInMapApp(place: Place): Promise<void> {
  const app = await chooseFrom(mapApps, ({ name }) => name, '选择地图应用')
  if (!app) return
  const address = encodeURIComponent(place.address)
  if (!(await openApp(app.link({ ...place, address }))))
    await alert({ title: '提示', content: '本机未安装指定的地图应用' })
}

/** A point "longitude,latitude" as a place of the customer; nothing when there is none. */
export function placeAt(
  point: string,
  row: TaskRow,
  toGcj02: typeof bd09ToGcj02 = bd09ToGcj02,
): Place | undefined {
  const [longitude, latitude] = point.split(',').map(Number)
  if (!longitude || !latitude) return undefined
  return { ...toGcj02({ longitude, latitude }), address: text(row.address) }
}

/** Readings are placed in BD-09 everywhere, meters in the datum of the utility. */
const { meterToGcj02 } = forEdition(
  { meterToGcj02: bd09ToGcj02 },
  { ferrant: { meterToGcj02: wgs84ToGcj02 } },
)

export const meterPlaceOf = (row: TaskRow): Place | undefined =>
  placeAt(text(row.basicgpspoint), row, meterToGcj02)

/** Shows where the customer's meter is. */
export async function openMeterPlace(row: TaskRow): Promise<void> {
  const place = meterPlaceOf(row)
  if (place) await openInMapApp(place)
}
