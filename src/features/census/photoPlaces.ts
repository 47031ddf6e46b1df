import type { Photo } from '@/engines/photos'
import type { Placed } from './surveyPosition'

export const nowhere: Placed = { gpspoint: '', surveyAddress: '' }
export const names = ['gpspoint', 'surveyAddress'] as const satisfies (keyof Placed)[]

/**
 * The place that came with a meter's first photo goes with the last, which was of another meter, perhaps. It comes back
 * with its photo.
 */
export function photoPlaces() {
  const gone = new Map<Photo | undefined, Placed>()

  /** Once this photo has come or gone: the photos' place from now on, and what changes. Nothing where all stays. */
  return (found: Placed & { photoFile: Photo[] }, ofPhotos: Placed, photo?: Photo) => {
    const former = gone.get(photo)
    gone.delete(photo)
    if (!former && (found.photoFile.length || !ofPhotos.gpspoint)) return undefined
    if (!former) gone.set(photo, ofPhotos)
    const now = former ?? nowhere
    // What was typed or came by the icon stays.
    const free = names.filter((name) => ['', ofPhotos[name]].includes(found[name]))
    const changes: Partial<Placed> = Object.fromEntries(free.map((name) => [name, now[name]]))
    return { now, changes }
  }
}
