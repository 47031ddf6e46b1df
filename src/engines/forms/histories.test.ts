import { effectScope } from 'vue'
import { it, vi } from 'vitest'
import { badLine } from '../../../tests/badLine'
import { playHistories, quiet, startAgain, type Pick } from '../../../tests/histories'
import { memoryFiles } from '@/platform/files.memory'
import type { Answers } from './everyKind.fake'

const files = memoryFiles()
const { save } = files
files.save = async (...file) => {
  await quiet(2) // a large photo takes a moment
  await save(...file)
}
vi.mock('@/platform/files', () => ({ files }))
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const startApp = async () => ({
  ...(await import('@/engines/outbox')),
  ...(await import('@/platform/camera')),
  ...(await import('@/platform/dialogs')),
  ...(await import('@/store/user')),
  ...(await import('./everyKind.fake')),
  ...(await import('./person.fake')),
})
let app = await startApp()

async function aDay(tell: (line: string) => void) {
  let me = ''
  const signIn = (userno: string) => app.useUser().login({ userno: (me = userno) })

  const line = badLine()
  const wrong = new Set<string>()
  /** What each user has filled in, and the phone doesn't know to be sent: the number of the new meter. */
  const open = new Map<string, string>()
  const makers = new Map<string, string>()
  const taken = new Set<string>()
  /** Its user knows that the server may have it. */
  const agreed = new Set<string>()
  const photos = new Set<string>()
  let count = 0
  let page: { form: Awaited<ReturnType<typeof openForm>>; close(): void } | undefined

  const server = {
    photo: () =>
      line.carries(async () => {
        const name = `F${++count}`
        photos.add(name)
        return { name }
      }),
    async form(answers: object) {
      const { newMeterNo: no, dial } = answers as Record<keyof Answers, string>
      if (makers.get(no) !== me) wrong.add(`${no} is sent under a wrong name`)
      if (!photos.has(dial)) wrong.add(`${no} is sent without its photo`)
      const isAgreed = agreed.delete(no)
      await line.carries(async () => {
        if (taken.has(no) && !isAgreed) wrong.add(`${no} is sent twice, and nobody was asked`)
        taken.add(no)
        tell(`server takes ${no}`)
      })
      open.delete(makers.get(no)!)
      return '提交成功'
    },
  }

  /** Like most forms, it closes once it was sent. */
  function openForm() {
    const { actions, ...form } = app.everyKind(server)
    const after = async () => void leaves()
    return app.person<Answers>(() => ({
      ...form,
      actions: actions.map((action) => ({ ...action, after })),
    }))
  }

  function begin() {
    vi.mocked(app.pickImages).mockImplementation(async () => [new Blob(['x'])])
    vi.mocked(app.confirm).mockImplementation(async ({ content }) => {
      if (content === app.SEND_AGAIN) agreed.add(page!.form.values.value.newMeterNo)
      return true
    })
    signIn('1001')
  }
  begin()

  async function opens() {
    const scope = effectScope()
    const form = await Promise.race([scope.run(openForm)!, quiet(10)])
    // Its last submission is still on its way.
    if (!form) return scope.stop()
    page = { form, close: () => scope.stop() }
    const { newMeterNo: found, dial } = form.values.value
    const left = open.get(me) ?? ''
    if (found !== left) wrong.add(`${me} finds "${found}" in place of "${left}"`)
    if (found && !dial.length) wrong.add(`${me} finds ${found} without its photo`)
    for (const { path } of dial)
      if (!(await files.exists(path))) wrong.add(`the photo of ${found} is gone`)
  }

  /** Whoever finds his draft again adds something to it. */
  async function fillsIn(pick: Pick) {
    if (!page) await opens()
    if (!page || page.form.running.value) return undefined
    const { enters, photographs, values } = page.form
    if (values.value.newMeterNo) {
      await enters({ '备注：': `${++count}` })
      return 'a remark'
    }
    const no = `n${++count}`
    makers.set(no, me)
    open.set(me, no)
    await enters({ 换表方式: '换新表', 施工内容: '管道安装', 拆表底度: '2217', 新表身号: no })
    const how = line.turns(pick)
    void photographs('拆表底度照片')
    await quiet(pick([5, 1]))
    return `${no} ${how}`
  }

  function leaves() {
    page?.close()
    page = undefined
    return ''
  }

  return {
    work: {
      'fills in': fillsIn,
      async submits(pick: Pick) {
        const filled = page?.form.values.value.newMeterNo ? '' : await fillsIn(pick)
        if (filled === undefined) return undefined
        const how = line.turns(pick)
        void page!.form.taps('提交')
        await quiet()
        return `${filled} ${how}`
      },
      async 'something slow gets through'(pick: Pick) {
        if (!line.goesOn(pick)) return undefined
        await quiet()
        return ''
      },
      leaves: () => page && leaves(),
    },
    trouble: {
      async 'signs in:'(pick: Pick) {
        leaves()
        signIn(pick(['1001', '1002']))
        return me
      },
      async 'the app is killed and starts again'() {
        await quiet() // it would lose a photo that is still being stored
        line.breaks()
        page = undefined
        await startAgain()
        app = await startApp()
        begin()
        return ''
      },
    },

    async end() {
      line.heals()
      leaves()
      while (line.goesOn()) await quiet()
      for (const who of ['1001', '1002']) {
        signIn(who)
        await opens()
        if (!page) wrong.add('the form never opens')
        leaves()
      }
      return [...wrong]
    },
  }
}

it('a form goes out once, and what was not sent is found again', () =>
  playHistories(aDay, { histories: 300, length: 25 }))
