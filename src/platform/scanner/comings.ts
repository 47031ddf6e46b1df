/** So long a code must be out of sight before it counts as another one: hands tremble, and pictures blur. */
const GONE = 1500 // milliseconds

/** Tells the codes that have just come before the camera from those that are still there, as `last` may be at first. */
export function comings(last?: string): (codes: readonly string[], now: number) => string[] {
  const seen = new Map<string, number>()
  let begun = false
  return (codes, now) => {
    if (last && !begun) seen.set(last, now)
    begun = true
    for (const [code, at] of seen) if (now - at > GONE) seen.delete(code)
    const fresh = codes.filter((code) => !seen.has(code))
    for (const code of codes) seen.set(code, now)
    return [...new Set(fresh)]
  }
}
