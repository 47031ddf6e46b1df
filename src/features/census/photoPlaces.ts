import type { Photo } from '@/engines/photos'
import type { Placed } from './surveyPosition'

export const nowhere: Placed = { gpspoint: '', surveyAddress: '' }
export const names = ['gpspoint', 'surveyAddress'] as const satisfies (keyof Placed)[]

/**
 * The first photo of a meter brings the place where it was taken. If all photos are deleted, perhaps since they showed
 * another meter, that place goes with them, and comes back with each that is brought back. If the photos are from an
 * earlier opening of the form, the place that goes is the one found `earlier`, also if new ones were taken first.
 */
export function photoPlaces(earlier?: Placed) {
  let isBegun = false
  /** Deleted photos, which may come back, each with the place that it had. */
  const gone = new Map<Photo | undefined, Placed>()
  /** Photos that were taken since the form was opened. */
  const ofNow = new Set<Photo | undefined>()

  /** Told of each photo that was taken, deleted or brought back. `now` is the place of the photos from then on. */
  return (found: Placed & { photoFile: Photo[] }, ofPhotos: Placed, photo?: Photo) => {
    const photos: readonly (Photo | undefined)[] = found.photoFile
    const isThere = photos.includes(photo)
    const hadPhotos = !isBegun && (!isThere || photos.length > 1)
    isBegun = true
    const before = (hadPhotos && earlier) || ofPhotos
    const former = isThere ? gone.get(photo) : undefined
    if (!isThere) gone.set(photo, before)
    if (isThere && !former) ofNow.add(photo)
    const areReplaced =
      earlier !== undefined &&
      !isThere &&
      !ofNow.has(photo) &&
      photos.every((each) => ofNow.has(each))
    const stays = former?.gpspoint ? former : before
    const now = photos.length && !areReplaced ? stays : nowhere
    // What the user has typed since, or taken by the icon, stays.
    const isFree = (name: keyof Placed) => ['', before[name]].includes(found[name])
    const free = now !== before && isFree('gpspoint') ? names.filter(isFree) : []
    const changes: Partial<Placed> = Object.fromEntries(free.map((name) => [name, now[name]]))
    return { isTaken: areReplaced || (isThere && !former), now, changes }
  }
}
