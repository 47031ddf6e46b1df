/** Compares dotted versions part by part: 2.0.10 is newer than 2.0.7 and older than 2.1.0. */
export function isNewer(offered: string, installed: string): boolean {
  const [one, other] = [parts(offered), parts(installed)]
  for (let i = 0; i < Math.max(one.length, other.length); i++) {
    const difference = (one[i] ?? 0) - (other[i] ?? 0)
    if (difference) return difference > 0
  }
  return false
}

const parts = (version: string) => version.split('.').map((part) => parseInt(part, 10) || 0)
