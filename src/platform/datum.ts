import gcoord from 'gcoord'

const { BD09, GCJ02, WGS84 } = gcoord
type Datum = typeof BD09 | typeof GCJ02 | typeof WGS84

interface Point {
  longitude: number
  latitude: number
}

const between =
  (from: Datum, to: Datum) =>
  <P extends Point>(point: P): P => {
    const [longitude, latitude] = gcoord.transform(
      [point.longitude, point.latitude] as [number, number],
      from,
      to,
    )
    return { ...point, longitude, latitude }
  }

/** From what satellites and browsers give (WGS-84) to the datum of Chinese maps (GCJ-02). */
export const wgs84ToGcj02 = between(WGS84, GCJ02)
export const gcj02ToWgs84 = between(GCJ02, WGS84)

/** From GCJ-02 to BD-09, in which the servers keep their points. */
export const gcj02ToBd09 = between(GCJ02, BD09)

export const bd09ToGcj02 = between(BD09, GCJ02)

/** From BD-09 to the datum of satellites and of most map tiles, and back. */
export const bd09ToWgs84 = between(BD09, WGS84)
export const wgs84ToBd09 = between(WGS84, BD09)
