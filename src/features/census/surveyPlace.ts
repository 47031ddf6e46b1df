import { metresFrom } from '@/common/metresFrom'
import { NO_POSITION, pointOf } from '@/common/position'
import { flag, text } from '@/common/stored'
import type { Aid } from '@/engines/forms'
import type { Photo } from '@/engines/photos'
import { toast, withLoading } from '@/platform/dialogs'
import { keepBegun } from './keepBegun'
import type { Task } from './surveyFindings'
import { addressOf, placeHere, pointHere, waitForPlace, type Placed } from './surveyPosition'

type Name = keyof Placed
const names = ['gpspoint', 'surveyAddress'] as const satisfies Name[]
/** A survey whose place may be missing. */
export type WithPlace<Found> = Omit<Found, Name> & Partial<Placed>
const nowhere: Placed = { gpspoint: '', surveyAddress: '' }

/** So many metres apart two fixes of one meter may lie. */
const SAME_PLACE = 50

/**
 * Where a task's meter is, while its form is open. What the form finds by itself is kept by nothing: whoever only looks
 * at a task in the office leaves no place there. Once the meter is photographed or the icon tapped, the place belongs
 * to the task as its photos do, wherever the survey is finished.
 */
export function surveyPlace(task: Task) {
  const known: Placed = { gpspoint: text(task.gpspoint), surveyAddress: text(task.surveyAddress) }
  const wasKnown = names.every((name) => known[name])
  let byItself = nowhere
  /** What came with the first photo and goes with the last: that was of another meter, perhaps. */
  let withPhoto: Partial<Placed> = nowhere

  /** Of this moment, for a survey that is submitted without any. */
  let atLast = ''

  const isByItself = (placed: Placed, name: Name) =>
    placed[name] !== '' && placed[name] === byItself[name]
  const isGiven = (placed: Placed, name: Name) => placed[name] !== '' && !isByItself(placed, name)

  async function keep(placed: Placed, place: Partial<Placed>): Promise<void> {
    for (const each of [placed, known]) Object.assign(each, place)
    // A survey that is done changes only once it is submitted again. The form has the place in any case.
    if (!flag(task.finished)) await keepBegun(task, place).catch(() => {})
  }

  /** An address that was found before still holds if the phone has hardly moved. */
  async function settle(
    placed: Placed,
    here: Placed,
    keepsAddress: boolean,
  ): Promise<Partial<Placed>> {
    const isNear = metresFrom(byItself.gpspoint, pointOf(here.gpspoint)!) <= SAME_PLACE
    const surveyAddress = here.surveyAddress || (isNear ? byItself.surveyAddress : '')
    const place = keepsAddress ? { gpspoint: here.gpspoint } : { ...here, surveyAddress }
    byItself = nowhere
    await keep(placed, place)
    return place
  }

  async function forgetPhotographed(placed: Placed): Promise<void> {
    const gone = names.filter((name) => withPhoto[name] && placed[name] === withPhoto[name])
    withPhoto = nowhere
    if (gone.length) await keep(placed, Object.fromEntries(gone.map((name) => [name, ''])))
  }

  return {
    /** What the task lacks: its place, or the address of its point, wherever the phone is now. */
    async find(): Promise<Placed | undefined> {
      if (wasKnown) return undefined
      const here = known.gpspoint ? nowhere : await placeHere()
      // The first photo may have brought the place meanwhile.
      if (!known.gpspoint) return (byItself = here)
      return { ...known, surveyAddress: known.surveyAddress || (await addressOf(known.gpspoint)) }
    },

    /** The photos of the meter have changed. */
    async photographed(found: Placed & { photoFile: Photo[] }): Promise<void> {
      const isNeeded = () => found.photoFile.length > 0 && !isGiven(found, 'gpspoint')
      if (!found.photoFile.length) await forgetPhotographed(found)
      if (!isNeeded()) return
      const now = await placeHere()
      const here = now.gpspoint ? now : byItself
      if (here.gpspoint && isNeeded())
        withPhoto = await settle(found, here, isGiven(found, 'surveyAddress'))
    },

    /** Takes the place anew. An address that can't be found stays as it was typed. */
    aid: {
      icon: 'place',
      async bring(placed) {
        const here = await waitForPlace()
        if (!here) return undefined
        withPhoto = nowhere
        const keepsAddress = !here.surveyAddress && isGiven(placed, 'surveyAddress')
        return (await settle(placed, here, keepsAddress)).surveyAddress
      },
    } satisfies Aid<Placed>,

    /** True once there is a point. What else is missing may have to be fetched at the meter, so the form isn't told. */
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

    /** What is kept when it is put aside. */
    given: <Found extends Placed>(found: Found): WithPlace<Found> => {
      const entries = Object.entries(found)
      return Object.fromEntries(
        entries.filter(([name]) => !isByItself(found, name as Name)),
      ) as WithPlace<Found>
    },
  }
}

export type Place = ReturnType<typeof surveyPlace>
