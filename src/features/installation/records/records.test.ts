import { beforeEach, expect, it, test, vi } from 'vitest'
import { getProcessRecords, saveProcessRecord, type ProcessRecord } from '@/api/processRecords'
import { person } from '@/engines/forms/person.fake'
import { confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import {
  acceptanceRecords,
  approvalRecords,
  companyRecords,
  constructionRecords,
  surveyRecords,
  type RecordKind,
} from './recordKinds'
import { recordForm } from './recordForm'
import { recordList } from './recordList'

vi.mock('@/api/processRecords')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const bill = { billno: 'B1', processid: 'P1', workno: 'W1' }
const today = '2027-01-05'

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers({ now: new Date(`${today}T09:00:00`), toFake: ['Date'] })
  storage.set('userno', '1001')
  storage.set('username', '陈立国')
  const captions = ['查勘人员', '查勘内容', '查勘结论', '用水类别', '水表口径']
  const kinds = [
    'deptcombox',
    'user',
    'checkitem',
    'checkresult',
    'unituser',
    'bookman',
    'corsituat',
  ]
  const entries = [
    ...captions.map((xm) => ({ xm, pan: `of ${xm}`, pam: '7', pav: `${xm}七` })),
    ...kinds.map((pan) => ({ xm: `of ${pan}`, pan, pam: '7', pav: `${pan}七` })),
  ]
  storage.set('dictionary', JSON.stringify(entries))
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(saveProcessRecord).mockResolvedValue({ msg: '保存成功' })
})

const sent = () => vi.mocked(saveProcessRecord).mock.lastCall!

test.each<[RecordKind, Record<string, string>, object]>([
  [
    surveyRecords,
    { 查勘项目: '查勘内容七', 查勘结论: '查勘结论七' },
    { ...bill, pblman: '1001', pblitem: '7', pblresult: '7', pbldate: today, recordid: '' },
  ],
  [
    approvalRecords,
    { 用水类别: '用水类别七', 水表口径: '水表口径七' },
    {
      billno: 'B1',
      processid: 'P1',
      insnum: '',
      watertype: '7',
      caliber: '7',
      mdid: '',
      factory: '',
      metertype: '',
      model: '',
    },
  ],
  [
    acceptanceRecords,
    { 验收部门: 'deptcombox七', 验收项目: 'checkitem七', 验收结论: 'checkresult七' },
    {
      ...bill,
      checkdept: '7',
      checkman: '1001',
      checkdate: today,
      checkitem: '7',
      checkresult: '7',
      recordid: '',
    },
  ],
  [
    constructionRecords,
    { 施工单位: 'unituser七', 总数量: '12' },
    {
      ...bill,
      projgroup: '7',
      builder: '1001',
      caliberinfo: '12',
      installid: '',
      insdatebegin: today,
      insdateend: today,
    },
  ],
  [
    companyRecords,
    { 施工单位: 'unituser七' },
    {
      ...bill,
      bookman: '1001',
      unituser: '7',
      contractnumber: '',
      corsituat: '',
      operatetime: today,
      unitid: '',
    },
  ],
])(
  'a new record is sent once all that it needs is there: $title',
  async (kind, answers, packet) => {
    const { taps, enters } = await person(() => recordForm(kind, bill))
    await taps('保存')
    expect(saveProcessRecord).not.toHaveBeenCalled()
    await enters(answers)
    await taps('保存')
    const type = kind === approvalRecords ? '' : 'json'
    expect(sent()).toEqual([kind.save, { ...packet, remark: '' }, type])
  },
)

it('a record is opened from its list with all that it holds', async () => {
  const record: ProcessRecord = {
    编号: 'R5',
    查勘人员: '1002',
    查勘内容: '7',
    查勘结论: '8',
    备注: '近路口',
    查勘日期: '2026-12-01 00:00:00',
    进度编号: 'W1',
  }
  vi.mocked(getProcessRecords).mockResolvedValue([record])
  const list = recordList(surveyRecords, bill)
  const { rows } = await list.load({ page: 1, size: Infinity, tab: 0 })
  expect(rows).toEqual([record])
  expect(list.card!(record, 0).lines).toEqual([
    { label: '查勘项目：', value: '查勘内容七' },
    { label: '查勘结论：', value: '' },
    { label: '编号：', value: 'R5' },
    { label: '进度编号：', value: 'W1' },
  ])

  const { query, hands } = list.opens!(record, 0)!
  for (const [key, value] of Object.entries(hands!)) storage.set(key, value)
  const { taps } = await person(() => recordForm(surveyRecords, query as typeof bill))
  await taps('保存')
  expect(sent()[1]).toEqual({
    ...bill,
    pblman: '1002',
    pblitem: '7',
    pblresult: '8',
    pbldate: '2026-12-01',
    remark: '近路口',
    recordid: 'R5',
  })
  await list.load({ page: 1, size: Infinity, tab: 0 })
  expect(storage.get('surveyInfor')).toBeUndefined()
})

it('a meter approval goes back whole, but not with a calibre that has no name', async () => {
  storage.set('approval', { 编号: 'M1', 用水类别: '7', 口径: '99', 水表厂家: '3', 水表型号: '4' })
  const { taps, enters } = await person(() =>
    recordForm(approvalRecords, { ...bill, mdidType: 'yes' }),
  )
  await taps('保存')
  expect(toast).toHaveBeenLastCalledWith('请添加新表口径')
  await enters({ 水表口径: '水表口径七' })
  await taps('保存')
  expect(sent()[1]).toMatchObject({ mdid: 'M1', factory: '3', model: '4', caliber: '7' })
})
