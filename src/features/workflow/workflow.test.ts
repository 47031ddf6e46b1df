import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { BillColumn, BillStep } from '@/api/bills'
import { code, type Form } from '@/engines/forms'
import { person } from '@/engines/forms/person.fake'
import { RequestFailed } from '@/http/failure'
import { postWorkflow } from '@/http/mis'
import { confirm, prompt, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { attachments } from './bill/billLines'
import { decisionsInApp, decisionsWhenDone } from './bill/buttons'
import { forwardInApp } from './bill/forwarding'
import { openAtStep, type BillQuery, type OpenBill } from './bill/openBill'
import { handedPeople, nextPeople, peopleNamed } from './bill/people'
import { entryState } from './bill/useFlow'
import { fieldOf, firstAnswer } from './billColumns'
import { billForm, inApp, newBill, onTheWeb } from './form/billForm'
import { newBillForm } from './form/newBill'
import { handedOver, handOverLatest } from './handOver'
import { billProgress } from './lists/otherBills'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')
vi.mock('@/platform/network')

const column = (columncode: string, columntype: string, also: Partial<BillColumn> = {}) => ({
  columncode,
  columnname: `${columncode}栏`,
  columntype,
  isrd: '0',
  isblank: '0',
  ishidden: '0',
  ...also,
})

const bill = (query: BillQuery, nodetype = '2', data: BillColumn[] = []): OpenBill => ({
  billno: 'B7',
  processid: 'P1',
  title: '漏水',
  owner: '陆玉珍',
  query: { key: '1', butShow: '1', ...query },
  step: { stepname: '现场', stepid: 'S3', bustype: '5', nodetype, data },
})

const posted = () =>
  JSON.parse((vi.mocked(postWorkflow).mock.lastCall![1] as { data: string }).data)

const decisions = () =>
  vi.mocked(postWorkflow).mock.calls.filter(([path]) => path === 'dealBill').length

/** The engine tells where a bill stands, but its answer to a decision is lost. */
const losesDecisions = () =>
  vi.mocked(postWorkflow).mockImplementation(async (path) => {
    if (path === 'dealBill') throw new RequestFailed({ errMsg: 'timeout' })
    return { code: 200 }
  })

const people = [{ 工号: 1006, 用户名: '刘大勇', 部门名称: '安装队' }]

beforeEach(() => {
  vi.resetAllMocks()
  storage.set('userno', '1001')
  storage.set('ltdno', '101')
  storage.remove('sentDecisions')
  const entries = ['E:东', 'W:西'].map((entry) => entry.split(':'))
  const area = entries.map(([pam, pav]) => ({ pan: 'area', pam, pav }))
  storage.set('dictionary', JSON.stringify([...area, { pan: 'user', pam: '1001', pav: '陈立国' }]))
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(prompt).mockResolvedValue('缺照片')
  vi.mocked(postWorkflow).mockImplementation(async (path, body) => {
    if (path === 'getNextAppuserByStepName') return { code: 200, data: people } as never
    if (path === 'getProcessListByBillno')
      return { code: 200, data: [{ stepname: '归档' }] } as never
    if (path !== 'getCascadeDataForNew') return { code: 200 }
    const { parentValue } = JSON.parse((body as { data: string }).data)
    return { code: 200, data: [{ code: `${parentValue}1`, info: `${parentValue}街` }] } as never
  })
})

describe('a decision about an open bill', () => {
  const columns = [
    column('a', 'text', { columnValue: 'null', defaultvalue: '5' }),
    column('b', 'text', { columnValue: '7', defaultvalue: '5' }),
    column('c', 'text', { columnValue: null }),
  ]
  const usual = {
    userno: '1001',
    billno: 'B7',
    processid: 'P1',
    bustype: '5',
    filename: '',
    columncode: '',
    dealuser: '1001',
    ltdno: '101',
    dealtype: '1',
  }

  it.each<[string, OpenBill, string, object]>([
    ['agrees', bill({}, '12', columns), '同意', { dealresult: '1', dealremark: '同意' }],
    ['refuses', bill({}, '12', columns), '不同意', { dealresult: '0', dealremark: '不同意' }],
    [
      'claims',
      bill({ taskCoupon: '3' }, '2', columns),
      '领取',
      { dealresult: '1', dealremark: '同意' },
    ],
    ['returns', bill({}, '2', columns), '退回', { dealresult: '2', dealremark: '退回缺照片' }],
  ])('%s', async (_name, open, button, decided) => {
    const { taps } = await person(() => decisionsInApp(open))
    await Promise.all([taps(button), taps(button)])
    expect(posted()).toEqual({ ...usual, ...decided, a: '5', b: '7' })
    expect(decisions()).toBe(1)
    expect(navigation.back).toHaveBeenCalledTimes(1)
  })

  it.each(['同意', '不同意'])(
    'asks about %s by name: the other key stands beside it',
    async (key) => {
      vi.mocked(confirm).mockResolvedValue(false)
      const { taps } = await person(() => decisionsInApp(bill({}, '12', columns)))
      await taps(key)
      expect(confirm).toHaveBeenCalledExactlyOnceWith({ title: '提示', content: `确定${key}？` })
      expect(decisions()).toBe(0)
    },
  )

  it('assigns to people, forwards to a step, and returns plainly', async () => {
    const dispatch = await person(() => decisionsInApp(bill({}, '3')))
    await dispatch.taps('分派')
    expect(toast).toHaveBeenLastCalledWith('请选择分派人员')
    await dispatch.enters({ 分派给: '刘大勇(安装队)' })
    await dispatch.taps('分派')
    const assigned = { dealresult: '8', dealremark: '分派', dealuser: '1006' }
    expect(posted()).toEqual({ ...usual, ...assigned })

    const query = { billno: 'B7', processid: 'P1', flowcode: 'F' }
    const forward = await person(() => forwardInApp(query))
    await forward.enters({ 转发节点: '归档', 转发人员: '刘大勇(安装队)' })
    await forward.taps('确定')
    const forwarded = { dealresult: '3', dealremark: '转发', dealuser: '1006', bustype: '1' }
    expect(posted()).toEqual({ ...usual, ...forwarded, stepname: '归档' })

    const done = await person(() => decisionsWhenDone(bill({ butShow: '1' }, '2', columns)))
    await done.taps('驳回')
    expect(posted()).toEqual({ ...usual, dealresult: '2', dealremark: '退回' })
  })

  it('that comes too late leaves the bill open', async () => {
    vi.mocked(postWorkflow).mockResolvedValue({ code: 500, msg: '已被处理' })
    const { taps } = await person(() => decisionsInApp(bill({ taskCoupon: '3' })))
    await taps('领取')
    expect(toast).toHaveBeenLastCalledWith('该任务已被领取', { icon: 'fail' })
    expect(navigation.back).not.toHaveBeenCalled()
  })

  it.each([
    ['his own', '陈立国', '同意!'],
    ["a colleague's", '刘大勇', '该单据已被处理'],
  ])('that the engine has already is %s', async (_whose, dealname, words) => {
    storage.set('username', '陈立国')
    const open = bill({}, '12')
    const done = { stepname: '现场', statusname: '已完成', dealresult: '1', dealremark: '同意' }
    vi.mocked(postWorkflow).mockImplementation(async (path) =>
      path === 'dealBill'
        ? { code: 500, msg: '该单据已被处理' }
        : ({ success: true, data: [{ ...done, dealname }] } as never),
    )
    const { taps } = await person(() => decisionsInApp(open))
    await taps('同意')
    expect(vi.mocked(toast).mock.lastCall![0]).toBe(words)
  })

  describe('that got no answer', () => {
    const open = bill({ taskCoupon: '3' }, '2')
    /** The engine has done the first decision, and the bill is at `at` now. */
    const moved = (at: string) => {
      const done = { stepname: '现场', statusname: '已完成', dealname: '陈立国' }
      const data = [done, { stepname: at, statusname: '未完成', dealname: '陈立国' }]
      vi.mocked(postWorkflow).mockResolvedValue({ success: 1, data })
    }

    beforeEach(async () => {
      storage.set('username', '陈立国')
      losesDecisions()
      await (await person(() => decisionsInApp(open))).taps('领取')
    })

    it.each([
      ["is not made for the user's next step", '审核', '领取', 1, '同意!'],
      ['is made again at its own step', '现场', '领取', 2, '同意!'],
      [
        'counts, whatever he wants now',
        '审核',
        '退回',
        1,
        '该单据已被处理，以您上次提交的内容为准',
      ],
    ])('%s', async (_, at, button, times, words) => {
      moved(at)
      const { taps } = await person(() => decisionsInApp(open))
      await taps(button)
      expect(vi.mocked(toast).mock.lastCall![0]).toBe(words)
      expect(decisions()).toBe(times)
    })
  })

  it.each([
    ['has arrived', 'stepname', '现场', '陈立国', '审核', '上次的提交已成功'],
    ['has arrived, by a list', 'currentstep', '现场', '陈立国', '审核', '上次的提交已成功'],
    ["came after somebody else's", 'stepname', '现场', '刘大勇', '审核', '该单据已被处理'],
    ['is about an older step', 'stepname', '受理', '陈立国', '审核', '该单据已被处理'],
    ['has still to be made', 'stepname', '现场', '陈立国', '现场', undefined],
    ['is over for who sees the next one', 'stepname', '审核', '陈立国', '审核', undefined],
  ])('that got no answer %s: a form that opens then says so', async (...told) => {
    const [, from, seen, dealname, at, words] = told
    storage.set('username', '陈立国')
    losesDecisions()
    await (await person(() => decisionsInApp(bill({}, '12')))).taps('同意')
    const flow = [
      { stepname: '现场', dealname, statusname: '已完成' },
      { stepname: at, statusname: '未完成' },
    ]
    vi.mocked(postWorkflow).mockImplementation(async (path) => {
      const data = path === 'getTaskDetail' ? [{ stepname: at, data: [] }] : flow
      return { code: 200, success: 1, data } as never
    })
    vi.mocked(toast).mockClear()
    const leave = vi.fn()
    const query = { billno: 'B7', showd: '1', [from]: seen }
    const opened = await openAtStep(query, async () => {}, leave)
    expect(opened?.step.stepname).toBe(words ? undefined : at)
    expect(vi.mocked(toast).mock.lastCall?.[0]).toBe(words)
    expect(leave).toHaveBeenCalledTimes(words ? 1 : 0)
  })

  it('is none for the next step from a page that still shows the last one', async () => {
    storage.set('username', '陈立国')
    const { taps } = await person(() => decisionsInApp(bill({}, '2')))
    await taps('退回')
    const data = [{ stepname: '派工', statusname: '未完成' }]
    vi.mocked(postWorkflow).mockClear().mockResolvedValue({ success: 1, data })
    await (await person(() => decisionsInApp(bill({}, '12')))).taps('同意')
    expect(decisions()).toBe(0)
    expect(toast).toHaveBeenLastCalledWith('该单据已被处理', { icon: 'fail' })
  })

  it.each([
    ['同意', () => decisionsInApp(bill({}, '12')), '网络错误，请检查网络后重试'],
    ['提交', () => billForm({ ...bill({}), billno: 'B8' }, inApp), '提交失败，请检查网络后重试'],
  ])('that nobody answers says so: %s', async (button, open, words) => {
    vi.mocked(postWorkflow).mockRejectedValue(new RequestFailed({ errMsg: 'timeout' }))
    const { taps } = await person<object>(open as () => Form<object>)
    await taps(button)
    expect(toast).toHaveBeenLastCalledWith(words, { icon: 'fail' })
  })
})

it('finds bills in progress by the days on which they were taken in', async () => {
  const days = ['2026-12-30', '2026-12-31', '2027-01-01', '2027-01-02']
  const data = days.map((day) => ({ 受理时间: `${day} 08:00` }))
  vi.mocked(postWorkflow).mockResolvedValue({ code: 200, data })
  const found = async (searched: object) => {
    const { rows } = await billProgress.load({ page: 1, size: 20, tab: 0, searched })
    return rows?.map(({ 受理时间 }) => `${受理时间}`.slice(0, 10))
  }
  expect(await found({ since: days[1], until: days[2] })).toEqual(days.slice(1, 3))
  expect(await found({ until: days[0] })).toEqual(days.slice(0, 1))
  expect(await found({})).toEqual(days)
})

it('offers those who may take a bill next though one has no number, or an earlier version kept them', async () => {
  const found = [...people, { 工号: null, 用户名: '新员工' }, { 用户名: '外包' }]
  vi.mocked(postWorkflow).mockResolvedValue({ code: 200, data: found })
  expect((await nextPeople(bill({}))).map(({ value }) => value)).toEqual(['1006', '', ''])
  storage.set('assignee', [{ text: '刘大勇', value: '1006' }])
  expect(peopleNamed(handedPeople(), '')).toMatchObject([{ value: '1006' }])
})

it('hands over the bill that was opened last, however late an earlier one arrives', async () => {
  const step = (stepname: string) => ({ stepname }) as BillStep
  const hand = handOverLatest('subDataList')
  let arrive = (_step: BillStep) => {}
  const left = hand(new Promise<BillStep>((resolve) => (arrive = resolve)))
  await hand(Promise.resolve(step('换表')))
  arrive(step('派工'))
  expect(await left).toEqual(step('派工'))
  expect(handedOver('subDataList')).toEqual(step('换表'))
})

describe('a column becomes a field', () => {
  it.each<[string, Partial<BillColumn>, object, string]>([
    ['text', { columnValue: 'x' }, { kind: 'text' }, 'x'],
    ['longtext', { defaultvalue: 'y' }, { kind: 'text' }, 'y'],
    ['textbutton', {}, { kind: 'text' }, ''],
    ['text', { columnname: '新表表身号' }, { kind: 'text', aid: { icon: 'scan' } }, ''],
    ['number', { columnValue: 'DN20-A' }, { kind: 'text', numeric: true }, 'DN20-A'],
    ['phone', {}, { kind: 'phone' }, ''],
    ['email', {}, { kind: 'text' }, ''],
    ['date', { columnValue: '2026-05-01' }, { kind: 'date' }, '2026-05-01'],
    ['date', { isrd: '1' }, { kind: 'date' }, ''],
    ['dates', { columnValue: '2026-05-01 08:00' }, { time: true }, '2026-05-01 08:00'],
    ['select', { datarule: 'area', defaultvalue: 'W' }, { kind: 'choice' }, 'W'],
    ['select', { datarule: 'user', columnValue: '1002' }, { kind: 'choice' }, '1001'],
    ['select', { datarule: 'user', columnValue: '1002', isrd: '1' }, { kind: 'choice' }, '1002'],
    ['dbleselect', { datarule: 'area', columnValue: 'E,W' }, { kind: 'choices' }, 'E,W'],
    ['cascade', { datarule: 'area-street', columnValue: 'E1' }, { kind: 'choice' }, 'E1'],
    ['textarea', {}, { kind: 'longText', maxLength: 200 }, ''],
    ['photo', {}, { kind: 'photos' }, ''],
    ['file', { columnValue: 'F1,F2' }, { kind: 'photos' }, 'F1,F2'],
  ])('%s %j', (columntype, also, field, first) => {
    const one = column('x', columntype, also)
    expect(fieldOf(one, bill({}, '2', [one]))).toMatchObject(field)
    expect(code(firstAnswer(one))).toBe(first)
  })

  it('an empty date is today, but stays empty in a bill that waits on the phone', async () => {
    const opened = (showd: string) => billForm(bill({ showd }, '2', [column('x', 'date')]), inApp)
    expect(opened('1').values.x).toMatch(/^\d{4}-/)
    expect(opened('2').values.x).toBe('')
  })

  it('a new bill begins with what the engine proposes, and nothing else', () => {
    const clerk = column('clerk', 'select', { datarule: 'user', columnValue: '1002' })
    const { values } = billForm(bill({}, '2', [column('x', 'date'), clerk]), newBill('HB'))
    expect([values.x, code(values.clerk)]).toEqual(['', '1002'])
  })
})

describe('what was handed in with a bill', () => {
  const files = [{ name: '', data: ['F1', 'F2'].map((fileid) => ({ fileid, filename: fileid })) }]
  const photos = (also: Partial<BillColumn>) => column('pic', 'photo', { fileData: files, ...also })
  it.each<[string, BillColumn, boolean, string[]]>([
    ['is shown', photos({ isrd: '1' }), true, ['F1', 'F2']],
    ['is shown though the form takes more', photos({}), true, ['F1', 'F2']],
    ['is not shown twice', photos({ columnValue: 'F2' }), true, ['F1']],
    ['is shown whole to who only looks', photos({ columnValue: 'F2' }), false, ['F1', 'F2']],
    ['stays hidden', photos({ ishidden: '1' }), true, []],
  ])('%s', (_name, one, works, shown) => {
    const found = attachments([one], works).flatMap(({ files }) => files)
    expect(found.map(({ name }) => name)).toEqual(shown)
  })

  it('stands under the names of its groups', () => {
    const group = (name: string, fileid: string) => ({ name, data: [{ fileid, filename: fileid }] })
    const empty = { name: '验收', data: '' } as const
    const fileData = [group('施工前', 'F1'), group('施工后', 'F2'), empty, group('施工前', 'F3')]
    const found = attachments([photos({ fileData, columnname: '照片' })], false)
    expect(found.map(({ label, files }) => [label, files.length])).toEqual([
      ['照片 施工前', 2],
      ['照片 施工后', 1],
    ])
  })
})

it.each([
  ['已完成', '1', 'done'],
  ['已完成', '2', 'back'],
  ['已完成', 0, 'back'],
  ['未完成', null, 'now'],
])('a step that is %s with result %s counts as %s', (statusname, dealresult, state) =>
  expect(entryState({ stepname: '审批', statusname, dealresult: dealresult as string })).toBe(
    state,
  ),
)

describe('a form of the engine', () => {
  const columns = [
    column('no', 'text', { isblank: '1' }),
    column('area', 'select', { datarule: 'area' }),
    column('street', 'cascade', { datarule: 'area-street', isblank: '1' }),
    column('note', 'text', { columnValue: '旧', defaultvalue: '旧' }),
    column('mail', 'email', { isblank: '1' }),
    column('mobile', 'phone', { isblank: '1' }),
    column('old', 'text', { isrd: '1', columnValue: '12' }),
    column('hidden', 'text', { ishidden: '1', defaultvalue: 'h' }),
    column('table', 'form'),
  ]

  it('says what is wrong at its place and sends what it shows', async () => {
    const { enters, taps, complaints } = await person(() =>
      billForm(bill({}, '2', columns), onTheWeb),
    )
    await enters({ area栏: '东' })
    await enters({ street栏: 'E街' })
    await enters({ area栏: '西', mail栏: 'a@b' })
    await taps('提交')
    expect(Object.fromEntries(complaints.value)).toEqual({
      no: 'no栏不能为空',
      street: 'street栏不能为空',
      mail: '邮箱格式不正确',
      mobile: 'mobile栏不能为空',
    })
    await enters({ no栏: '77', street栏: 'W街', note栏: '', mail栏: 'a@b.cn', mobile栏: '1390' })
    await taps('提交')
    expect(Object.fromEntries(complaints.value)).toEqual({ mobile: '手机号格式不正确' })
    await enters({ mobile栏: '13900001234' })
    await taps('提交')
    expect(posted()).toEqual({
      no: '77',
      area: 'W',
      street: 'W1',
      note: '',
      mail: 'a@b.cn',
      mobile: '13900001234',
      old: '12',
      hidden: 'h',
      userno: '1001',
      ltdno: '101',
      billno: 'B7',
      processid: 'P1',
      bustype: '5',
      dealresult: '1',
      dealremark: '同意,缺照片',
      dealuser: '1001',
      dealtype: '1',
      columncode: '2',
      columnname: '',
      fieldids: '',
    })
  })

  it('offers what hangs on a column that can only be read', async () => {
    const area = column('area', 'select', { datarule: 'area', isrd: '1', columnValue: 'W' })
    const { enters, values } = await person(() =>
      billForm(bill({}, '2', [area, columns[2]]), onTheWeb),
    )
    await enters({ street栏: 'W街' })
    expect(code(values.value.street)).toBe('W1')
  })

  it("names what only the customer's record can mend, and needs a flow", async () => {
    const missing = column('owner', 'text', { isrd: '1', isblank: '1' })
    const { taps } = await person(() => billForm(bill({}, '2', [missing]), newBill('HB')))
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('客户档案缺少owner栏，请先补全档案')
    await expect(newBillForm({ title: '换表' })).rejects.toThrow('请先从列表选择单据')
    expect(postWorkflow).not.toHaveBeenCalled()
  })

  it.each([
    ['looked up', { userClientId: '0101' }],
    ['told with the columns', { cardno: '0101' }],
  ])('sends another customer without the name that was %s', async (_how, query) => {
    const known: Record<string, string> = { cardno: '0101', owner: '许望舒', phone: '138' }
    vi.mocked(postWorkflow).mockImplementation(async (path, body) => {
      if (path !== 'getGridInfo') return { code: 200, data: known }
      const told = (body as { cardno: string }).cardno ? known : {}
      const data = ['cardno', 'owner', 'phone', 'why'].map((each) => ({
        ...column(each, 'text'),
        columnvalue: told[each],
      }))
      return { code: 200, data: { data } } as never
    })
    const { enters, taps } = await person(() => newBillForm({ flowcode: 'HB', ...query }))
    await enters({ phone栏: '139', why栏: '漏水', cardno栏: '0102' })
    await taps('提交')
    expect(posted()).toMatchObject({ cardno: '0102', owner: '', phone: '139', why: '漏水' })
  })

  it('rests for a while after it was sent, and only saves a design', async () => {
    vi.useFakeTimers()
    vi.mocked(postWorkflow).mockResolvedValue({ code: 500, msg: '忙' })
    const open = { ...bill({}), billno: 'B9' }
    const { taps } = await person(() => billForm(open, inApp))
    await taps('提交')
    // Also in the form of its next step.
    const next = { ...open, step: { ...open.step, stepname: '回访' } }
    const again = await person(() => billForm(next, inApp))
    await again.taps('30 提交')
    expect(decisions()).toBe(1)
    vi.advanceTimersByTime(30_000)
    expect(again.form.value!.actions[0].text).toBe('提交')
    vi.useRealTimers()

    const design = { ...bill({}), billno: 'B9' }
    design.step.stepname = '查勘设计'
    const { taps: tapsDesign } = await person(() => billForm(design, inApp))
    await tapsDesign('保存')
    expect(posted()).toMatchObject({ dealtype: '2', dealuser: '', bustype: '1' })
  })

  it('never rests after what could not leave the phone', async () => {
    vi.mocked(networkType).mockReturnValue('none')
    vi.mocked(postWorkflow).mockRejectedValue(new RequestFailed({}))
    const { form, taps } = await person(() => billForm({ ...bill({}), billno: 'B10' }, inApp))
    await taps('提交')
    expect(form.value!.actions[0].text).toBe('提交')
  })

  it.each([
    ['says before how many households nobody has built', { totalcount: 7 }, '\n还有7户未施工'],
    ['says nothing of them once all are built', { totalcount: 0 }, ''],
    ['goes on without a word of them where the engine tells nothing', undefined, ''],
  ])('%s', async (_, households, line) => {
    vi.mocked(postWorkflow).mockImplementation(async (path) => {
      if (path === 'getAPPForm') return { success: 'true', data: [{}] } as never
      if (path !== 'getProjectList') return { code: 200 }
      if (!households) throw new RequestFailed({ errMsg: 'timeout' })
      return { success: true, data: [{}], ...households } as never
    })
    const open = { ...bill({ showd: '1' }), billno: `households ${households?.totalcount}` }
    const { taps } = await person(() => billForm(open, inApp))
    await taps('提交')
    const content = `是否提交发送到下一个节点！${line}`
    expect(confirm).toHaveBeenLastCalledWith({ title: '提示', content })
    expect(decisions()).toBe(1)
  })

  it('begins a bill, with pictures though no column asks for any', async () => {
    const { enters, taps, values } = await person(() =>
      billForm(bill({}, '2', columns.slice(3, 4)), newBill('HB')),
    )
    await enters({ note栏: '新' })
    values.value['.photos'] = [{ path: '', name: 'F1', state: 'sent' }]
    await taps('提交')
    expect(posted()).toEqual({
      note: '新',
      userno: '1001',
      flowcode: 'HB',
      appuserno: '1001',
      bustype: '1',
      clientid: 'PC',
      key: 'PC',
      ltdno: '101',
      columnname: '',
      fieldids: 'F1',
    })
    expect(navigation.back).toHaveBeenCalledWith(2)
  })
})
