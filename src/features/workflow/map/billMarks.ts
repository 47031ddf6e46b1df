import Supercluster, { type PointFeature } from 'supercluster'
import type { BillRow } from '@/api/billLists'
import { number } from '@/common/stored'
import { gcj02ToWgs84 } from '@/platform/datum'

/** Bills that lie so close to each other that one mark stands for them. */
export interface BillMark {
  latitude: number
  longitude: number
  bills: readonly BillRow[]
  /** The scale at which they part. */
  parts: number
}

/** GCJ-02, as the engine has it. */
export const billPoint = ({ 经度, 纬度 }: BillRow) => ({
  longitude: number(经度),
  latitude: number(纬度),
})

export const areAtOnePoint = ([first, ...others]: readonly BillRow[]): boolean =>
  others.every(({ 经度, 纬度 }) => 经度 === first.经度 && 纬度 === first.纬度)

/** Gathers the bills that have a point. What comes back tells their places within bounds, at a scale of the map. */
export function gather(bills: readonly BillRow[]) {
  const index = new Supercluster<{ bill: BillRow }>({ radius: 60, extent: 256, maxZoom: 22 })
  const placed = bills.filter(({ 经度, 纬度 }) => number(经度) && number(纬度))
  index.load(
    placed.map((bill): PointFeature<{ bill: BillRow }> => {
      const { longitude, latitude } = gcj02ToWgs84(billPoint(bill))
      return {
        type: 'Feature',
        geometry: { type: 'Point', coordinates: [longitude, latitude] },
        properties: { bill },
      }
    }),
  )

  return (west: number, south: number, east: number, north: number, scale: number): BillMark[] =>
    index.getClusters([west, south, east, north], scale).map(({ geometry, properties }) => {
      const [longitude, latitude] = geometry.coordinates
      if ('bill' in properties)
        return { longitude, latitude, bills: [properties.bill], parts: scale }
      const { cluster_id: id } = properties
      const bills = index.getLeaves(id, Infinity).map((leaf) => leaf.properties.bill)
      return { longitude, latitude, bills, parts: index.getClusterExpansionZoom(id) }
    })
}
