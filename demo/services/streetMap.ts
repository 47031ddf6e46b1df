/*
 * Draws map tiles as SVG on request, without any stored map. Both routes work out the tile's
 * centre in pixels of the whole world at that zoom and hand it to `grid`, which finds the lines
 * nearby. Since streets and pipes share this grid, the layer of pipes fits the streets below it,
 * and neighbouring tiles join.
 */
import { Router } from 'express'

/** A tile's side in pixels. */
const TILE = 256
/** Streets run at a slant, as in a grown town. */
const SLANT = 14
/** Pixels between two streets at zoom 17; every fourth is a main road. */
const BLOCK = 148
const MAIN = 4

const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${TILE}" height="${TILE}">${content}</svg>`

/** Streets of an invented town: the tiles of a map, and the pipes below the streets as a layer over it. */
const router = Router()
export default router

router.get('/map/tiles', (request, response) => {
  // Column, row and zoom of the tile. Column 3 has its centre at 3.5 * 256 = 896.
  const [x, y, zoom] = ['X', 'Y', 'L'].map((name) => Number(request.query[name]))
  const centre = { x: (x + 0.5) * TILE, y: (y + 0.5) * TILE }
  response
    .type('svg')
    .send(svg(`<path fill="#f3f1ec" d="M0 0h256v256H0z"/>${streets(centre, zoom)}`))
})
router.get('/map/mobile/geoserver/talquin/wms', (request, response) => {
  const [west, south, east, north] = String(request.query.bbox ?? request.query.BBOX)
    .split(',')
    .map(Number)
  // The width in degrees tells the zoom: 180 degrees are half the world, so zoom 1. Rounding
  // absorbs small errors in the box.
  const zoom = Math.round(Math.log2(360 / (east - west)))
  const world = TILE * 2 ** zoom
  const latitude = (((south + north) / 2) * Math.PI) / 180
  // The Web Mercator projection, so that the box lands on the same pixels as a tile counted by
  // column and row. Latitude 0 gives half of `world` for `y`.
  const centre = {
    x: (((west + east) / 2 + 180) / 360) * world,
    y: ((1 - Math.asinh(Math.tan(latitude)) / Math.PI) / 2) * world,
  }
  response.type('svg').send(svg(pipes(centre, zoom)))
})

interface Point {
  x: number
  y: number
}

/** The lines of the street grid that cross a tile, in a frame turned with the streets. */
function grid(centre: Point, zoom: number) {
  const angle = (SLANT * Math.PI) / 180
  const along = centre.x * Math.cos(angle) + centre.y * Math.sin(angle)
  const across = centre.y * Math.cos(angle) - centre.x * Math.sin(angle)
  // Streets are 148 pixels apart at zoom 17 and 74 at zoom 16, where the scale is 0.5.
  const scale = 2 ** (zoom - 17)
  const lines = (from: number) => {
    // Lines are numbered from the world's origin, not from the tile, so that neighbours agree on
    // which is a main road. The margin of 256 pixels on either side covers the turned tile, whose
    // corners lie about 181 from the centre.
    const first = Math.floor((from - TILE) / (BLOCK * scale))
    const last = Math.ceil((from + TILE) / (BLOCK * scale))
    // The limit keeps tiles small at low zooms, where lines crowd: at zoom 10 they are little more
    // than a pixel apart.
    return Array.from({ length: Math.min(last - first + 1, 200) }, (_, i) => ({
      place: (first + i) * BLOCK * scale - from,
      main: (first + i) % MAIN === 0,
    }))
  }
  return { scale, columns: lines(along), rows: lines(across) }
}

/**
 * Moves the origin to the tile's centre before turning, because `place` is a distance from that
 * centre.
 */
const turned = (content: string) =>
  `<g transform="translate(128 128) rotate(${SLANT})" fill="none">${content}</g>`
const column = (place: number) => `M${place.toFixed(1)} -256v512`
const row = (place: number) => `M-256 ${place.toFixed(1)}h512`

function streets(centre: Point, zoom: number): string {
  const { scale, columns, rows } = grid(centre, zoom)
  const path = (main: boolean) =>
    columns
      .filter((line) => line.main === main)
      .map(({ place }) => column(place))
      .join('') +
    rows
      .filter((line) => line.main === main)
      .map(({ place }) => row(place))
      .join('')
  const width = Math.max(14 * scale, 1)
  // Below zoom 15 only main roads are drawn.
  const side = zoom < 15 ? '' : `<path stroke="#fff" stroke-width="${width}" d="${path(false)}"/>`
  // Two pixels wider than the light road painted over it, which leaves an edge of one pixel on
  // either side. The order of the paths matters.
  const edge = `<path stroke="#e6c98c" stroke-width="${width * 2 + 2}" d="${path(true)}"/>`
  return turned(
    `${side}${edge}<path stroke="#fdf0cf" stroke-width="${width * 2}" d="${path(true)}"/>`,
  )
}

function pipes(centre: Point, zoom: number): string {
  const { scale, columns, rows } = grid(centre, zoom)
  const lines = rows.map(({ place }) => row(place)).join('')
  const mains = columns
    .filter(({ main }) => main)
    .map(({ place }) => column(place))
    .join('')
  const width = Math.max(3 * scale, 1)
  // Below zoom 14 the thin pipes go and the mains stay. Mains follow only the main columns; rows
  // carry thin pipes alone.
  return turned(
    `<path stroke="#1f8fd6" stroke-width="${width}" d="${zoom < 14 ? '' : lines}"/>` +
      `<path stroke="#0b60c6" stroke-width="${width * 1.8}" d="${mains}"/>`,
  )
}
