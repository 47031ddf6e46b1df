import L from 'leaflet'
import type { BillRow } from '@/api/billLists'
import { text } from '@/common/stored'
import { createMap, createPin } from '@/components/map/createMap'
import { gcj02ToWgs84 } from '@/platform/datum'
import type { Fix } from '@/platform/location'
import { areAtOnePoint, gather, billPoint, type BillMark } from './billMarks'

const FIRST_SCALE = 6
const ONE_POINT = 19

const onMap = ({ latitude, longitude }: Fix): L.LatLngTuple => [latitude, longitude]

function round(count: number, isChosen: boolean): L.DivIcon {
  const size = isChosen ? 56 : 48
  const className = isChosen ? 'round chosen' : 'round'
  return L.divIcon({ html: `${count}`, className, iconSize: [size, size] })
}

/** A map around the phone with the bills on it. `choose` hears which are to be listed. */
export function drawToDos(
  element: HTMLElement,
  phone: Fix,
  bills: readonly BillRow[],
  choose: (bills: readonly BillRow[]) => Promise<unknown>,
) {
  const placesIn = gather(bills)
  const map = createMap(element, onMap(phone), FIRST_SCALE)
  L.circleMarker(onMap(phone), { radius: 9, className: 'phone' }).addTo(map)
  const marks = L.layerGroup().addTo(map)
  let chosen: readonly BillRow[] = []

  function draw() {
    const bounds = map.getBounds().pad(0.2)
    const [west, south, east, north] = bounds.toBBoxString().split(',').map(Number)
    marks.clearLayers()
    for (const place of placesIn(west, south, east, north, map.getZoom())) {
      const [first, ...others] = place.bills
      const name = others.length ? `${place.bills.length}个待办` : text(first.标题)
      const mark = others.length
        ? L.marker(onMap(place), { icon: round(place.bills.length, chosen.includes(first)) })
        : createPin(onMap(place))
      mark.options.title = name
      mark.options.alt = name
      mark.on('click', () => tap(place)).addTo(marks)
    }
  }

  async function list(listed: readonly BillRow[]) {
    chosen = listed
    await choose(listed)
    // The list has taken some of the map's room, or given it back.
    map.invalidateSize({ animate: false })
  }

  async function tap({ bills, parts }: BillMark) {
    const isOne = areAtOnePoint(bills)
    await list(isOne ? bills : [])
    const closer = isOne ? ONE_POINT : Math.max(map.getZoom() + 2, parts)
    map.setView(onMap(gcj02ToWgs84(billPoint(bills[0]))), bills.length > 1 ? closer : map.getZoom())
    draw()
  }

  map.on('moveend', draw)
  draw()
  return { close: () => list([]).then(draw), remove: () => map.remove() }
}
