import { it, vi } from 'vitest'
import { playHistories, quiet, type Pick, type World } from '../../../tests/histories'
import { COLLEAGUE, ME, OFFICE, sharedPhone, USERS } from '../../../tests/sharedPhone'
import type { FlowEntry } from '@/api/bills'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import type { List } from '@/engines/lists'
import type { BillQuery } from './bill/openBill'

vi.mock('@/features/dictionary')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const { link } = await newPhone()

async function startApp() {
  const { useLink } = await import('@/platform/database')
  useLink(link)
  return {
    ...(await import('@/common/sqllite_utils/sqlutil')),
    ...(await import('@/engines/lists')),
    ...(await import('@/platform/navigation')),
    ...(await import('./bill/buttons')),
    ...(await import('./bill/openBill')),
    ...(await import('./form/billForm')),
    ...(await import('./lists/toDoBills')),
    ...(await import('./offline/keptBills')),
    ...(await import('./offline/mirror')),
    ...(await import('./offline/sendAll')),
    ...(await import('./offline/waiting')),
  }
}
let app = await startApp()

/** To be claimed, worked on, approved. */
const STEPS = ['任务领取', '维修', '审核', '回访']

interface Bill {
  billno: string
  /** The place of its step. After the last one it is nobody's. */
  at: number
  holder: string
  /** Which time it is there. */
  visit: number
  done: FlowEntry[]
  moves: number
}
const whose = ({ at, holder, visit }: Bill) => `${holder} ${STEPS[at]} ${visit}`

/**
 * `isKept`: the phone keeps bills. `record`: what the engine tells of what happened to them. `isNumbered`: each step has a
 * number of its own, and under a former one the engine tells and takes nothing.
 */
const aDay =
  (isKept: boolean, record: 'whole' | 'empty' | 'renamed' | 'past', isNumbered = false) =>
  async (tell: (line: string) => void) => {
    const phone = sharedPhone(answer, async () => (app = await startApp()), isKept)
    const { common, heal, letThrough, never, signIn, starts, wrong } = phone
    const bills = [ME, ME, COLLEAGUE].map((holder, at): Bill => ({
      billno: `B${at}`,
      at: at && 1,
      holder,
      visit: 1,
      done: [],
      moves: 0,
    }))
    const numberOf = ({ billno, moves }: Bill) => (isNumbered ? `${billno}-${moves}` : billno)
    /** The bill that was decided last, and who gets the next one. */
    let latest = bills[1]
    let next = OFFICE
    /** The engine refuses all decisions about it. */
    let refused = ''
    let count = 0
    /** By bills, when somebody last wanted to take his decision back, and the name of that. */
    const back = new Map<string, { count: number; name: string }>()
    const taken: { maker: string; visit: number; count: number; names: string[] }[] = []
    /** Decisions that were taken back, by their makers: all up to a number. */
    const undone: { maker: string; count: number; name: string }[] = []

    function move(bill: Bill, to: number, holder: string, by = OFFICE) {
      // One that tells only the past has a word of its own for what was returned.
      const statusname = record === 'past' && to < bill.at ? '已退回' : '已完成'
      bill.done.push({ stepname: STEPS[bill.at], statusname, dealname: USERS[by] })
      stand(bill, to, STEPS[to] ? holder : '')
    }

    function stand(bill: Bill, at: number, holder: string) {
      const visit = bill.done.filter(({ stepname }) => stepname === STEPS[at]).length + 1
      Object.assign(bill, { at, visit, holder, moves: bill.moves + 1 })
      tell(`${bill.billno} is with ${whose(bill)}`)
    }

    function decide(bill: Bill, { userno, made, dealresult, dealremark }: Record<string, string>) {
      if (bill.billno === refused) return { code: 500, msg: '缺少资料' }
      if (bill.holder !== userno) return { code: 500, msg: '该单据已被处理' }
      tell(`the engine takes ${dealremark} for ${bill.billno}`)
      const [user, step] = made.split(' ')
      const isOther = user !== userno || step !== STEPS[bill.at]
      never(isOther, `${dealremark} is made for ${made}, and taken for ${whose(bill)}`)
      // What its user has made before he decided otherwise belongs to no later visit.
      const number = Number(dealremark.split('n')[1])
      const maker = userno + bill.billno + step
      const isUndone = undone.some((one) => one.maker === maker && number <= one.count)
      never(isUndone, `${dealremark} is taken for ${bill.billno}, though its maker took it back`)
      const isOver = taken.some(
        (one) => one.maker === maker && one.visit < bill.visit && number <= one.count,
      )
      never(isOver && record === 'whole', `${dealremark} is taken for the returned ${bill.billno}`)
      taken.push({ maker, visit: bill.visit, count, names: [dealremark, `${bill.billno} ${made}`] })
      latest = bill
      move(bill, bill.at + (dealresult === '1' ? 1 : -1), next, userno)
      return { code: 200 }
    }

    function undo(bill: Bill, { userno }: Record<string, string>) {
      const last = bill.done.at(-1)
      if (last?.dealname !== USERS[userno]) return { success: false, msg: '下一节点已处理' }
      bill.done.pop()
      undone.push({ maker: userno + bill.billno + last.stepname, ...back.get(bill.billno)! })
      stand(bill, STEPS.indexOf(last.stepname), userno)
      return { success: true }
    }

    function flowOf({ at, holder, done }: Bill) {
      const open = { stepname: STEPS[at], statusname: '未完成', dealname: USERS[holder] }
      const flow = {
        whole: holder ? [...done, open] : done,
        empty: [],
        renamed: [{ ...open, stepname: '现场' }],
        past: done,
      }
      return { success: 1, data: flow[record] }
    }

    function stepOf(bill: Bill) {
      const stepname = STEPS[bill.at] ?? STEPS.at(-1)
      const nodetype = stepname === '审核' ? '12' : '2'
      const hidden = { columntype: 'text', isrd: '1', ishidden: '1' }
      const data = [
        { ...hidden, columncode: 'made', columnname: '', columnValue: whose(bill) },
        {
          ...hidden,
          columncode: 'back',
          columnname: '是否显示退回按钮',
          defaultvalue: `${Math.sign(bill.at)}`,
        },
      ]
      return { code: 200, data: [{ stepname, stepid: 'S', nodetype, bustype: '1', data }] }
    }

    function answer(path: string, body: Record<string, string>): object {
      const sent = { ...body, ...JSON.parse(body.data ?? '{}') }
      const bill = bills.find(({ billno }) => billno === sent.billno)!
      const isFormer = sent.processid && sent.processid !== numberOf(bill)
      if (isFormer) return { code: 500, msg: '该单据已被处理' }
      if (path === 'dealBill') return decide(bill, sent)
      if (path === 'undoProcesses') return undo(bill, sent)
      if (path === 'getDealProcessInfo') return flowOf(bill)
      if (path === 'getTaskDetail') return stepOf(bill)
      if (path !== 'getSelfUserTask') return { code: 200, data: [] }
      const data = bills
        .filter(({ holder, billno }) => holder === phone.me() && billno.includes(sent.workno ?? ''))
        .map((bill) => ({
          ...{ 单据编号: bill.billno, 工作单号: bill.billno, 标题: `<${bill.billno}>` },
          ...{ 处理编号: numberOf(bill), 当前节点: STEPS[bill.at] },
        }))
      return { code: 200, data, totalcount: data.length }
    }

    /**
     * Opens a bill as its user sees it in his list. Gives what a tap on its last key does, or on another. Where the phone
     * keeps bills, the engine's own list (not `here`) leads to forms only.
     */
    async function goesTo(pick: Pick, { byKey = false, tab = 0, wanted = '', here = isKept } = {}) {
      const list = app.useList((here ? app.keptBills() : app.toDoBills) as List<object>)
      await list.turnTo(tab)
      const rows = list.current.value.rows ?? []
      const seen = wanted ? rows.filter((row) => Object.values(row).includes(wanted)) : rows
      if (!seen.length) return undefined
      await list.open(pick(seen))
      const [, asked = {}] = vi.mocked(app.navigation.open).mock.lastCall!
      const known = Object.entries(asked).filter(([, value]) => value !== undefined)
      const query: BillQuery = Object.fromEntries(known.map(([name, value]) => [name, `${value}`]))
      const bill = await app.openBill(query).catch((error: unknown) => {
        if (!isNumbered) throw error
      })
      if (!bill) return phone.starts(pick, load).then(() => undefined)
      const { billno, step } = bill
      const name = `${phone.me()} <${billno}>`
      const keys = app.decisionsInApp(bill)
      const texts = keys.actions.map(({ text }) => text)
      const text = byKey ? pick(texts) : texts.at(-1)!
      if (text !== '处理' && here !== isKept) return undefined
      if (text !== '处理') {
        const form = await phone.opens(() =>
          phone.noted(name, `${billno} ${step.data[0].columnValue}`, keys),
        )
        return form && { what: `${billno} by ${text}`, tap: () => form.taps(text) }
      }
      const remark = `n${++count}`
      const open = async () => {
        const opened = await app.openAtStep({ ...query, stepname: step.stepname }, quiet, quiet)
        return opened && phone.noted(name, `同意,${remark}`, app.billForm(opened, app.inApp))
      }
      const form = await phone.opens(open, app.aboutBill(query))
      await form?.enters({ '备注：': remark })
      return (
        form && {
          what: `${billno} by form: ${remark}`,
          tap: () => form.run(form.form.value!.actions[0]),
        }
      )
    }

    const decides = (byKey: boolean) => async (pick: Pick) => {
      heal()
      next = pick([OFFICE, ME, COLLEAGUE])
      // A page that shows the engine's bill may be open for a while, and the office quicker than its user.
      const isSlow = !isKept && pick([false, false, true])
      if (isSlow) await letThrough()
      const decision = await goesTo(pick, { byKey, tab: isKept ? pick([0, 0, 1]) : 0 })
      if (!decision) return undefined
      if (!isSlow) return `${decision.what} ${await starts(pick, decision.tap)}`
      const bill = bills.find(({ billno }) => decision.what.startsWith(billno))!
      move(bill, bill.at + 1, next)
      void decision.tap()
      await phone.pass()
      return `${decision.what} too late`
    }
    const load = (onlyNew = true) => app.downloadBills({}, { onlyNew })

    await phone.begin()
    await app.together([{ sql: 'delete from tb_sys_data' }])
    for (const who of isKept ? [COLLEAGUE, ME] : []) {
      await signIn(who)
      await load()
    }

    return {
      work: {
        'decides about': decides(false),
        'taps a key of': decides(true),
        async 'takes back'(pick) {
          heal()
          const done = bills.filter(({ done }) => done.at(-1)?.dealname === USERS[phone.me()])
          if (!done.length) return undefined
          const bill = pick(done)
          const { billno } = bill
          const query = { billno, processid: numberOf(bill), key: '1', butShow: '0', showd: '1' }
          const opened = await app.openBill(query)
          const name = `back ${++count}`
          const form = await phone.opens(() =>
            phone.noted(`${phone.me()} <${billno}>`, name, app.decisionsWhenDone(opened)),
          )
          if (!form) return undefined
          back.set(billno, { count, name })
          return `${billno} ${await starts(pick, () => form.taps('撤回'))}`
        },
        async 'the office'(pick) {
          // Between the app's question and its decision it may always be quicker.
          await letThrough()
          const bill = pick([latest, latest, ...bills])
          const holder = pick([phone.me(), ME, COLLEAGUE])
          const ways = ['returns', 'returns', 'reassigns', 'moves on']
          const how = pick(bill.at ? ways.slice(0, bill.holder ? 4 : 1) : ways.slice(2))
          if (how === 'reassigns') bill.holder = holder
          else move(bill, bill.at + (how === 'returns' ? -1 : 1), holder)
          return `${how} ${bill.billno} to ${holder}`
        },
        ...(isKept && {
          // What waits on the phone may be about an earlier step.
          async "takes from the engine's list"(pick) {
            heal()
            await letThrough()
            const decision = await goesTo(pick, { here: false })
            if (!decision) return phone.pass()
            const { what, tap } = decision
            const { billno, visit } = bills.find(({ billno }) => what.startsWith(billno))!
            const before = taken.length
            void tap()
            await phone.pass()
            // At a later visit it may pass for a correction of what was decided at the first.
            const isMissing = taken.length === before && billno !== refused && visit === 1
            never(isMissing, `${what} never goes out`)
            return what
          },
          uploads: (pick) => starts(pick, () => app.sendAll('?')),
          'loads the list': (pick) => starts(pick, () => load(pick([true, false]))),
        }),
      },
      trouble: {
        ...common,
        'the engine refuses all about': (pick) =>
          (refused = pick([...bills.map(({ billno }) => billno), ''])),
      },
      async end() {
        refused = ''
        next = OFFICE
        await phone.evening()
        for (const who of isKept ? [ME, COLLEAGUE, ME] : []) {
          await signIn(who)
          await app.sendAll('?')
          await load()
        }
        const isTaken = (what: string) =>
          taken.some(({ names }) => names.includes(what)) ||
          undone.some(({ name }) => name === what)
        // The past alone doesn't tell which of two tries has counted.
        if (record !== 'past') for (const words of phone.lost(isTaken)) wrong.add(words)
        for (const who of [ME, COLLEAGUE]) {
          await signIn(who)
          const waits = isKept && (await app.waitingWork()).length
          never(waits, `${who} has work that never leaves the phone`)
          for (const { billno, done } of bills.filter(({ holder }) => holder === who)) {
            const before = done.length
            await (await goesTo(([first]) => first, { wanted: billno }))?.tap()
            await phone.pass()
            never(done.length === before, `${billno} can't be decided the next day`)
          }
        }
        return [...wrong]
      },
    } satisfies World
  }

it.each([
  [true, 'whole', 120],
  [true, 'empty', 40],
  [true, 'renamed', 40],
  [true, 'past', 40],
  [false, 'whole', 40],
  [false, 'past', 40],
] as const)(
  'a decision counts for one visit of its bill. Kept on the phone: %s, flow record: %s',
  (isKept, record, histories) => playHistories(aDay(isKept, record), { histories, length: 25 }),
)

it('the same where each step has a number of its own', () =>
  playHistories(aDay(true, 'whole', true), { histories: 40, length: 25 }))
