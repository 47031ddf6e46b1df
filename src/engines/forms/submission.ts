import { computed, shallowRef } from 'vue'
import { complain } from '@/common/problemText'
import { SEND_AGAIN } from '@/engines/outbox'
import { isUnanswered, isWordless } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { networkType } from '@/platform/network'
import { isCheck, isWrong } from './checks'
import type { DraftedAnswers } from './draftedAnswers'
import type { Action } from './form'
import type { PhotoFields } from './photoFields'
import { ask } from './steps'

/** What is being sent, by the draft's id: its page may be left and opened again meanwhile. */
const underWay = new Map<string, Promise<unknown>>()
const askAgain = ask(SEND_AGAIN)

export const underWayOf = (id: string) => underWay.get(id)

interface Submitted<V extends object> {
  answers: DraftedAnswers<V>
  photos: PhotoFields
  id(): string
  isClosed(): boolean
  /** Settles when the user sees the form. */
  returned(): Promise<void>
  reopen(): Promise<void>
}

/** What a form's buttons do with its answers. */
export function submission<V extends object>(form: Submitted<V>) {
  const { answers, photos, id, isClosed, returned } = form
  const { values } = answers
  /** One at a time: a second tap must not send twice. */
  const running = shallowRef<Action<V>>()
  /** Complaints wait until the user thinks that he is done. */
  const tried = shallowRef<Action<V>>()

  /** What is wrong at a field, until the user has mended it. */
  const complaints = computed(() => {
    const checks = tried.value?.before?.filter(isCheck<V>) ?? []
    const wrong = checks.filter((check) => isWrong(check, values.value))
    return new Map(wrong.reverse().map(({ at, text }) => [at as string, text]))
  })

  async function passes(action: Action<V>): Promise<boolean> {
    // A large photo takes a moment until it is there, and isn't missing meanwhile.
    await photos.kept()
    for (const each of action.before ?? []) {
      if (!isCheck(each)) {
        // Nobody is asked on another page; who has left this one finds his draft.
        await returned()
        if (isClosed() || !(await each(values.value))) return false
      } else if (isWrong(each, values.value)) {
        tried.value = action
        toast(each.text)
        return false
      }
    }
    if (action.sendsNothing) return true
    if (!(await photos.ready())) {
      toast('有图片未上传成功，请重试或删除')
      return false
    }
    if (!answers.isUnanswered()) return true
    await returned()
    return !isClosed() && askAgain()
  }

  /** Whoever opens the form meanwhile waits, and then finds no draft of what was taken. */
  async function carry(action: Action<V>): Promise<string> {
    const wasUnanswered = answers.isUnanswered()
    const isOnline = networkType() !== 'none'
    // An app that is closed now never hears the answer.
    answers.markUnanswered(wasUnanswered || isOnline)
    const sending = action.run(values.value)
    if (id()) underWay.set(id(), sending)
    try {
      const told = await sending
      answers.forget()
      if (action.sendsNothing) answers.markUnanswered(wasUnanswered)
      return told
    } catch (error) {
      answers.markUnanswered(wasUnanswered || (isOnline && isUnanswered(error)))
      throw error
    } finally {
      underWay.delete(id())
    }
  }

  async function succeeds(action: Action<V>): Promise<boolean> {
    try {
      if (!(await passes(action))) return false
      const told = await carry(action)
      if (told) toast(told)
      return true
    } catch (error) {
      if (action.unanswered && isWordless(error)) toast(action.unanswered, { icon: 'fail' })
      else complain(error)
      return false
    }
  }

  let lastDone = { what: '', at: 0 }
  const whatIsDone = ({ text }: Action<V>) => JSON.stringify([text, values.value])

  /** Wet fingers tap more than once: as long as nothing new is entered, the next taps belong to what was done. */
  const isTapTooMany = (action: Action<V>) =>
    performance.now() - lastDone.at < 1000 && whatIsDone(action) === lastDone.what

  async function run(action: Action<V>): Promise<void> {
    if (running.value || isTapTooMany(action)) return
    running.value = action
    try {
      if (!(await succeeds(action))) return
      tried.value = undefined
      lastDone = { what: whatIsDone(action), at: performance.now() }
      // Who left meanwhile stands on another page.
      if (isClosed()) return
      await returned()
      await (action.after ? action.after(form.reopen) : navigation.back())
    } finally {
      running.value = undefined
    }
  }

  return { running, complaints, run }
}
