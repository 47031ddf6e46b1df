import { computed, ref, shallowRef } from 'vue'
import { problemText } from '@/common/problemText'
import { SEND_AGAIN, sender, toastTo } from '@/engines/outbox'
import { attempt } from '@/http/attempt'
import { isWordless } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { isCheck, isWrong } from './checks'
import type { DraftedAnswers } from './draftedAnswers'
import type { Action, Step } from './form'
import type { PhotoFields } from './photoFields'
import { ask } from './steps'

/**
 * What is being sent, by its form's key: the page may be left and opened again meanwhile. Gives the word on the button
 * if it went through.
 */
const underWay = new Map<string, Promise<string | undefined>>()
const askAgain = ask(SEND_AGAIN)

/** Counts the forms that went through after their user had left them: a list on the screen shows how it was before. */
export const sentAfterLeft = ref(0)

/** Settles once the form has its answer and may be filled in again. */
export const underWayOf = (key: string) => underWay.get(key)

interface Submitted<V extends object> {
  answers: DraftedAnswers<V>
  photos: PhotoFields
  /** Tells this form of this user from all others, if it keeps a draft. */
  key(): string
  isClosed(): boolean
  /** Settles when the user sees the form. */
  returned(): Promise<void>
  reopen(): Promise<void>
}

/** What a form's buttons do with its answers. */
export function submission<V extends object>(form: Submitted<V>) {
  const { answers, photos, key, isClosed, returned } = form
  const { values } = answers
  /** One at a time: a second tap must not send twice. */
  const running = shallowRef<Action<V>>()
  /** The button whose checks failed last: no field complains before a button was tapped. */
  const tried = shallowRef<Action<V>>()

  /** Who has tapped the button. */
  let maker = ''
  const tell: typeof toast = (...words) => toastTo(maker)(...words)

  /** What is wrong at a field, until the user has mended it. */
  const complaints = computed(() => {
    const checks = tried.value?.before?.filter(isCheck<V>) ?? []
    const wrong = checks.filter((check) => isWrong(check, values.value))
    return new Map(wrong.reverse().map(({ at, text }) => [at as string, text]))
  })

  /** Nobody is asked on another page: who has left this one finds his draft. */
  async function agrees(step: Step<V>): Promise<boolean> {
    await returned()
    return !isClosed() && (await step(values.value)) && !isClosed()
  }

  async function passes(action: Action<V>): Promise<boolean> {
    // Storing a large photo takes a moment, in which it would count as missing.
    await photos.kept()
    for (const each of action.before ?? []) {
      if (!isCheck(each)) {
        if (!(await agrees(each))) return false
      } else if (isWrong(each, values.value)) {
        tried.value = action
        toast(each.text)
        return false
      }
    }
    const { sendsNothing, findsOut } = action
    return sendsNothing || findsOut || !answers.isUnanswered() || agrees(askAgain)
  }

  /** Resolves with the words for the user, or with nothing if the form didn't go out. */
  async function deliver(action: Action<V>): Promise<string | undefined> {
    if (!action.sendsNothing && !(await photos.ready())) {
      tell('有图片未上传成功，请重试或删除')
      return undefined
    }
    // Nothing goes out in the name of who has signed in meanwhile.
    return sender() === maker ? carry(action) : undefined
  }

  async function carry(action: Action<V>): Promise<string> {
    const wasUnanswered = answers.isUnanswered()
    const told = await attempt(
      () => action.run(values.value),
      (mayHaveArrived) => answers.markUnanswered(wasUnanswered || mayHaveArrived),
    )
    answers.forget()
    if (action.sendsNothing) answers.markUnanswered(wasUnanswered)
    return told
  }

  async function succeeds(action: Action<V>): Promise<boolean> {
    try {
      if (!(await passes(action))) return false
      const form = key()
      const { text } = action
      const sending = deliver(action).finally(() => underWay.delete(form))
      const wentThrough = (told: string | undefined) => (told === undefined ? undefined : text)
      if (form)
        underWay.set(
          form,
          sending.then(wentThrough, () => undefined),
        )
      const told = await sending
      if (told) tell(told)
      return told !== undefined
    } catch (error) {
      const isLost = action.unanswered && isWordless(error)
      tell(isLost ? action.unanswered! : problemText(error), { icon: 'fail' })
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
    maker = sender()
    try {
      if (!(await succeeds(action))) return
      tried.value = undefined
      lastDone = { what: whatIsDone(action), at: performance.now() }
      // Who left meanwhile stands on another page.
      if (isClosed()) return void sentAfterLeft.value++
      await returned()
      await (action.after ? action.after(form.reopen) : navigation.back())
    } finally {
      running.value = undefined
    }
  }

  return { running, complaints, run }
}
