import type { Photo } from '@/engines/photos'
import type { Placed } from './surveyPosition'

export const nowhere: Placed = { gpspoint: '', surveyAddress: '' }
export const names = ['gpspoint', 'surveyAddress'] as const satisfies (keyof Placed)[]

/**
 * The place that came with a meter's first photo goes with the last, which was of another meter, perhaps. It comes back
 * with each photo that was there before. With photos of an earlier opening goes what was found `earlier`.
 */
export function photoPlaces(earlier?: Placed) {
  let isBegun = false
  /** Deleted photos, which may come back, with the place of their time. */
  const gone = new Map<Photo | undefined, Placed>()

  /** What this photo means that was taken or deleted, or is back: `now` is the place of the photos from then on. */
  return (found: Placed & { photoFile: Photo[] }, ofPhotos: Placed, photo?: Photo) => {
    const photos: readonly (Photo | undefined)[] = found.photoFile
    const isThere = photos.includes(photo)
    const hadPhotos = !isBegun && (!isThere || photos.length > 1)
    isBegun = true
    const before = (hadPhotos && earlier) || ofPhotos
    const former = isThere ? gone.get(photo) : undefined
    if (!isThere) gone.set(photo, before)
    const stays = former?.gpspoint ? former : before
    const now = photos.length ? stays : nowhere
    // What was typed or came by the icon since then stays.
    const isFree = (name: keyof Placed) => ['', before[name]].includes(found[name])
    const free = now !== before && isFree('gpspoint') ? names.filter(isFree) : []
    const changes: Partial<Placed> = Object.fromEntries(free.map((name) => [name, now[name]]))
    return { isTaken: isThere && !former, now, changes }
  }
}
