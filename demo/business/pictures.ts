/*
 * Names the pictures of a customer's earlier readings and draws them as SVG when asked, so none
 * are stored. picturesOf builds ids from customer, period and view; the picture route in file.ts
 * takes such an id apart and calls drawPicture, so both must keep to the same form.
 */
import type { Customer } from '../utility'

/** The pictures of a reading so many periods back; a new customer has none. */
export function picturesOf(customer: Customer, periodsBack: number): string[] {
  if (!customer.preCopyDate) return []
  return [`${customer.clientId}-${periodsBack}-a`, `${customer.clientId}-${periodsBack}-b`]
}

/** What the camera saw in an earlier period: the customer's meter with its reading then. */
export function drawPicture(customer: Customer, periodsBack: number, view = 'a'): string {
  // One period back is the last reading itself, and each further period takes off the last
  // consumption once more. With preTo 500 and lastWaterNum 20, three periods back shows 460; the
  // result never falls below 0.
  const earlier = Number(customer.lastWaterNum) * (periodsBack - 1)
  const reading = Math.max(0, Number(customer.preTo) - earlier)
  const caption = `${customer.clientId} ${customer.sbwz}`
  // The second picture is taken from farther away.
  return meterPicture(reading, caption, view === 'a' ? 1 : 0.6)
}

function meterPicture(reading: number, caption: string, size: number): string {
  // Pads to five digits, so 327 shows as 00327; a longer reading adds windows to the right.
  const digits = [...String(reading).padStart(5, '0')].map(
    (digit, index) =>
      `<rect x="${158 + index * 58}" y="250" width="50" height="74" rx="6" fill="#10161c"/>` +
      `<text x="${183 + index * 58}" y="305" fill="#fff" font-size="54" text-anchor="middle">${digit}</text>`,
  )
  // Forty ticks 9 degrees apart close the circle, and every fourth is longer.
  const ticks = Array.from(
    { length: 40 },
    (_, index) =>
      `<path d="M300 78V${index % 4 ? 92 : 102}" stroke="#33414d" stroke-width="3" transform="rotate(${index * 9} 300 300)"/>`,
  )
  // Scaling works around the dial's centre at 300,300, so the smaller view stays in the middle;
  // the caption stands outside the group and keeps its size.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 800" width="600" height="800" font-family="Roboto, sans-serif">
<rect width="600" height="800" fill="#6b6f6a"/>
<g transform="translate(300 390) scale(${size}) translate(-300 -300)">
<path d="M-300 265h1200v70h-1200z" fill="#9b7b3e"/>
<circle cx="300" cy="300" r="262" fill="#b8924a"/><circle cx="300" cy="300" r="236" fill="#f4f5f1"/>
${ticks.join('')}${digits.join('')}
<text x="300" y="224" font-size="30" text-anchor="middle" fill="#33414d">m³</text>
<circle cx="300" cy="412" r="46" fill="none" stroke="#c2261b" stroke-width="4"/>
<path d="M300 412l26-30" stroke="#c2261b" stroke-width="6"/></g>
<text x="24" y="770" font-size="28" fill="#ff5247">${caption}</text>
</svg>`
}
