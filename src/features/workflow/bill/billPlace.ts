import { settings } from '@/config/settings'
import type { ReadOnlyField } from '@/engines/records'
import { bd09ToGcj02, wgs84ToGcj02 } from '@/platform/datum'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { openLink } from '@/platform/phone'
import { workflowEdition } from '../edition'
import { captioned, type OpenBill } from './openBill'

export const placeLine: ReadOnlyField<unknown, 'showPlace'> = {
  label: '位置',
  shows: () => '查看地图',
  does: 'showPlace',
}

/** Opens the map at the point that the bill's columns hold. */
export function showBillPlace(bill: OpenBill): void {
  const gislon = captioned(bill, '经度')
  const gislan = captioned(bill, '纬度')
  if (!gislon || !gislan) return toast('经纬度参数不能为空!')
  const point = wgs84ToGcj02({ longitude: Number(gislon), latitude: Number(gislan) })
  const { billno, query } = bill
  // The map reads the latitude as `lon` and the longitude as `lan`.
  const place = { lon: point.latitude, lan: point.longitude, gislon, gislan }
  void navigation.open('/pages/user/maphrid', { billno, adress: query.adress, ...place })
}

/** Whether a column holds longitude and latitude. */
export const isPoint = ({ columnname }: { columnname: string }) => columnname.includes('经纬度')

/** Hands the point that such a column holds to the map service. Work orders have theirs in BD-09. */
export function showPoint(held: string, isOrder = workflowEdition.handlesWorkOrders): void {
  const [longitude, latitude] = held.split(',').map(Number)
  if (!latitude) return toast('无坐标信息!')
  const stored = { longitude, latitude }
  const point = isOrder ? bd09ToGcj02(stored) : stored
  openLink(`${settings.map.markerUrl}?position=${point.longitude},${point.latitude}`)
}
