import { ref, watch, type Ref } from 'vue'
import { draftOf } from '@/common/drafts'
import { isOpen } from './checks'
import type { Form } from './form'

type Texts = Record<string, string>

/** Each answer as a text: what isn't answered is null, for it may have been emptied. */
const textsOf = (answers: object): Texts =>
  Object.fromEntries(
    Object.entries(answers).map(([name, answer]) => [name, JSON.stringify(answer ?? null)]),
  )

/** The answers of a form, and the draft that keeps what its user has changed. */
export function draftedAnswers<V extends object>() {
  const values = ref() as Ref<V>
  /** The user finds again what he had entered before he left. */
  const restored = ref(false)
  let draft: ReturnType<typeof draftOf<V>> | undefined

  /** What stands in the form by itself: today's date, the position, what a server or a row told. */
  let given: Texts = {}
  /** The answers when the user last saved or sent them and stayed. Going back to a given one is a change since then. */
  let kept: Texts = {}
  /** The user's changes when the form was opened or last kept. */
  let settled = ''
  /** Fields whose photos a table keeps: no draft has to remember these. */
  let recorded: string[] = []
  let stopKeeping = () => {}

  /** Puts the first answers into the form, and over them what the user had changed. */
  function lay(form: Form<V>, staged: Partial<V> | undefined): void {
    stopKeeping()
    given = textsOf(form.values)
    kept = { ...given }
    recorded = form.fields.flatMap((field) =>
      field.kind === 'photos' && field.album.earlier ? [field.name] : [],
    )
    const left = draft?.answers()
    // The draft of an older form may name a field that is gone, or tell what stands there by itself now.
    const changed = Object.entries(textsOf({ ...staged, ...left })).filter(
      ([name, text]) => name in given && text !== given[name],
    )
    const answers = Object.entries({ ...given, ...Object.fromEntries(changed) })
    values.value = Object.fromEntries(
      answers.map(([name, text]) => [name, JSON.parse(text) ?? undefined]),
    ) as V
    restored.value = left !== undefined && changed.length > 0
  }

  /** From now on the draft follows the user. */
  function startKeeping(): void {
    settled = restored.value ? '{}' : JSON.stringify(changes())
    stopKeeping = watch(values, keep, { deep: true })
  }

  /** What the user has changed and nothing else has kept yet. */
  function changes(): object {
    const isChanged = ([name, text]: [string, string]) =>
      (text !== given[name] || text !== kept[name]) && !recorded.includes(name)
    const changed = Object.entries(textsOf(values.value)).filter(isChanged)
    return Object.fromEntries(changed.map(([name, text]) => [name, JSON.parse(text)]))
  }

  function keep(): void {
    const now = changes()
    draft?.keep(JSON.stringify(now) === settled ? {} : now)
  }

  return {
    values,
    restored,
    /** Without an id no draft is kept. */
    find: (id: string) => void (draft = id ? draftOf<V>(id) : undefined),
    isLeft: () => draft?.answers() !== undefined,
    lay,
    startKeeping,
    stopKeeping: () => stopKeeping(),
    keep,

    /** Takes answers that came by themselves into fields that are still empty. */
    fillIn(found: Partial<V>): void {
      const open = Object.entries(found).filter(([name]) => isOpen(values.value, name))
      const filled = Object.fromEntries(open)
      for (const known of [given, kept]) Object.assign(known, textsOf(filled))
      Object.assign(values.value, filled)
    },

    /** The answers were saved or sent: no draft is needed for them. */
    forget(): void {
      restored.value = false
      kept = textsOf(values.value)
      settled = JSON.stringify(changes())
      draft?.forget()
    },

    drop: () => draft?.drop(),
    isUnanswered: () => draft?.isUnanswered() ?? false,
    markUnanswered: (unanswered: boolean) => draft?.markUnanswered(unanswered),
    startsEmpty: (name: string) => given[name] === 'null',
  }
}

export type DraftedAnswers<V extends object> = ReturnType<typeof draftedAnswers<V>>
