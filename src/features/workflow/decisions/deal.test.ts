import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import type { Decision } from '@/api/bills'
import { person } from '@/engines/forms/person.fake'
import { RequestFailed } from '@/http/failure'
import { postWorkflow } from '@/http/mis'
import { confirm, prompt, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { decisionsInApp, decisionsWhenDone } from '../bill/buttons'
import type { OpenBill } from '../bill/openBill'
import { deal, undoLast } from './deal'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')
vi.mock('@/platform/network')

const steps = ['受理', '现场', '回访']

/** An engine with one bill. */
let engine: {
  /** The place of its step; after the last one it is over. */
  at: number
  done: { stepname: string; dealname: string }[]
  decided: string[]
  /** How it answers a decision: `lost` after its work, `cut` before. */
  line: 'good' | 'lost' | 'cut'
  record: 'whole' | 'empty' | 'refused' | 'missing' | 'renamed' | 'silent' | 'past' | 'done'
  /** What it shows of a bill that is over. */
  over: 'last step' | 'nothing' | 'refusal'
}

const move = (by: string, to: number) => {
  engine.done.push({ stepname: steps[engine.at], dealname: by })
  engine.at = to
}

function answer(path: string, body: unknown) {
  const { record, over, line } = engine
  const step = steps[engine.at]
  if (path === 'getDealProcessInfo') {
    if (record === 'silent') throw new RequestFailed({ statusCode: 504 })
    if (record === 'missing') throw new RequestFailed({ statusCode: 404, data: {} })
    if (record === 'refused') return { success: 0, msg: '无权限' }
    if (record === 'empty') return { success: 1, data: [] }
    const done = engine.done.map((entry) => ({ ...entry, statusname: '已完成' }))
    if (record === 'done') return { success: 1, data: done }
    const flow = step ? [...done, { stepname: step, statusname: '未完成' }] : done
    if (record === 'past')
      return { success: 1, data: done.with(-1, { ...done.at(-1)!, statusname: '已退回' }) }
    const named = (name: string) => (record === 'renamed' ? `${name}节点` : name)
    return { success: 1, data: flow.map((each) => ({ ...each, stepname: named(each.stepname) })) }
  }
  if (path === 'getTaskDetail') {
    if (!step && over === 'refusal') return { code: 500, msg: '单据已办结' }
    if (!step && over === 'nothing') return { code: 200, data: [] }
    return { code: 200, data: [{ stepname: step ?? steps.at(-1), data: [] }] }
  }
  if (path === 'undoProcesses') {
    engine.at--
    return { success: true }
  }
  if (path !== 'dealBill') return { code: 200, data: [] }
  if (line === 'cut') throw new RequestFailed({ errMsg: 'cut' })
  if (!step) return { code: 500, msg: '单据已办结' }
  engine.decided.push(`${step} ${JSON.parse((body as { data: string }).data).dealremark}`)
  move('陈立国', engine.at + 1)
  if (line === 'lost') throw new RequestFailed({ errMsg: 'lost' })
  return { code: 200 }
}

beforeEach(() => {
  vi.resetAllMocks()
  const done = [{ stepname: '受理', dealname: '韩月' }]
  engine = { at: 1, done, decided: [], line: 'good', record: 'whole', over: 'last step' }
  storage.set('userno', '1001')
  storage.set('username', '陈立国')
  storage.remove('sentDecisions')
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(prompt).mockResolvedValue('')
  vi.mocked(postWorkflow).mockImplementation(async (path, body) => answer(path, body) as never)
})

/** Gives what the user reads then. */
async function taps(button: string, stepname = '现场', line: typeof engine.line = 'good') {
  engine.line = line
  const isDone = button === '撤回'
  const open = {
    ...{ billno: 'B7', processid: 'P1', title: '漏水', owner: '陆玉珍' },
    query: { key: '1', butShow: isDone ? '0' : '1' },
    step: { stepname, stepid: 'S3', bustype: '5', nodetype: '12', data: [] },
  } satisfies OpenBill
  await (await person(() => (isDone ? decisionsWhenDone : decisionsInApp)(open))).taps(button)
  return vi.mocked(toast).mock.lastCall?.[0]
}

it.each(['last step', 'nothing', 'refusal'] as const)(
  'the last decision about a bill counts though its answer was lost: the engine shows %s',
  async (over) => {
    engine.over = over
    engine.at = 2
    await taps('同意', '回访', 'lost')
    expect(await taps('同意', '回访')).toBe('同意!')
    // Another page of it may be open still.
    expect(await taps('同意', '回访')).toBe('同意!')
    expect(engine.decided).toEqual(['回访 同意'])
  },
)

it('a page that was left open decides no step that its user has not seen', async () => {
  move('周晓梅', 2)
  expect(await taps('同意')).toBe('该单据已被处理')
  expect(engine.decided).toEqual([])
})

it.each([
  ['the engine names no step', '现场', { stepname: '' }],
  ['its page was opened without one', '', { stepname: '现场' }],
])('a bill can be decided though %s', async (_, seen, step) => {
  vi.mocked(postWorkflow).mockImplementation(async (path, body) =>
    path === 'getTaskDetail'
      ? ({ code: 200, data: [step] } as never)
      : (answer(path, body) as never),
  )
  expect(await taps('同意', seen)).toBe('同意!')
})

it.each<[string, () => unknown]>([
  ['is silent', () => Promise.reject(new RequestFailed({ statusCode: 504 }))],
  ['takes too long', () => new Promise(() => {})],
  ['refuses to tell', () => ({ code: 500, msg: '无权限' })],
  ['shows an error page', () => '<html>'],
  ['shows no step', () => ({ code: 200, data: '' })],
  ['shows several', () => ({ code: 200, data: [{ stepname: '会签' }, { stepname: '现场' }] })],
])('a first decision goes out, though an engine that is asked %s', async (_, told) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.mocked(postWorkflow).mockImplementation(
    async (path, body) => (path.startsWith('get') ? told() : answer(path, body)) as never,
  )
  const tapping = taps('同意')
  await vi.advanceTimersByTimeAsync(5000)
  expect(await tapping).toBe('同意!')
  expect(engine.decided).toEqual(['现场 同意'])
})

it('a bill can be decided again while only its flow record is silent', async () => {
  await taps('同意', '现场', 'cut')
  await taps('同意', '现场', 'cut')
  engine.record = 'silent'
  expect(await taps('同意')).toBe('同意!')
})

it('a bill that was returned again is decided anew, though an answer was lost before', async () => {
  await taps('同意')
  move('周晓梅', 1)
  await taps('同意', '现场', 'lost')
  move('周晓梅', 1)
  expect(await taps('不同意')).toBe('不同意!')
  expect(engine.decided).toEqual(['现场 同意', '现场 同意', '现场 不同意'])
})

it.each(['empty', 'refused', 'missing', 'renamed', 'silent'] as const)(
  'where the flow record is %s, a bill can be decided again, but no step that its user has not seen',
  async (record) => {
    engine.record = record
    await taps('同意', '现场', 'cut')
    expect(await taps('同意')).toBe('同意!')
    move('周晓梅', 1)
    expect(await taps('同意', '现场', 'lost')).toBe('网络错误，请检查网络后重试')
    // Whose decision it was is told by nobody.
    expect(await taps('同意')).toBe('该单据已被处理')
    expect(engine.decided).toEqual(['现场 同意', '现场 同意'])
  },
)

it('a returned bill can be decided where the flow record has only the past', async () => {
  engine.record = 'past'
  await taps('同意')
  move('周晓梅', 1)
  await taps('同意')
  expect(engine.decided).toEqual(['现场 同意', '现场 同意'])
})

it('who has taken his decision back decides anew, though the flow record tells only of the first time', async () => {
  engine.record = 'done'
  await taps('同意', '现场', 'lost')
  expect(await taps('撤回')).toBe('已撤回')
  await taps('不同意')
  expect(engine.decided).toEqual(['现场 同意', '现场 不同意'])
})

it('of two requests about a bill the second leaves once the first is answered', async () => {
  const came: string[] = []
  let tells = true
  vi.mocked(postWorkflow).mockImplementation(async (path, body) => {
    if (path.startsWith('get') && !tells) throw new RequestFailed({ errMsg: 'timeout' })
    if (path.startsWith('get')) return answer(path, body) as never
    await new Promise((arrives) => setTimeout(arrives, 50))
    came.push(path)
    return answer(path, body) as never
  })
  const decision = { billno: 'B7', processid: 'P1', dealresult: '1', dealremark: '同意' }
  const decides = (stepname: string) => deal(decision as Decision, stepname)
  await Promise.all([decides('现场'), undoLast('B7')])
  expect(came).toEqual(['dealBill', 'undoProcesses'])

  // The bill goes back to the step before: the other decision wasn't made for that, and stays also while nobody tells.
  for (tells of [true, false]) {
    engine.at = 2
    came.length = 0
    const [, decided] = await Promise.allSettled([undoLast('B7'), decides('回访')])
    expect(came).toEqual(['undoProcesses'])
    expect(decided.status).toBe('rejected')
  }
})

it.each([{}, { over: true }])(
  'a bill that an earlier version of the app has closed for want of a record can be decided: %j',
  async (sent) => {
    engine.record = 'empty'
    storage.set('sentDecisions', { '1001 B7': { stepname: '现场', decision: '{}', ...sent } })
    expect(await taps('同意')).toBe('同意!')
    expect(engine.decided).toEqual(['现场 同意'])
  },
)
