import { parsed } from '@/common/json'
import { metresFrom } from '@/common/metresFrom'
import { NO_POSITION, pointOf } from '@/common/position'
import { flag, text } from '@/common/stored'
import type { Aid } from '@/engines/forms'
import type { Photo } from '@/engines/photos'
import { toast, withLoading } from '@/platform/dialogs'
import { keepBegun } from './keepBegun'
import { firstOf, notePoint, overrule, type PhotoPoints } from './photoPoints'
import type { Task } from './surveyFindings'
import { addressOf, placeHere, pointHere, waitForPlace, type Placed } from './surveyPosition'

/** A survey whose place may be missing. */
export type WithPlace<Found> = Omit<Found, keyof Placed> & Partial<Placed>

type Photographed = Placed & { photoFile: Photo[] }

/** What the phone has found out about a survey's place. */
interface Notes {
  points: PhotoPoints
  /** The address at each point. Any other was typed, here or in the office. */
  addresses: Record<string, string>
}

/** An earlier version noted only the place that it had found last. */
function notesOf({ foundPlace }: Task): Notes {
  const noted = parsed(text(foundPlace)) as Partial<Notes & Placed> | undefined
  const { gpspoint = '', surveyAddress = '', ...notes } = noted ?? {}
  return { points: {}, addresses: { [gpspoint]: surveyAddress }, ...notes }
}

/** Two positions that are no farther apart, in metres, count as one place. */
const SAME_PLACE = 50

const nowhere: Placed = { gpspoint: '', surveyAddress: '' }

/**
 * Where a task's meter is, while its form is open. The form fills in the phone's position by itself, but doesn't store
 * it: somebody may only look at the task in the office. Once the meter is photographed or the icon tapped, the position
 * is stored with the task, and stays wherever the survey is finished. An address that was typed is changed only by the
 * icon.
 */
export function surveyPlace(task: Task) {
  const known: Placed = { gpspoint: text(task.gpspoint), surveyAddress: text(task.surveyAddress) }
  const { points, addresses } = notesOf(task)
  const note = () => ({ foundPlace: JSON.stringify({ points, addresses }) })
  /** What the form has filled in by itself. */
  let byItself = nowhere

  /** What is still being found out about photos. */
  let following: Promise<unknown> = Promise.resolve()

  /** The position at the moment of the submission, for a survey that has none. */
  let atLast = ''

  const isTyped = (address: string) => address !== '' && !Object.values(addresses).includes(address)

  /** Where nobody knows the address now, one that was found some metres away still holds. */
  function withAddress({ gpspoint, surveyAddress }: Placed): Placed {
    const here = pointOf(gpspoint)
    const isNear = (point: string) => here && metresFrom(point, here) <= SAME_PLACE
    const address = surveyAddress || addresses[Object.keys(addresses).find(isNear) ?? '']
    if (address) addresses[gpspoint] = address
    return { gpspoint, surveyAddress: address ?? '' }
  }
  const placeAt = async (gpspoint: string) =>
    withAddress({ gpspoint, surveyAddress: addresses[gpspoint] || (await addressOf(gpspoint)) })

  function move(placed: Placed, place: Placed, keepsAddress: boolean): Partial<Placed> {
    const changes = keepsAddress ? { gpspoint: place.gpspoint } : place
    for (const each of [placed, known]) Object.assign(each, changes)
    byItself = nowhere
    return changes
  }

  const store = (changes: Partial<Placed>) =>
    keepBegun(task, { ...changes, ...note() }).catch(() => {})

  async function follow(placed: Photographed, photo: Photo): Promise<void> {
    const here = async () => (await pointHere()) || byItself.gpspoint
    await notePoint(points, known.gpspoint, placed.photoFile, photo, here)
    const now = () => firstOf(points, placed.photoFile) ?? known.gpspoint
    const point = now()
    if (point === known.gpspoint) return store({})
    // Of a survey that came back only the address at its point tells whether its own was typed.
    const [place] = await Promise.all([point, known.gpspoint].map(placeAt))
    if (point !== now()) return store({}) // another photo is the first by now
    const changes = move(placed, place, isTyped(placed.surveyAddress))
    // A survey that is done stays complete: without an address it changes only when it is submitted again.
    await store(flag(task.finished) && !placed.surveyAddress ? {} : changes)
  }

  return {
    /** What the task lacks: its place, or the address of its point, wherever the phone is now. */
    async find(): Promise<Placed | undefined> {
      const { gpspoint, surveyAddress } = known
      if (gpspoint && surveyAddress) return undefined
      const place = await (gpspoint ? placeAt(gpspoint) : placeHere().then(withAddress))
      // A photo that was taken or deleted meanwhile has changed the place.
      if (known.gpspoint !== gpspoint) return undefined
      if (!gpspoint) byItself = place
      return place
    },

    /** Told of each photo of the meter that was taken, deleted or brought back: its place is stored at once, as it is. */
    photographed(placed: Photographed, photo?: Photo): Promise<unknown> | undefined {
      following = Promise.all([following, follow(placed, photo!)])
      // While an earlier photo tells the place, nobody has to wait for a later one's.
      return firstOf(points, placed.photoFile) === known.gpspoint ? undefined : following
    },

    /** Takes the place anew. An address that can't be found stays as it was typed. */
    aid: {
      icon: 'place',
      async bring(placed) {
        const here = await waitForPlace()
        if (!here) return undefined
        const keepsAddress = !here.surveyAddress && isTyped(placed.surveyAddress)
        overrule(points, placed.photoFile, here.gpspoint)
        const changes = move(placed, withAddress(here), keepsAddress)
        // A survey that is done changes only when it is submitted again.
        if (!flag(task.finished)) await store(changes)
        return placed.surveyAddress
      },
    } satisfies Aid<Photographed>,

    /**
     * Whether there is a position, for a submission. One that is taken only now doesn't show in the form: if something
     * else is still missing, the user may go back to the meter for it.
     */
    async isThere({ gpspoint }: Placed): Promise<boolean> {
      atLast = gpspoint || (await withLoading('获取位置中...', pointHere))
      if (!atLast) toast(NO_POSITION)
      return atLast !== ''
    },

    /** Goes into the survey's row with the answers. */
    note,

    /** What is kept when a survey is submitted. */
    whole: <Found extends Placed>(answers: Found): Found => ({
      ...answers,
      gpspoint: answers.gpspoint || atLast,
    }),

    /** What is kept when it is put aside: without what the form has filled in by itself. */
    given: <Found extends Placed>(answers: Found): WithPlace<Found> => {
      const isGiven = ([name, answer]: [string, unknown]) =>
        answer === '' || answer !== byItself[name as keyof Placed]
      return Object.fromEntries(Object.entries(answers).filter(isGiven)) as WithPlace<Found>
    },
  }
}

export type Place = ReturnType<typeof surveyPlace>
