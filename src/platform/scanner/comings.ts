/** So long a code must be out of sight before it counts as another one: hands tremble, and pictures blur. */
const GONE = 1500 // milliseconds

/** Tells the codes that have just come before the camera from those that are still there, as `last` may be at first. */
export function comings(last?: string): (codes: readonly string[], now: number) => string[] {
  /** Since when each is out of sight. A slow phone looks so seldom that the time between two pictures tells nothing. */
  const known = new Map<string, number | undefined>()
  if (last) known.set(last, undefined)
  return (codes, now) => {
    for (const [code, since = now] of known) {
      if (now - since > GONE) known.delete(code)
      else known.set(code, since)
    }
    const fresh = codes.filter((code) => !known.has(code))
    for (const code of codes) known.set(code, undefined)
    return [...new Set(fresh)]
  }
}
