import type { Photo } from '@/engines/photos'

/**
 * Where each photo of a meter was taken, by its path; undefined where the phone had no fix. JSON leaves those out: when
 * the form is opened again, they are where the meter is by then.
 */
export type PhotoPoints = Record<string, string | undefined>

/** In place of a path: the icon has told where the meter is before there was any photo. */
const NEXT = ''

/** A meter is where the first of its photos was taken. If none of them tells, it stays where it was. */
export const firstOf = (points: PhotoPoints, photos: readonly Photo[]): string | undefined =>
  photos.map(({ path }) => points[path]).find(Boolean)

/** The icon tells better than the photos where the meter is. */
export function overrule(points: PhotoPoints, photos: readonly Photo[], here: string): void {
  if (!photos.length) points[NEXT] = here
  for (const path in points) points[path] = here
}

/** Told of each photo that was taken, deleted or brought back. `known`: where the meter was until then. */
export async function notePoint(
  points: PhotoPoints,
  known: string,
  photos: readonly Photo[],
  { path }: Photo,
  here: () => Promise<string>,
): Promise<void> {
  const isTaken = !(path in points) && photos.some((photo) => photo.path === path)
  // Photos of which nothing is noted are from before the form was opened.
  for (const each of [path, ...photos.map((photo) => photo.path)])
    if (!(each in points)) points[each] = known || undefined
  if (!isTaken) return
  points[path] = points[NEXT]
  delete points[NEXT]
  const point = points[path] || (await here())
  points[path] ??= point || undefined // the icon may have brought it meanwhile
}
