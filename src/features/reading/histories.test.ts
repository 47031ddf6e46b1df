import { it, vi } from 'vitest'
import { playHistories, quiet, startAgain, type Happenings } from '../../../tests/histories'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import type { ReadingProfile } from './profile'
import type { TaskRow } from './row'

vi.mock('@/platform/dialogs')

const { link } = await newPhone()

async function start() {
  const { useLink } = await import('@/platform/database')
  useLink(link)
  return {
    ...(await import('@/common/photos')),
    ...(await import('@/common/sqllite_utils/sqlutil')),
    ...(await import('@/common/tasks')),
    ...(await import('@/http/failure')),
    ...(await import('@/platform/storage')),
    ...(await import('./actions/changeCustomer')),
    ...(await import('./parts/customerEdits')),
    ...(await import('./phone/services.fake')),
    ...(await import('./session/openBook.fake')),
  }
}
let app = await start()

const READERS = ['1001', '1002']
const CUSTOMERS = ['A1', 'A2', 'A3', 'A4']
/** What comes back instead of an answer, once the server has done its work. */
const LOST: Record<string, object> = {
  'falls silent': { errMsg: 'timeout' },
  'falls over': { statusCode: 500, data: {} },
  'is behind a broken gateway': { statusCode: 502 },
}
const TROUBLES = ['refuses', 'is out of reach', ...Object.keys(LOST)]
const COLUMNS =
  'clientId, copyUser, finished, isupload, thisTO, thisCopyDate, memoInfo, PhotoFile, gpspoint, address'
const SLOW = ['', 'question', 'position', 'request', 'answer', 'position and answer', 'fee']

/** Whatever is made for a customer ends with his digit, and so tells whose it is. */
const digit = (customer: unknown) => String(customer).slice(-1)
const isHis = (customer: unknown, ...made: unknown[]) =>
  !made
    .join()
    .match(/[^,](?=,|$)/g)
    ?.some((last) => last !== digit(customer))

async function aDay(tell: (line: string) => void) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  for (const key of app.storage.keys()) app.storage.remove(key)
  const me = () => app.storage.get<string>('userno')!
  const signIn = (who: string) => {
    app.storage.set('userno', who)
    app.storage.set('hasLogin', true)
  }
  signIn(READERS[0])
  /** So far above the last usage, each reading is asked about. */
  const tasks = app.customers.map((each) => ({ ...each, lastWaterNum: '20,20,20' }))
  const read = '(select clientId from tb_task where finished = 1)'
  /** In another order each time. */
  const download = () =>
    app.together([
      { sql: 'delete from tb_task where finished is not 1' },
      { insert: 'tb_task', columns: Object.keys(tasks[0]).join(), rows: tasks.reverse() },
      { sql: `delete from tb_task where finished is not 1 and clientId in ${read}` },
    ])
  await app.together([{ sql: 'delete from tb_task' }, { sql: 'delete from pht_record' }])
  await download()

  const wrong = new Set<string>()
  const never = (isSo: unknown, words: string) => void (isSo && wrong.add(words))
  /** The phone's tasks, as they were a moment ago. */
  const rows = new Map<unknown, TaskRow>()
  /** Figures that stood there when the save key was tapped. */
  const saved = new Set<unknown>()
  /** Figures that wait to be saved, by reader and customer. */
  const typed = new Map<string, string>()
  const photographed = new Set<unknown>()
  const takenBack = new Set<unknown>()
  /** The server may have them all the same: the reader was asked. */
  const inDoubt = new Set<unknown>()
  /** What the server has, and whether it could say so. */
  const taken = new Map<unknown, { what: string; isTold: boolean }>()
  const underWay = new Set<unknown>()
  let mood = ''
  let slow = ''
  let waiting: { what: string; go: () => void }[] = []
  let count = 100
  const newFigure = (customer: unknown) => `${++count}${digit(customer)}`
  /** Gives it at once or, where that takes its time, when it goes on. */
  async function comes<T>(what: string, value: T): Promise<T> {
    if (!slow.includes(what)) return value
    tell(`the ${what} takes its time`)
    await new Promise<void>((go) => waiting.push({ what, go }))
    return value
  }

  async function post(readings: ReturnType<typeof app.phone>['received']) {
    const how = mood
    for (const { clientId, thisTo } of readings) {
      never(underWay.has(clientId), `${clientId} is on his way twice at a time`)
      underWay.add(clientId)
      const row = rows.get(clientId)
      const over = row?.thisTO === thisTo && typed.get(`${row?.copyUser} ${clientId}`)
      never(over && !taken.has(clientId), `${thisTo} is sent, though ${over} is typed over it`)
    }
    await comes('request', readings)
    for (const { clientId } of readings) underWay.delete(clientId)
    if (how) tell(`the server ${how}`)
    if (how === 'is out of reach') throw new app.RequestFailed({ errMsg: 'fail' })
    if (how === 'refuses') return { refused: 'all' as const, message: '不行' }
    const entries = readings.map(({ clientId, thisTo, ...reading }) => {
      const { thisCopyDate, memoinfo, photoFile, gpspoint } = reading
      const what = [thisTo, thisCopyDate, memoinfo, photoFile, gpspoint].join(' ')
      const entry = { what, isTold: false }
      const former = taken.get(clientId)
      const isKnown = former?.isTold && former.what === entry.what
      taken.set(clientId, entry)
      tell(`the server takes ${clientId}: ${thisTo}`)
      never(!saved.has(thisTo), `${thisTo} is sent, and nobody saved it`)
      never(isKnown || rows.get(clientId)?.isupload === 1, `${clientId} is sent again for nothing`)
      return entry
    })
    await comes('answer', readings)
    if (LOST[how]) throw new app.RequestFailed(LOST[how])
    for (const entry of entries) entry.isTold = true
    return { refused: [], message: '' }
  }

  const { columns } = app.usual.save
  const profile: ReadingProfile = {
    ...app.usual,
    entry: { ...app.usual.entry, supplement: 'always' },
    save: { ...app.usual.save, columns: [...columns, 'waterSupplement', 'extrateFee'] },
    liveFee: {},
  }
  let page: Awaited<ReturnType<typeof app.open>>
  const whom = () => String(page.state.item?.clientId)

  async function opens(clientId: string) {
    // A question goes with its page.
    waiting = waiting.filter(({ what }) => what !== 'question')
    const phone = app.phone({ isUploadCopyMeter: true, isAutoCopyMeter: true })
    const { services } = phone
    const { position, screen, photos, customer } = services
    const onScreen = () => opened.state.item?.clientId
    phone.server.mockImplementation((_form, { param }) => post(param))
    services.now = () => `2026-03-01 ${++count}`
    services.fee = (_table, row, usage) => comes('fee', `${usage}${digit(row.clientId)}`)
    customer.updClientInfo.mockImplementation(() => comes('change', { code: 200 }))
    position.freshPoint.mockImplementation(() => comes('position', `25.${digit(onScreen())}`))
    screen.here = () => (page === opened ? Promise.resolve() : new Promise(() => {}))
    screen.toast = ({ text }) => void (text === '取消抄表成功' && takenBack.add(onScreen()))
    screen.ask.mockImplementation(() => comes('question', true))
    screen.confirm = async (question) => {
      for (const name of CUSTOMERS) if (question.includes(name)) inDoubt.add(name)
      return true
    }
    photos.take.mockImplementation(async (table, row) => {
      const owner = { ...app.photographed(table, row), kind: 'zc' } as const
      const made = comes('photo', newFigure(row.clientId))
      return { kept: made.then((name) => app.recordPhoto(name, owner)).then(Boolean) }
    })
    photos.recognise.mockImplementation(async (_table, { clientId }) =>
      Number(await comes('photo', newFigure(clientId))),
    )
    const opened = await app.open(profile, phone, { clientId })
    page = opened
  }

  function types() {
    const figure = newFigure(whom())
    page.entry.checkNumber(figure)
    const { finished, isupload, copyUser } = rows.get(whom())!
    // Nobody can save it over a reading that was sent, or over a colleague's.
    const canBeSaved = finished !== 1 || (isupload !== 1 && copyUser === me())
    typed.delete(`${me()} ${whom()}`)
    if (canBeSaved) typed.set(`${me()} ${whom()}`, figure)
  }
  function saves() {
    saved.add(page.state.thisTO)
    void page.saveCopyMeter()
  }

  /** Is all in its place? */
  async function look() {
    await quiet(1)
    for (const row of await app.selectSql<TaskRow>(`select ${COLUMNS} from tb_task`)) {
      const { clientId, thisTO, memoInfo, PhotoFile, gpspoint, address } = row
      const former = rows.get(clientId)
      rows.set(clientId, row)
      const isOwn = isHis(clientId, thisTO, memoInfo, PhotoFile, gpspoint, address)
      never(!isOwn, `${clientId} has what is a neighbour's`)
      const isOpenAgain = former?.finished === 1 && row.finished !== 1
      const isSaidSo = takenBack.delete(clientId)
      never(isOpenAgain && !isSaidSo, `${clientId} is taken back, and nobody is told`)
      never(isSaidSo && !isOpenAgain, `${clientId} is said to be taken back, and stands`)
      if (former?.thisCopyDate !== row.thisCopyDate || former?.isupload !== row.isupload)
        for (const who of READERS) typed.delete(`${who} ${clientId}`)
    }
    const { thisTO, memoInfo, thisWaterFee, isphotoflag } = page.state
    const isOwn = isHis(whom(), thisTO, memoInfo, thisWaterFee)
    const hasPhoto = !isphotoflag || photographed.has(whom())
    never(!isOwn || !hasPhoto, `${whom()} shows what is a neighbour's`)
    for (const who of READERS) {
      const figure = typed.get(`${who} ${whom()}`)
      const isFound = figure === thisTO
      const words = `${who} types ${figure} for ${whom()}, and ${me()} finds "${thisTO}"`
      never(figure && isFound !== (who === me()), words)
    }
  }

  /** Each time something else is slow or goes wrong, and some seconds pass. */
  const steps = (happenings: Happenings): Happenings => {
    const seen = Object.entries(happenings).map(([name, happens]): [string, typeof happens] => [
      name,
      async (pick) => {
        slow = pick(SLOW) + pick(['', 'photo change'])
        mood = pick(['', pick(TROUBLES)])
        const told = await happens(pick)
        await look()
        await vi.advanceTimersByTimeAsync(4000)
        return told
      },
    ])
    return Object.fromEntries(seen)
  }

  await opens('A1')
  await look()

  return {
    work: steps({
      types() {
        types()
        return `${page.state.thisTO} for ${whom()}`
      },
      async saves(pick) {
        if (!page.state.thisTO) types()
        const told = `${page.state.thisTO} for ${whom()}`
        saves()
        await quiet(1)
        // Wet fingers tap twice.
        if (pick([false, true])) void page.saveCopyMeter()
        return told
      },
      async 'one goes on:'(pick) {
        if (!waiting.length) return undefined
        const [{ what, go }] = waiting.splice(pick([0, 1, 2]) % waiting.length, 1)
        const stays = !page.state.busy && whom()
        go()
        await quiet(1)
        never(stays && stays !== whom(), `${stays} leaves the screen by himself`)
        return what
      },
      async walks(pick) {
        void page.walk[pick(['goRight', 'goLeft'] as const)]()
        await quiet(1)
        return `to ${whom()}`
      },
      async 'takes back'(pick) {
        const unsent = [...rows.values()].filter((row) => row.finished === 1 && row.isupload !== 1)
        if (!unsent.length) return undefined
        await page.find(String(pick(unsent).clientId))
        if (page.state.item?.finished !== 1) return undefined
        void page.saved.cancleCopyMeter()
        return whom()
      },
    }),
    trouble: steps({
      'writes a memo'() {
        page.entry.typeMemo(newFigure(whom()))
        return `for ${whom()}`
      },
      'adds to the reading'(pick) {
        const { finished, isupload, copyUser } = rows.get(whom())!
        // The fields are closed once it was sent, or saved by a colleague.
        if (isupload === 1 || (finished === 1 && copyUser !== me())) return undefined
        page.entry[pick(['typeExtraFee', 'typeSupplement'] as const)]('3')
        return `of ${whom()}`
      },
      'takes a photo'() {
        photographed.add(whom())
        void page.camera.showCamera()
        return `of ${whom()}`
      },
      'has a photo read'() {
        // It may take the place of what stands there now.
        typed.delete(`${me()} ${whom()}`)
        void page.camera.scanMeter()
        return `of ${whom()}`
      },
      'corrects the address'() {
        void app.changeField(page, app.edits.address, newFigure(whom()))
        return `of ${whom()}`
      },
      async 'leaves and opens'(pick) {
        void page.walk.leave()
        await opens(pick([whom(), ...CUSTOMERS]))
        return whom()
      },
      'uploads all'() {
        void page.services.outbox(app.usual.upload).send()
        return ''
      },
      async 'loads the tasks anew'() {
        await download()
        void page.toGetItem()
        return ''
      },
      async 'signs in:'(pick) {
        signIn(pick(READERS))
        await opens('A1')
        return me()
      },
      async 'the app is killed and starts again'() {
        waiting = []
        underWay.clear()
        vi.clearAllTimers()
        await startAgain()
        app = await start()
        await opens('A1')
        return ''
      },
    }),
    async end() {
      mood = slow = ''
      while (waiting.length) {
        waiting.shift()!.go()
        await look()
      }
      await vi.advanceTimersByTimeAsync(20_000)
      for (const who of READERS) {
        signIn(who)
        for (const { row } of await app.unsavedFigures('tb_task')) {
          await opens(String(row.clientId))
          await look()
          saves()
          await look()
        }
      }
      never(typed.size, `${[...typed.values()].join()} was typed, and is gone`)
      for (const who of READERS) {
        signIn(who)
        await page.services.outbox(app.usual.upload).send()
      }
      await look()
      for (const { clientId, finished, isupload, ...row } of rows.values()) {
        const { thisTO, thisCopyDate, memoInfo, PhotoFile, gpspoint } = row
        const here = [thisTO, thisCopyDate, memoInfo, PhotoFile, gpspoint].join(' ')
        const there = taken.get(clientId)?.what
        const isSame = finished === 1 ? here === there : !there || inDoubt.has(clientId)
        never(finished === 1 && isupload !== 1, `${clientId} is never sent`)
        never(!isSame, `${clientId} is "${here}" on the phone, and "${there}" at the server`)
      }
      return [...wrong]
    },
  }
}

it('the server has what each reader saved, and nobody gets what is a neighbour’s', () =>
  playHistories(aDay, { histories: 200 }))
