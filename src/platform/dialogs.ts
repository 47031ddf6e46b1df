import { createApp, reactive } from 'vue'
import { iconFor } from './dialogs/iconFor'
import { askUser, loadings, notice, questions, type ShownToast } from './dialogs/state'
import { closeOnAnyBackKey, onRelaunch } from './navigation'
import { topPage } from './navigation/PageStack'

export interface Loading {
  say(text: string): void
  /** May be called twice. */
  close(): void
}

let host: Promise<void> | undefined

/** Brings in the controls. Whoever asks before they are there is shown as soon as they are. */
export function loadDialogs(): Promise<void> {
  host ??= import('./dialogs/DialogHost.vue').then(
    ({ default: DialogHost }) => {
      createApp(DialogHost).mount(document.body.appendChild(document.createElement('div')))
    },
    (error: unknown) => {
      host = undefined
      putAway()
      console.error(error)
    },
  )
  return host
}

/** What a page left open must not cover the one that a relaunch shows, nor block its taps. */
function putAway(): void {
  for (const question of questions) question.answer(undefined)
  loadings.splice(0)
}

onRelaunch(putAway)
const asked = () => questions.findLast((question) => question.open)
/** Somebody has yet to answer. */
export const isAsking = (): boolean => asked() !== undefined
closeOnAnyBackKey({
  isOpen: isAsking,
  close: () => asked()?.answer(undefined),
})

function question(options: Parameters<typeof askUser>[0]) {
  const answer = askUser(options)
  void loadDialogs()
  return answer
}

/** A short word that goes away by itself; a failure stays long enough to be read. */
export function toast(
  text: string,
  { icon = iconFor(text), duration = 2000 }: Partial<Omit<ShownToast, 'text'>> = {},
): void {
  notice.value = { text, icon, duration: icon === 'fail' ? 4000 : duration }
  void loadDialogs()
}

interface Decision {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
}

/** For questions whose left button acts. Put away in any other way, nothing happens. */
export async function confirmAtLeft(options: { title?: string; content: string }) {
  const texts = { confirmText: '取消', cancelText: '确定' }
  return (await question({ ...texts, ...options, leftActs: true })) === false
}

/** Which of its two buttons was tapped; undefined when the question was put away without an answer. */
export async function decide(options: Decision): Promise<boolean | undefined> {
  const answer = await question({ confirmText: '确定', cancelText: '取消', ...options })
  return typeof answer === 'boolean' ? answer : undefined
}

export const confirm = async (options: Decision): Promise<boolean> =>
  (await decide(options)) === true

export async function alert(options: {
  title?: string
  content: string
  confirmText?: string
}): Promise<void> {
  await question({ confirmText: '确定', ...options })
}

/** The index of the chosen line; undefined when none was. */
export async function chooseOne(items: string[], title?: string): Promise<number | undefined> {
  const chosen = await question({ items, title, cancelText: '取消' })
  return typeof chosen === 'number' ? chosen : undefined
}

/**
 * The chosen day as "2026-06-18", or with a time as "2026-06-18 08:30:00"; undefined when none was, and '' when the user
 * cleared it, where he may.
 */
export async function chooseDay(
  value: string,
  {
    title,
    time = false,
    years: [back, ahead] = [10, 10],
    from,
    to,
    clears,
  }: {
    title?: string
    time?: boolean
    years?: [back: number, ahead: number]
    from?: Date
    to?: Date
    clears?: boolean
  } = {},
): Promise<string | undefined> {
  const known = new Date(value.replaceAll('-', '/'))
  const now = new Date()
  const inYears = (years: number) =>
    new Date(now.getFullYear() + years, now.getMonth(), now.getDate())
  const day = {
    value: Number.isNaN(known.getTime()) ? now : known,
    time,
    clears,
    from: from ?? inYears(-back),
    to: to ?? inYears(ahead),
  }
  const chosen = await question({ title, day })
  return typeof chosen === 'string' ? chosen : undefined
}

/** The text as it was typed; undefined when the question was put away. */
export async function prompt(options: {
  title: string
  value?: string
  placeholder?: string
  password?: boolean
  confirmText?: string
}): Promise<string | undefined> {
  const { title, value = '', placeholder, password, confirmText = '确定' } = options
  const input = reactive({ value, placeholder, password })
  const confirmed = await question({ title, input, confirmText, cancelText: '取消' })
  return confirmed ? input.value : undefined
}

export interface LoadingLook {
  /** The user can go on with his work under it. */
  aside?: boolean
}

/** Blocks taps on the page of now until it is closed; prefer `withLoading`, which can't forget that. */
export function showLoading(text: string, { aside = false }: LoadingLook = {}): Loading {
  const loading = reactive({ text, page: topPage.value?.id, aside })
  loadings.push(loading)
  void loadDialogs()
  return {
    say: (now) => void (loading.text = now),
    close() {
      const index = loadings.indexOf(loading)
      if (index >= 0) loadings.splice(index, 1)
    },
  }
}

export async function withLoading<T>(
  text: string,
  work: (loading: Loading) => Promise<T>,
  look?: LoadingLook,
): Promise<T> {
  const loading = showLoading(text, look)
  try {
    return await work(loading)
  } finally {
    loading.close()
  }
}
