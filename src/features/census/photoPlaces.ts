import type { Photo } from '@/engines/photos'
import type { Placed } from './surveyPosition'

export const nowhere: Placed = { gpspoint: '', surveyAddress: '' }
export const names = ['gpspoint', 'surveyAddress'] as const satisfies (keyof Placed)[]

/**
 * The place that came with a meter's first photo goes with the last, which was of another meter, perhaps. It comes back
 * with each photo that was there before.
 */
export function photoPlaces() {
  /** Deleted photos, which may come back, with the place of their time. */
  const gone = new Map<Photo | undefined, Placed>()

  /** What this photo means that was taken or deleted, or is back: `now` is the place of the photos from then on. */
  return (found: Placed & { photoFile: Photo[] }, ofPhotos: Placed, photo?: Photo) => {
    const photos: readonly (Photo | undefined)[] = found.photoFile
    const isThere = photos.includes(photo)
    const former = isThere ? gone.get(photo) : undefined
    if (!isThere) gone.set(photo, ofPhotos)
    const stays = former?.gpspoint ? former : ofPhotos
    const now = photos.length ? stays : nowhere
    // What was typed or came by the icon stays.
    const free = names.filter((name) => ['', ofPhotos[name]].includes(found[name]))
    const changes: Partial<Placed> = Object.fromEntries(free.map((name) => [name, now[name]]))
    return {
      isTaken: isThere && !former,
      isOther: now.gpspoint !== ofPhotos.gpspoint,
      now,
      changes,
    }
  }
}
