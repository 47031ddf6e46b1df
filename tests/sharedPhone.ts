import { effectScope } from 'vue'
import { vi } from 'vitest'
import { badLine } from './badLine'
import { quiet, startAgain, type Happenings, type Pick } from './histories'
import type { Action, Form } from '@/engines/forms'

/** By their numbers. The last one works in the office. */
export const USERS: Record<string, string> = { 1001: '陈立国', 1002: '周晓梅', 9001: '调度' }
export const [ME, COLLEAGUE, OFFICE] = Object.keys(USERS)

/** For histories of bills: two people who share a phone, and its bad line to the workflow engine. */
export function sharedPhone(
  answer: (path: string, body: Record<string, string>) => object,
  startApp: () => Promise<unknown>,
  isKept = true,
) {
  const clock = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance']
  // The app of each former history would stay in memory with all that was mocked for it.
  vi.restoreAllMocks()
  vi.resetAllMocks()
  vi.useFakeTimers({ toFake: clock as never })
  const line = badLine()
  let suffering = ''
  let me = ME
  let pages: { stop(): void }[] = []
  const wrong = new Set<string>()
  const told: string[] = []
  /** What people take for done, by the words that name it to them. */
  const believed = new Map<string, { what: string; since: number }>()

  async function send<R>(what: string, work: () => Promise<R>): Promise<R> {
    // Of one bill the engine tells all or nothing: if only its record were silent, nobody would know which visit it is.
    if (what === 'questions' && suffering === what) throw { errMsg: 'timeout' }
    return (suffering === what ? line.carries(work) : work()).catch(({ reply }) => {
      if (reply.statusCode !== 200) throw reply
      return reply
    })
  }

  function post(url: string, body: object) {
    const path = url.split('/').at(-1)!
    const asks = path === 'getSelfUserTask' ? 'lists' : 'questions'
    const work = async () => ({ statusCode: 200, data: answer(path, body as never) })
    return send(path.startsWith('get') ? asks : 'work', work)
  }

  async function signIn(userno: string) {
    const { useUser } = await import('@/store/user')
    useUser().login({ userno: (me = userno), username: USERS[userno], ltdno: '101' })
  }

  async function begin() {
    const { thisArea } = await import('@/config/thisArea')
    thisArea.isShowAgency = isKept
    const { httpUtil } = await import('@/http/httpUtil')
    vi.spyOn(httpUtil, 'post').mockImplementation(post as never)
    const dialogs = vi.mocked(await import('@/platform/dialogs'))
    dialogs.confirm.mockResolvedValue(true)
    dialogs.prompt.mockResolvedValue('')
    dialogs.toast.mockImplementation((text) => void told.push(text))
    dialogs.alert.mockImplementation(async (words) => void told.push(Object.values(words).join()))
    dialogs.withLoading.mockImplementation((_, work) => work({ say() {}, close() {} }))
    await signIn(me)
  }

  function leave() {
    for (const page of pages) page.stop()
    pages = []
  }

  /** Long enough for a form to be used again. */
  async function pass() {
    await quiet()
    await vi.advanceTimersByTimeAsync(31_000)
  }
  async function letThrough() {
    while (line.goesOn()) await quiet(5)
  }
  function heal() {
    line.heals()
    suffering = ''
  }

  const common: Happenings = {
    async 'something slow gets through'(pick) {
      if (!line.goesOn(pick)) return undefined
      await pass()
      return ''
    },
    async 'gives up'(pick) {
      const { allUnsent, giveUpWaiting } = await import('@/features/workflow/offline/waiting')
      const refused = (await allUnsent()).filter(({ refusal }) => refusal)
      if (!refused.length) return undefined
      const row = pick(refused)
      told.push(`${row.title} ${row.name}`)
      void giveUpWaiting(row)
      await pass()
      return row.name
    },
    async 'signs in:'(pick) {
      leave()
      await signIn(pick([ME, COLLEAGUE]))
      return me
    },
    async 'the app is killed and starts again'() {
      leave()
      line.breaks()
      vi.clearAllTimers()
      await startAgain()
      await startApp()
      await begin()
      return ''
    },
  }

  return {
    wrong,
    never: (isSo: unknown, words: string) => void (isSo && wrong.add(words)),
    me: () => me,
    begin,
    signIn,
    send,
    heal,
    letThrough,
    pass,
    common,

    /** While this is on its way, something may go wrong. */
    async starts(pick: Pick, work: () => unknown): Promise<string> {
      suffering = pick(['work', 'work', 'lists', 'questions'])
      const how = `${line.turns(pick)} ${suffering}`
      void work()
      await pass()
      return how
    },

    /** Opens a form, unless it has to wait. */
    async opens<V extends object>(
      open: () => Form<V> | undefined | Promise<Form<V> | undefined>,
      about?: string,
    ) {
      const { person } = await import('@/engines/forms/person.fake')
      const page = effectScope()
      pages.push(page)
      const opened = page.run(() => person(open, undefined, about))
      const form = await Promise.race([opened, quiet(20)])
      return form?.form.value && form
    },

    /** Notes what its user takes for done once a form has told him so. */
    noted<V>(name: string, what: string, form: Form<V>): Form<V> {
      const run = (action: Action<V>) => async (answers: V) => {
        const since = told.length
        believed.delete(name)
        const words = await action.run(answers)
        if (!words.includes('已被处理')) believed.set(name, { what, since })
        return words
      }
      return { ...form, actions: form.actions.map((each) => ({ ...each, run: run(each) })) }
    },

    async evening() {
      heal()
      await letThrough()
      await pass()
      leave()
    },

    /** What somebody takes for done, though it isn't, and nobody told him. */
    lost: (isDone: (what: string, name: string) => boolean) =>
      [...believed].flatMap(([name, { what, since }]) => {
        const isTold = told.slice(since).some((words) => words.includes(name.split(' ').at(-1)!))
        return isTold || isDone(what, name) ? [] : `${what} for ${name} is lost without a word`
      }),
  }
}
