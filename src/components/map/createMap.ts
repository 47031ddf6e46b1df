import L from 'leaflet'
import { settings } from '@/config/settings'
import './map.css'
import pinUrl from './pin.svg'

const { tilesUrl, tilesKey } = settings.map
const tiles = `${tilesUrl}?T=vec_w&X={x}&Y={y}&L={z}&tk=${tilesKey}`

/**
 * A map of WGS-84 points. Without a network the scale, the controls and all that is drawn on it still work.
 */
export function createMap(element: HTMLElement, centre: L.LatLngExpression, zoom: number): L.Map {
  const map = L.map(element, { attributionControl: false, zoomControl: false })
  map.setView(centre, zoom)
  // The service draws no closer than 18: from there its tiles are enlarged.
  L.tileLayer(tiles, { subdomains: '123456', maxZoom: 22, maxNativeZoom: 18 }).addTo(map)
  L.control.zoom({ zoomInTitle: '放大', zoomOutTitle: '缩小' }).addTo(map)
  L.control.scale({ imperial: false }).addTo(map)
  return map
}

const icon = L.icon({
  iconUrl: pinUrl,
  iconSize: [32, 42],
  iconAnchor: [16, 39],
  popupAnchor: [0, -36],
})

export const createPin = (point: L.LatLngExpression): L.Marker => L.marker(point, { icon })
