import { shallowRef, watch } from 'vue'
import {
  closeOnBackKey,
  navigation,
  onPageHide,
  onPageShow,
  usePath,
  useQuery,
  useQueryChange,
  useReturn,
} from '@/platform/navigation'
import type { ReadingForm } from '../phone/readingForm'
import { phoneServices, type FromThePage } from '../phone/phoneServices'
import type { ReadingProfile } from '../profile'
import { taskQuery, type ReadingQuery } from '../row'
import type { Facts } from '../rules/checks'
import type { AskedCheck } from '../phone/services'
import { ReadingSession } from '../session'

/** A question that waits for the reader, with what it is about. */
export interface OpenQuestion {
  asked: AskedCheck
  facts: Facts
  answer(confirmed: boolean): void
}

/** A map that waits for the reader to pick a point. */
interface OpenMap {
  start: string
  answer(point?: string): void
}

/** Opens the session of the page that calls this in its setup. `ReadingPage` shows the rest. */
export function useReading(profile: ReadingProfile, hand: Omit<FromThePage, 'asks'>) {
  const question = shallowRef<OpenQuestion>()
  const form = shallowRef<ReadingForm>()
  const map = shallowRef<OpenMap>()

  const ask = (asked: AskedCheck, facts: Facts) =>
    new Promise<boolean>((resolve) => {
      const answer = (confirmed: boolean) => {
        question.value = undefined
        resolve(confirmed)
      }
      question.value = { asked, facts, answer }
    })

  const fill = (opened: ReadingForm) => void (form.value = opened)

  const pickPoint = (start: string) =>
    new Promise<string | undefined>((resolve) => {
      const answer = (point?: string) => {
        map.value = undefined
        resolve(point)
      }
      map.value = { start, answer }
    })

  const here = useReturn()
  // Who has left by the back key meanwhile stays where he is.
  const leave = () => void here().then(() => navigation.back())

  const query = useQuery<keyof ReadingQuery | 'check'>()
  const changeQuery = useQueryChange()
  const check = {
    goesToCheck: (task: string) => changeQuery({ check: task }),
    wasAtCheck: (task: string) => query.check === task,
  }

  const asks = { path: usePath(), ask, fill, pickPoint, here, leave, ...check }
  const session = new ReadingSession(profile, query, phoneServices({ ...hand, asks }))
  onPageShow(() => void session.toGetItem())
  onPageHide(() => void session.walk.leave())
  // After a reload the next reading must not land on the customer for whom the page was opened.
  const keepPlace = () => {
    const { item } = session.state
    if (item) changeQuery(taskQuery(item))
  }
  watch(() => session.state.item?.rowid, keepPlace)
  // An arrow may have led on while another page covered this one.
  onPageShow(keepPlace)
  closeOnBackKey({
    isOpen: () => question.value !== undefined,
    close: () => question.value?.answer(false),
  })
  return { session, question, form, map }
}

export type OpenReading = ReturnType<typeof useReading>
