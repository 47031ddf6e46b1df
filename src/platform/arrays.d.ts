/** All that Chromium 109 knows of ES2023. It lacks the rest, such as `toSorted`: so the types do, too. */
interface ReadonlyArray<T> {
  findLast(matches: (item: T) => unknown): T | undefined
  findLastIndex(matches: (item: T) => unknown): number
}

interface Array<T> {
  findLast(matches: (item: T) => unknown): T | undefined
  findLastIndex(matches: (item: T) => unknown): number
}
