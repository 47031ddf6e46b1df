/*
 * Draws the picture of the captcha code as a PNG: paint lays each stroke over an RGBA buffer,
 * pixel by pixel, and png encodes the result. A stroke only has to tell how far a point lies from
 * its middle line, so digits and waves go through the same painting code. The list order counts,
 * since a later stroke is blended over the earlier ones.
 */
import { png } from './png'

export const captchaCode = '8888'

const width = 220
const height = 92

/** A stroke: how far a point lies from its middle line, its colour and half its thickness. */
interface Stroke {
  distance(x: number, y: number): number
  colour: [number, number, number]
  half: number
}

/** The picture of the code: four digits, each askew in a colour of its own, behind two waves. */
export function captchaPicture(): Buffer {
  const pixels = new Uint8Array(width * height * 4)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      for (const stroke of strokes) paint(pixels, (y * width + x) * 4, stroke, x, y)
  return png(width, height, pixels)
}

const strokes: Stroke[] = [
  wave(54, 12, 0.6),
  wave(42, 10, 3.4),
  eight(44, 44, -0.16, [11, 96, 198]),
  eight(88, 49, 0.12, [10, 117, 73]),
  eight(132, 43, -0.07, [138, 66, 0]),
  eight(176, 49, 0.2, [19, 33, 46]),
]

function eight(cx: number, cy: number, tilt: number, colour: Stroke['colour']): Stroke {
  const [sin, cos] = [Math.sin(tilt), Math.cos(tilt)]
  return {
    colour,
    half: 4.2,
    distance(x, y) {
      const [dx, dy] = [x - cx, y - cy]
      // Turns the point by the tilt around the digit's centre, so that both rings can be measured
      // as if the digit stood upright.
      const [u, v] = [dx * cos + dy * sin, dy * cos - dx * sin]
      const ring = (middle: number, radius: number) => Math.abs(Math.hypot(u, v - middle) - radius)
      // An eight is two circles, the upper one smaller; the nearer outline counts.
      return Math.min(ring(-13.5, 11.5), ring(13, 14.5))
    },
  }
}

function wave(middle: number, rise: number, shift: number): Stroke {
  return {
    colour: [150, 174, 205],
    half: 1.3,
    distance(x, y) {
      if (x < 12 || x > width - 12) return Infinity
      const angle = x / 32 + shift
      const slope = (rise / 32) * Math.cos(angle)
      // Dividing the vertical gap by hypot(1, slope) approximates the perpendicular distance,
      // which keeps the line about equally thick where it is steep.
      return Math.abs(y - middle - rise * Math.sin(angle)) / Math.hypot(1, slope)
    },
  }
}

function paint(pixels: Uint8Array, at: number, stroke: Stroke, x: number, y: number): void {
  // The edge fades over one pixel: with half 4.2, a point at distance 3.7 is fully covered, at 4.2
  // half, and at 4.7 not at all.
  const cover = Math.min(1, Math.max(0, stroke.half + 0.5 - stroke.distance(x, y)))
  if (!cover) return
  // Cover is above zero from here on, so alpha can't be zero in the division below.
  const below = (pixels[at + 3] / 255) * (1 - cover)
  const alpha = cover + below
  stroke.colour.forEach((value, channel) => {
    pixels[at + channel] = (value * cover + pixels[at + channel] * below) / alpha
  })
  pixels[at + 3] = alpha * 255
}
