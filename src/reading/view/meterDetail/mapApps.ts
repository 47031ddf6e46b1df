import { text } from '@/common/stored'
import { bd09ToGcj02 } from '@/platform/datum'
import { alert, chooseOne } from '@/platform/dialogs'
import { isAndroid, openApp } from '@/platform/phone'
import type { TaskRow } from '../../row'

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

/** Shows where the customer's meter is in a map app of the reader's choice. */
export async function openMeterPlace(row: TaskRow): Promise<void> {
  const chosen = await chooseOne(
    mapApps.map(({ name }) => name),
    '选择地图应用',
  )
  if (chosen === undefined) return
  const [longitude, latitude] = text(row.basicgpspoint).split(',').map(Number)
  const point = bd09ToGcj02({ longitude, latitude })
  const address = encodeURIComponent(text(row.address))
  if (!(await openApp(mapApps[chosen].link({ ...point, address }))))
    await alert({ title: '提示', content: '本机未安装指定的地图应用' })
}
