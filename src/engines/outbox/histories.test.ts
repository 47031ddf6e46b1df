import { it, vi } from 'vitest'
import { badLine, fail, fallenOver } from '../../../tests/badLine'
import { playHistories, quiet, startAgain, type Pick } from '../../../tests/histories'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import type { PacketAnswer } from '.'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

interface Row {
  rowid: number
  clientId: string
  newTo: string
  userNo: string
  refusal: string | null
}

const { link } = await newPhone()

async function startApp() {
  const { useLink } = await import('@/platform/database')
  useLink(link)
  return {
    ...(await import('@/common/sqllite_utils/sqlutil')),
    ...(await import('@/store/user')),
    ...(await import('.')),
  }
}
let app = await startApp()

const few = (names: string[]) => (names.length > 4 ? `${names.length} rows` : names.join())

const aDay = (singly?: number) => async (tell: (line: string) => void) => {
  let me = ''
  const signIn = (userno: string) => app.useUser().login({ userno: (me = userno) })
  signIn('1001')
  const made = Array.from({ length: singly ? 12 : 100 }, (_, at) => ({
    clientId: `c${at + 1}`,
    newTo: '0',
    userNo: at % 6 === 5 ? '1002' : '1001',
    finished: 1,
    isupload: 0,
  }))
  await app.together([
    { sql: 'delete from tb_task_hb' },
    { insert: 'tb_task_hb', columns: Object.keys(made[0]).join(), rows: made },
  ])

  const line = badLine()
  const wrong = new Set<string>()
  /** What the server has, and whether the phone has heard of it. */
  const taken = new Map<string, { newTo: string; isKnown: boolean }>()
  const underWay = new Set<string>()
  const refused = new Set<string>()
  const stumbled = new Set<string>()
  let deadly = ''
  let refuses = 'by name'
  let most = Infinity
  let running: Promise<unknown>[] = []
  let count = 0

  async function post(rows: Row[], isAgain: boolean): Promise<PacketAnswer> {
    const names = rows.map(({ clientId }) => clientId)
    if (rows.some(({ userNo }) => userNo !== me)) wrong.add('sent under a wrong name')
    if (names.some((name) => underWay.has(name))) wrong.add('on its way twice at a time')
    for (const name of names) underWay.add(name)
    const answer = line.carries(() => take(rows, isAgain))
    const { told, left } = await answer.finally(() =>
      names.forEach((name) => underWay.delete(name)),
    )
    for (const each of told) each.isKnown = true
    return { refused: left, message: left.length ? '不行' : '' }
  }

  async function take(rows: Row[], isAgain: boolean) {
    if (rows.length > most) await fail({ statusCode: 413 })
    if (rows.some(({ clientId }) => clientId === deadly)) await fail({ statusCode: 504 })
    if (rows.some(({ clientId }) => stumbled.has(clientId))) await fail(fallenOver)
    const left = rows.map(({ clientId }) => clientId).filter((name) => refused.has(name))
    if (left.length && refuses === 'whole packets') return { told: [], left: 'all' as const }
    if (left.length && refuses === 'with a status') await fail({ statusCode: 400 })
    const good = rows.filter(({ clientId }) => !refused.has(clientId))
    if (!isAgain && good.some(({ clientId }) => taken.get(clientId)?.isKnown === false))
      wrong.add('sent again as if for the first time')
    const told = good.map(({ newTo }) => ({ newTo, isKnown: false }))
    good.forEach(({ clientId }, at) => taken.set(clientId, told[at]))
    if (good.length) tell(`server takes ${few(good.map(({ clientId }) => clientId))}`)
    return {
      told,
      left: left.length && refuses === 'nobody knows whom' ? ('unsaid' as const) : left,
    }
  }

  const box = () =>
    app.outbox({
      title: '换表数据',
      table: 'tb_task_hb',
      owner: 'userNo',
      columns: ['clientId', 'newTo', 'userNo'],
      name: 'clientId',
      givenUp: 'gone',
      post: post as never,
      ...(singly && { singly }),
    })
  const waiting = (which = 'true') =>
    app.selectSql<Row>(`select rowid, * from tb_task_hb where isupload is not 1 and ${which}`)
  /** One that its user is about to change. */
  const anyOwn = async (pick: Pick): Promise<Row | undefined> => {
    const own = await waiting(`userNo = '${me}'`)
    return own.length ? { ...pick(own), newTo: `${++count}` } : undefined
  }
  const some = (names: Set<string>, many: number) => (pick: Pick) => {
    const first = pick([0, 1, 5, 20])
    for (const { clientId } of made.slice(first, first + pick([1, 2, many]))) names.add(clientId)
    return few([...names])
  }

  return {
    work: {
      async uploads(pick: Pick) {
        const how = line.turns(pick)
        running.push(box().send())
        await quiet()
        return how
      },
      'something slow gets through': async (pick: Pick) => {
        if (!line.goesOn(pick)) return undefined
        await quiet()
        return ''
      },
      async 'types over'(pick: Pick) {
        const row = await anyOwn(pick)
        if (!row) return undefined
        const { rowid, clientId, newTo } = row
        const sql = 'update tb_task_hb set newTo = ? where rowid = ?'
        await app.together([{ sql, values: [newTo, rowid] }])
        return `${clientId}: ${newTo}`
      },
      async 'takes back and corrects'(pick: Pick) {
        const row = await anyOwn(pick)
        if (!row) return undefined
        const { rowid, clientId, newTo } = row
        const sure = pick([false, true])
        const change = box().takeBack({ rowid, name: clientId }, { newTo }, { sure })
        const look = (outcome: string) => {
          // Who is sure knows that the server may have it.
          if (outcome === 'done' && taken.delete(clientId) && !sure)
            wrong.add(`${clientId} is called taken back, but the server has it`)
        }
        running.push(change.then(look))
        await quiet()
        return `${clientId}: ${newTo} ${sure ? '(whatever the server has)' : ''}`
      },
    },
    trouble: {
      'the server refuses': (pick: Pick) => {
        refuses = pick(['by name', 'whole packets', 'with a status', 'nobody knows whom'])
        return `${some(refused, 90)(pick)}, ${refuses}`
      },
      'the server stumbles over': some(stumbled, 12),
      'the gateway loses the server over': (pick: Pick) => (deadly = pick(made).clientId),
      'the gateway lets through at most': (pick: Pick) => (most = pick([3, Infinity])),
      'signs in:': (pick: Pick) => {
        signIn(pick(['1001', '1002']))
        return me
      },
      async 'the app is killed and starts again'() {
        line.breaks()
        running = []
        underWay.clear()
        await startAgain()
        app = await startApp()
        return ''
      },
    },

    async end() {
      line.heals()
      if (refuses === 'nobody knows whom') refuses = 'by name'
      while (line.goesOn()) await quiet()
      await Promise.all(running)
      /** Gives what still waits after so many uploads, but for what the server doesn't take. */
      const waitingAfter = async (uploads: number) => {
        const isBad = ({ clientId }: Row) =>
          clientId === deadly || refused.has(clientId) || stumbled.has(clientId)
        let left = await waiting()
        for (let at = 0; at < uploads && !left.every(isBad); at++) {
          for (const who of ['1001', '1002']) {
            signIn(who)
            await box().send()
          }
          left = await waiting()
        }
        return left.filter((row) => !isBad(row))
      }
      // One that bears a reason is in its user's hands: saved anew it goes first.
      const held = (await waitingAfter(25)).filter(({ refusal }) => !refusal)
      if (held.length) wrong.add(`${held.length} good rows wait for ever behind bad ones`)
      refused.clear()
      stumbled.clear()
      deadly = ''
      const left = await waitingAfter(3)
      if (left.length) wrong.add(`${left.length} rows are never sent`)
      for (const { clientId, newTo } of await app.selectSql<Row>('select * from tb_task_hb'))
        if (taken.get(clientId)?.newTo !== newTo)
          wrong.add(
            `${clientId} is ${newTo} on the phone, ${taken.get(clientId)?.newTo} at the server`,
          )
      return [...wrong]
    },
  }
}

it.each([undefined, 1, 3])('each row arrives as the phone shows it, singly: %s', (singly) =>
  playHistories(aDay(singly), { histories: 60 }),
)
