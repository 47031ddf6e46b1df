import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import type { BillRow } from '@/api/billLists'
import type { HouseholdRecord } from '@/api/households'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import type { CardContent } from '@/engines/lists'
import { postWorkflow } from '@/http/mis'
import { RequestFailed } from '@/http/failure'
import { alert, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { refreshed } from '../bill/refresh'
import { billCard } from '../lists/billCard'
import { households } from './billOutboxes'
import { keepAndSend } from './keepAndSend'
import { keptBills } from './keptBills'
import { downloadBills } from './mirror'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))
vi.mock('@/platform/dialogs')

const bill = (no: number, also: BillRow = {}): BillRow => ({
  单据编号: `B${no}`,
  处理编号: `P${no}`,
  当前节点: '施工',
  标题: `第${no}个`,
  流程类型: '2',
  节点类型: '2',
  ...also,
})
const all = Array.from({ length: 65 }, (_, at) => bill(at + 1))

/** What the engine has, and what it can't tell now. */
let listed: BillRow[]
let broken: string
/** Why it takes no decision. */
let refusal: string
let installed: HouseholdRecord[]
/** The most that it gives at once, and when it stops answering. */
let engine: { size: number; pages: number }
/** What happens while its first answer to such a request is on its way. */
let meanwhile: { path: string; happens: () => unknown }

beforeEach(async () => {
  vi.resetAllMocks()
  storage.set('userno', '1001')
  listed = all
  broken = refusal = ''
  installed = Array.from({ length: 120 }, (_, at) => ({ 客户编号: at }))
  engine = { size: Infinity, pages: Infinity }
  meanwhile = { path: '', happens() {} }
  storage.remove('sentDecisions')
  await newPhone()
  const answer = async (path: string, sent: unknown) => {
    const body = sent as { billno: string; page: number; pagenum: number; data: string }
    if (path === 'getSelfUserTask') {
      if (body.page > engine.pages) throw new RequestFailed({})
      const size = Math.min(body.pagenum, engine.size)
      const data = listed.slice((body.page - 1) * size, body.page * size)
      return { code: 200, data, totalcount: listed.length } as never
    }
    if (path === 'getTaskDetail') {
      if (body.billno === broken) throw new RequestFailed({})
      return { code: 200, data: [{ stepname: '施工', of: body.billno }] } as never
    }
    if (path === 'dealBill') return { code: refusal ? 500 : 200, msg: refusal } as never
    if (path === 'batchUpdateProjectData') return { success: true } as never
    const { billno, page } = JSON.parse(body.data)
    const households = billno === 'B1' ? installed : []
    return {
      success: true,
      data: households.slice((page - 1) * 100, page * 100),
      totalcount: households.length,
    } as never
  }
  vi.mocked(postWorkflow).mockImplementation(async (path, sent) => {
    const reply = await answer(path, sent)
    const { happens } = meanwhile
    if (path !== meanwhile.path) return reply
    meanwhile.path = ''
    await happens()
    return reply
  })
})

const count = async (rows: string) =>
  (await selectSql<{ count: number }>(`select count(*) count from ${rows}`))[0].count
const whole = 'tb_sys_data where paramdata is not null'

it('brings all bills with all of their households', async () => {
  await downloadBills()
  expect(toast).not.toHaveBeenCalled()
  expect(await count(whole)).toBe(65)
  expect(await count('tb_data_list')).toBe(120)
})

it('says how many did not come, and brings those alone when asked for what is new', async () => {
  broken = 'B40'
  await downloadBills()
  expect(toast).toHaveBeenCalledWith('1个待办未下载到手机，请刷新重试', { icon: 'fail' })
  expect(await count('tb_sys_data')).toBe(65)
  expect(await count(whole)).toBe(64)
  broken = ''
  vi.mocked(postWorkflow).mockClear()
  await downloadBills({}, { onlyNew: true })
  const details = vi.mocked(postWorkflow).mock.calls.filter(([path]) => path === 'getTaskDetail')
  expect(details).toHaveLength(1)
})

it.each([
  ['breaks off', { pages: 1 }, 35],
  ['gives fewer than there are', { size: 20, pages: 2 }, 25],
])('says how many are missing when the list %s', async (_, limits, missing) => {
  Object.assign(engine, limits)
  await downloadBills()
  const told = `${missing}个待办未下载到手机，请刷新重试`
  expect(toast).toHaveBeenCalledWith(told, { icon: 'fail' })
})

it('a refused decision gives way once its bill has moved on, and is called void', async () => {
  await downloadBills()
  const refused = `finished = 0, uparams = '{}', answers = '{}', refusal = '缺少照片'`
  await updateSql(`update tb_sys_data set ${refused} where billno in ('B1', 'B2', 'B3', 'B4')`)
  const photo = { billno: 'B2', cardno: '0', userno: '1001', columncode: 'pic' }
  await onPhone('pht_record_billno', { ...photo, isupload: 1 }, { ...photo, isupload: 0 })

  // The last one has come back to its step meanwhile.
  listed = [bill(1), bill(2, { 当前节点: '验收', 处理编号: 'P2b' }), bill(4, { 处理编号: 'P4b' })]
  await downloadBills()
  const rows = `select billno, processid, stepname, refusal from tb_sys_data order by billno`
  expect((await selectSql(rows)).map((row) => Object.values(row).join(' '))).toEqual([
    'B1 P1 施工 缺少照片',
    'B2 P2b 验收 ',
    'B4 P4b 施工 缺少照片',
  ])
  expect(await count(whole)).toBe(3)
  expect(alert).toHaveBeenCalledWith(expect.objectContaining({ content: '第2个、第3个' }))
  // What waits goes to the server still, but into no field of the next step.
  expect(await selectSql('select isupload, columncode from pht_record_billno')).toEqual([
    { isupload: '0', columncode: null },
  ])
})

it.each([0, 1])(
  'a decision has the number of its step, which may be newer than the phone knew. Another waited: %i',
  async (finished) => {
    listed = [bill(1)]
    await downloadBills()
    await updateSql(`update tb_sys_data set finished = ${finished}, uparams = '{}'`)
    refusal = '缺少照片'
    const key = { billno: 'B1', processid: 'P1b' }
    const open = { ...key, title: '第1个', step: { stepname: '施工' } }
    await expect(keepAndSend(open, key as never, {})).rejects.toThrow(refusal)
    expect(await selectSql('select processid from tb_sys_data')).toEqual([{ processid: 'P1b' }])
  },
)

it('a refused decision stays though the list names its step otherwise than the bill', async () => {
  listed = [bill(1, { 当前节点: '现场施工' })]
  await downloadBills()
  const refused = `stepname = '施工', uparams = '{}', answers = '{}', refusal = '缺少照片'`
  await updateSql(`update tb_sys_data set ${refused}`)
  await downloadBills()
  expect(await count(`tb_sys_data where refusal = '缺少照片'`)).toBe(1)
  expect(alert).not.toHaveBeenCalled()
})

it.each([
  ['while the pages of the list come', 'getSelfUserTask', []],
  ['while another comes', 'getSelfUserTask', [bill(66)]],
  ['while their contents come', 'getTaskDetail', []],
])('a bill that leaves %s takes no other off the phone', async (_, path, comes) => {
  await downloadBills()
  const refused = `uparams = '{}', answers = '{"note":"两小时的活"}', refusal = '缺少照片'`
  await updateSql(`update tb_sys_data set ${refused} where billno = 'B31'`)
  const photo = { billno: 'B32', cardno: '0', userno: '1001', isupload: '1' }
  await onPhone('pht_record_billno', photo)
  const others = all.filter(({ 单据编号 }) => 单据编号 !== 'B3')
  meanwhile = { path, happens: () => (listed = [...others, ...comes]) }
  await downloadBills()
  expect(await count(`tb_sys_data where billno = 'B31' and refusal = '缺少照片'`)).toBe(1)
  expect(await count('pht_record_billno')).toBe(1)
  expect([vi.mocked(alert).mock.calls, vi.mocked(toast).mock.calls]).toEqual([[], []])
})

it('what one listing lacks stays where nobody answers a second question', async () => {
  await downloadBills()
  listed = []
  meanwhile = { path: 'getSelfUserTask', happens: () => (engine.pages = 0) }
  await downloadBills()
  expect(await count(whole)).toBe(65)
})

it('what was sent while an older answer was on its way stays sent', async () => {
  installed = [{ 客户编号: 'K1' }]
  await downloadBills()
  const step = { stepname: '施工' }
  meanwhile = {
    path: 'getSelfUserTask',
    async happens() {
      listed = all.slice(0, 64)
      const key = { billno: 'B65', processid: 'P65' }
      expect(await keepAndSend({ ...key, title: '第65个', step }, key, {})).toBe('')
    },
  }
  await downloadBills()
  expect(await count(`tb_sys_data where billno = 'B65'`)).toBe(0)

  await updateSql(`update tb_data_list set finished = 1, uparams = '{}'`)
  meanwhile = {
    path: 'getProjectList',
    async happens() {
      installed = []
      expect(await households.send()).toMatchObject({ taken: 1 })
    },
  }
  await downloadBills()
  expect(await count('tb_data_list where finished = 1 and isupload = 1')).toBe(1)
})

it.each([0, 1])(
  'an open bill follows its next step, one that was decided stays: %i',
  async (done) => {
    await downloadBills()
    await updateSql(`update tb_sys_data set finished = ${done} where billno = 'B1'`)
    listed = [bill(1, { 当前节点: '验收', 处理编号: 'P1b' })]
    const now = await refreshed({ billno: 'B1', processid: 'P1', showd: '2' })
    expect(now).toMatchObject({ billno: 'B1', processid: done ? 'P1' : 'P1b' })
    listed = []
    expect(await refreshed({ billno: 'B1', showd: '2' })).toBe(undefined)
    expect(await count(`tb_sys_data where billno = 'B1'`)).toBe(done)
  },
)

it('who takes the phone in the middle of a download gets his own bills', async () => {
  void downloadBills()
  storage.set('userno', '1002')
  await downloadBills()
  expect(await count(`${whole} and userno = '1002'`)).toBe(65)
})

it.each([
  ['all bills', false],
  ['only new ones', true],
])('who asks for all while %s come gets each once', async (_, onlyNew) => {
  await downloadBills()
  vi.mocked(postWorkflow).mockClear()
  void downloadBills({}, { onlyNew })
  await downloadBills()
  const asked = vi.mocked(postWorkflow).mock.calls.filter(([path]) => path === 'getTaskDetail')
  expect(asked).toHaveLength(65)
})

it('follows the engine, but for unsent work and for what a colleague has', async () => {
  await downloadBills()
  const done = { userno: '1001', finished: 1, isupload: 0, uparams: 'mine' }
  await updateSql(`update tb_sys_data set finished = 1, uparams = 'mine' where billno = 'B1'`)
  await updateSql(`update tb_sys_data set finished = 1, uparams = 'mine' where billno = 'B2'`)
  await updateSql(`update tb_data_list set finished = 1, uparams = 'mine' where clientno = '7'`)
  await onPhone('tb_sys_data', { ...done, billno: 'B3', userno: '1002', finished: 0 })
  await onPhone('pht_record_billno', { billno: 'B5', userno: '1001', isupload: 0, cardno: '0' })

  listed = [bill(1, { 标题: '新' }), bill(4, { 标题: '新', 当前节点: '验收' })]
  await downloadBills()
  const rows = `select billno, title, userno from tb_sys_data order by rowid`
  const kept = (await selectSql(rows)).map((row) => Object.values(row).join(' '))
  expect(kept).toEqual(['B1 第1个 1001', 'B2 第2个 1001', 'B4 新 1001', 'B3  1002'])
  expect(await count('pht_record_billno')).toBe(1)
  expect(await count('tb_data_list')).toBe(120)
  expect(await count(`tb_data_list where uparams = 'mine'`)).toBe(1)
})

it('a household that is to be built again begins without the photos of the rejected work', async () => {
  await downloadBills()
  const photo = { billno: 'B1', userno: '1001', isupload: '1' }
  await onPhone(
    'pht_record_billno',
    ...['7', '8', '9'].map((cardno) => ({ ...photo, cardno, iname: cardno })),
  )
  const built = 'update tb_data_list set finished = 1'
  await updateSql(`${built}, isupload = 1 where clientno = '7'`)
  await updateSql(`${built} where clientno = '8'`)
  await downloadBills()
  expect(await selectSql('select iname from pht_record_billno')).toEqual([
    { iname: '8' },
    { iname: '9' },
  ])
})

it('new customers are told apart without a number, also once they have got one', async () => {
  const neighbour = (户号: string, 客户编号?: string) => ({ 户号, 业主名称: '张三', 客户编号 })
  const open = async () =>
    (await selectSql('select cardno from tb_data_list where finished is 0')).map(
      ({ cardno }) => cardno,
    )
  installed = [neighbour('31'), neighbour('32'), neighbour('33')]
  await downloadBills()
  expect(await open()).toEqual(['31', '32', '33'])
  await updateSql(`update tb_data_list set finished = 1, uparams = 'mine' where cardno = '31'`)
  await downloadBills()
  expect(await open()).toEqual(['32', '33'])
  installed = [neighbour('31', 'K1'), neighbour('32', 'K2')]
  await downloadBills()
  expect(await open()).toEqual(['32'])
})

it('a bill bears the same marks on the phone as at the engine', async () => {
  thisArea.billlevel = true
  onTestFinished(() => void (thisArea.billlevel = false))
  listed = [
    bill(1, { 是否超时: '1', billlevel: 0 }),
    bill(2, { 是否预警: '9', billlevel: '3' }),
    bill(3, { 上一处理结果: '2' }),
    bill(4),
  ]
  const { load, card } = keptBills()
  await downloadBills()
  const { rows } = await load({ tab: 0, page: 1, size: 30 })
  const marks = ({ badge, tags }: CardContent) => [badge, tags]
  expect(rows?.map((row) => marks(card!(row, 0)))).toEqual(
    listed.map((bill) => marks(billCard(bill, {}))),
  )
  expect(card!(rows![0], 0).tags).toHaveLength(1)
})
