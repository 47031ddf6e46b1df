import { parsed } from '@/common/json'
import { metresFrom } from '@/common/metresFrom'
import { NO_POSITION, pointOf } from '@/common/position'
import { flag, text } from '@/common/stored'
import type { Aid } from '@/engines/forms'
import type { Photo } from '@/engines/photos'
import { toast, withLoading } from '@/platform/dialogs'
import { keepBegun } from './keepBegun'
import { names, nowhere, photoPlaces } from './photoPlaces'
import type { Task } from './surveyFindings'
import { addressOf, placeHere, pointHere, waitForPlace, type Placed } from './surveyPosition'

type Name = keyof Placed
/** A survey whose place may be missing. */
export type WithPlace<Found> = Omit<Found, Name> & Partial<Placed>

/** Two positions that are no farther apart, in metres, count as one place. */
const SAME_PLACE = 50

/**
 * Where a task's meter is, while its form is open. The form fills in the phone's position by itself, but doesn't store
 * it: somebody may only look at the task in the office. Once the meter is photographed or the icon tapped, the position
 * is stored with the task, and stays wherever the survey is finished.
 */
export function surveyPlace(task: Task) {
  const known: Placed = { gpspoint: text(task.gpspoint), surveyAddress: text(task.surveyAddress) }
  const wasKnown = names.every((name) => known[name])
  /** What the form has filled in by itself. */
  let byItself = nowhere
  /** The place that came with the first photo, and goes if all photos are deleted: see `photoPlaces`. */
  let ofPhotos = nowhere
  /** The place that was found before the form was opened, not typed. Without a note of it, what the task came with. */
  const earlier = { ...known, ...(parsed(text(task.foundPlace)) as Placed | undefined) }
  const placeAfter = photoPlaces(earlier)
  /** The place that went with the last photo. */
  let left = nowhere

  /** The position at the moment of the submission, for a survey that has none. */
  let atLast = ''

  const isByItself = (placed: Placed, name: Name) =>
    placed[name] !== '' && placed[name] === byItself[name]
  const isGiven = (placed: Placed, name: Name) => placed[name] !== '' && !isByItself(placed, name)

  async function keep(placed: Placed, place: Partial<Placed>, theirs = nowhere): Promise<void> {
    for (const each of [placed, known]) Object.assign(each, place)
    ofPhotos = theirs
    await write(place, place)
  }

  /** Stores the place at once, but not in a survey that is done: that changes only when it is submitted again. */
  async function write(place: Partial<Placed>, found: Partial<Placed>): Promise<void> {
    if (flag(task.finished)) return
    const foundPlace = JSON.stringify({ ...nowhere, ...found })
    await keepBegun(task, { ...place, foundPlace }).catch(() => {})
  }

  /** An address that was found before still holds if the phone has hardly moved. */
  function settled(here: Placed, keepsAddress: boolean): Partial<Placed> {
    const isNear = ({ gpspoint }: Placed) =>
      metresFrom(gpspoint, pointOf(here.gpspoint)!) <= SAME_PLACE
    const surveyAddress = here.surveyAddress || ([byItself, left].find(isNear)?.surveyAddress ?? '')
    byItself = nowhere
    return keepsAddress ? { gpspoint: here.gpspoint } : { ...here, surveyAddress }
  }

  return {
    /** What the task lacks: its place, or the address of its point, wherever the phone is now. */
    async find(): Promise<Placed | undefined> {
      if (wasKnown) return undefined
      const here = known.gpspoint ? nowhere : await placeHere()
      // The first photo may have brought the place meanwhile.
      if (!known.gpspoint) return (byItself = here)
      if (known.surveyAddress) return known
      const { gpspoint } = known
      const surveyAddress = await addressOf(gpspoint)
      if (known.gpspoint !== gpspoint) return undefined // its photo was deleted meanwhile
      if (earlier.gpspoint === gpspoint) earlier.surveyAddress = surveyAddress
      if (surveyAddress && task.foundPlace) await write({}, earlier)
      return { gpspoint, surveyAddress }
    },

    /** Told of each photo of the meter that was taken, deleted or brought back. */
    async photographed(found: Placed & { photoFile: Photo[] }, photo?: Photo): Promise<void> {
      const isNeeded = () => found.photoFile.length > 0 && !isGiven(found, 'gpspoint')
      const { isTaken, now: theirs, changes } = placeAfter(found, ofPhotos, photo)
      const { gpspoint, surveyAddress } = found
      if (changes.gpspoint === '') left = { gpspoint, surveyAddress }
      ofPhotos = theirs
      if (Object.keys(changes).length) await keep(found, changes, theirs)
      if (!isTaken || !isNeeded()) return
      const now = await placeHere()
      const here = now.gpspoint ? now : byItself
      if (!here.gpspoint || !isNeeded()) return
      const place = settled(here, isGiven(found, 'surveyAddress'))
      await keep(found, place, { ...nowhere, ...place })
    },

    /** Takes the place anew. An address that can't be found stays as it was typed. */
    aid: {
      icon: 'place',
      async bring(placed) {
        const here = await waitForPlace()
        if (!here) return undefined
        const place = settled(here, !here.surveyAddress && isGiven(placed, 'surveyAddress'))
        await keep(placed, place)
        return place.surveyAddress
      },
    } satisfies Aid<Placed>,

    /**
     * Whether there is a position, for a submission. One that is taken only now doesn't show in the form: if something
     * else is still missing, the user may go back to the meter for it.
     */
    async isThere({ gpspoint }: Placed): Promise<boolean> {
      atLast = gpspoint || (await withLoading('获取位置中...', pointHere))
      if (!atLast) toast(NO_POSITION)
      return atLast !== ''
    },

    /** What is kept when a survey is submitted. */
    whole: <Found extends Placed>(found: Found): Found => ({
      ...found,
      gpspoint: found.gpspoint || atLast,
    }),

    /** What is kept when it is put aside: without what the form has filled in by itself. */
    given: <Found extends Placed>(found: Found): WithPlace<Found> => {
      const entries = Object.entries(found)
      return Object.fromEntries(
        entries.filter(([name]) => !isByItself(found, name as Name)),
      ) as WithPlace<Found>
    },
  }
}

export type Place = ReturnType<typeof surveyPlace>
