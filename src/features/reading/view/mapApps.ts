import { chooseFrom } from '@/common/chooseFrom'
import { text } from '@/common/stored'
import { bd09ToGcj02 } from '@/platform/datum'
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

/** A row's point, "longitude,latitude" in BD-09, as a place of the customer; nothing when there is none. */
export function placeOf(point: string, row: TaskRow): Place | undefined {
  const [longitude, latitude] = point.split(',').map(Number)
  if (!longitude || !latitude) return undefined
  return { ...bd09ToGcj02({ longitude, latitude }), address: text(row.address) }
}

/** Shows where the customer's meter is. */
export async function openMeterPlace(row: TaskRow): Promise<void> {
  const place = placeOf(text(row.basicgpspoint), row)
  if (place) await openInMapApp(place)
}
