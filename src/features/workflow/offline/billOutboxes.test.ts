import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { uploadBillFile } from '@/api/billForms'
import { getSelfUserTask } from '@/api/billLists'
import {
  dealBill,
  getDealProcessInfo,
  getTaskDetail,
  undoProcesses,
  type BillStep,
} from '@/api/bills'
import { batchUpdateProjectData, getProjectList } from '@/api/households'
import { takeBillPhotoAway } from '@/common/photos'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { dropTable, selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import { leftBehind } from '@/engines/outbox'
import { Refused, RequestFailed } from '@/http/failure'
import { alert, confirm } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { openAtStep } from '../bill/openBill'
import { sendNow } from '../bill/sendNow'
import { takeBack } from '../bill/takeBack'
import { keepAndSend } from './keepAndSend'
import { keptDecision } from './keptBill'
import { followMoved } from './mirror'
import { households, isNeededByDecision, offlineWork, sendDecision } from './billOutboxes'
import { giveUpDecision, giveUpWaiting, waitingWork } from './waiting'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/platform/dialogs')
vi.mock('@/api/billForms')
vi.mock('@/api/billLists')
vi.mock('@/api/bills', async (original) => ({
  ...(await original<object>()),
  dealBill: vi.fn(),
  getDealProcessInfo: vi.fn(),
  getTaskDetail: vi.fn(),
  undoProcesses: vi.fn(),
}))
vi.mock('@/api/households')

const mine = { userno: '1001', isupload: 0 }
const photo = (billno: string, cardno: string, iname: string) => ({
  ...mine,
  billno,
  cardno,
  iname,
  ipath: iname,
  iaddpeople: cardno,
})
const household = (clientno: string, also = {}) => ({
  ...mine,
  billno: 'B1',
  clientno,
  hostusername: clientno,
  finished: 1,
  uparams: JSON.stringify({ clientno, filename: '' }),
  ...also,
})
const decision = (billno: string, also = {}) => ({
  ...mine,
  billno,
  title: billno,
  finished: 1,
  uparams: JSON.stringify({ billno, processid: 'P', pic: 'own.jpg', fieldids: 'own.jpg' }),
  ...also,
})

beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(getTaskDetail).mockResolvedValue([])
  storage.set('userno', '1001')
  for (const doubts of ['sentDecisions', 'unansweredRows']) storage.remove(doubts)
  await newPhone()
  const photos = [
    photo('B1', '张', '1.jpg'),
    photo('B1', '李', '2.jpg'),
    photo('B2', '0', 'own.jpg'),
  ]
  await onPhone('pht_record_billno', ...photos)
  for (const { ipath } of photos) await files.save(ipath, new Blob(['photo']))
  const open = household('周', { finished: 0 })
  const foreign = household('吴', { userno: '1002' })
  await onPhone('tb_data_list', household('张'), household('李'), household('王'), open, foreign)
  await onPhone('tb_sys_data', decision('B1'), decision('B2'), decision('B3', { userno: '1002' }))
})

const sent = (request: unknown) => vi.mocked(request as typeof dealBill).mock.calls.flat(2)

it('names what fails, lets the rest go, and brings it the next time', async () => {
  vi.mocked(uploadBillFile).mockImplementation(async (_, name) => {
    if (name === '2.jpg') throw new RequestFailed({ data: { msg: '文件过大' } })
    return { fileid: `F-${name[0]}` }
  })
  vi.mocked(batchUpdateProjectData).mockImplementation(async ([{ clientno }]) => {
    if (clientno === '王') throw new Refused({ data: { msg: '表身号已被使用' } })
    return {}
  })
  const first = (await offlineWork.start())!
  expect(leftBehind(first)).toBe(
    '李（文件过大）、李（照片未上传）、王（表身号已被使用）、B1（照片或施工数据未上传）',
  )
  expect(sent(batchUpdateProjectData)).toEqual([
    { clientno: '张', filename: 'F-1' },
    { clientno: '王', filename: '' },
  ])
  expect(sent(dealBill)).toMatchObject([{ billno: 'B2', pic: 'F-o', fieldids: 'F-o' }])
  const refused = 'select clientno, refusal from tb_data_list where refusal is not null'
  expect(await selectSql(refused)).toEqual([{ clientno: '王', refusal: '表身号已被使用' }])

  vi.mocked(uploadBillFile).mockResolvedValue({ fileid: 'F-2' })
  vi.mocked(batchUpdateProjectData).mockResolvedValue({})
  expect(leftBehind((await offlineWork.start())!)).toBe('')
  expect(sent(batchUpdateProjectData).slice(2)).toEqual([
    { clientno: '李', filename: 'F-2' },
    { clientno: '王', filename: '' },
  ])
  expect(await selectSql(refused)).toEqual([])
  expect(await selectSql('select billno from tb_sys_data')).toEqual([{ billno: 'B3' }])
  const waiting = `select clientno from tb_data_list where isupload is not 1`
  expect(await selectSql(waiting)).toEqual([{ clientno: '周' }, { clientno: '吴' }])
})

it.each([
  ['goes out where the engine has none', undefined, {}, true],
  ['stays where the engine has one of which the phone knew nothing', '530', {}, false],
  ['goes out again where the engine has it already', '520', {}, true],
  ['goes out where the phone has had the same as the engine', '510', {}, true],
  ['goes out as a correction of what the engine has', '510', { ifvalidbsh: 0 }, true],
  [
    'stays as a correction where somebody else has corrected it since',
    '530',
    { ifvalidbsh: 0 },
    false,
  ],
])('the record of a household %s', async (_, 表身号, also, goes) => {
  const record = { clientno: '孙', meterno: '520', ifvalidbsh: 1, ...also }
  const row = household('孙', { billno: 'B7', meterno: '510', uparams: JSON.stringify(record) })
  await onPhone('tb_data_list', row)
  const built = { 客户编号: '孙', 表身号 }
  vi.mocked(getProjectList).mockResolvedValue({ data: 表身号 ? [built] : '' } as never)
  const { left } = await households.send({ sql: `billno = 'B7'` })
  expect(left.map(({ reason }) => reason)).toEqual(goes ? [] : ['该户已施工，表身号为530'])
  expect(batchUpdateProjectData).toHaveBeenCalledTimes(Number(goes))
})

it("a decision that arrives while its user signs out leaves no photos to the bill's next step", async () => {
  vi.mocked(uploadBillFile).mockResolvedValue({ fileid: 'F-o' })
  vi.mocked(dealBill).mockImplementation(async () => {
    storage.remove('userno')
    return {}
  })
  expect(await sendDecision('B2')).toMatchObject({ taken: 1 })
  expect(await selectSql(`select 1 from pht_record_billno where billno = 'B2'`)).toEqual([])
})

it("a button's decision doesn't go out for a colleague who signs in while its households do", async () => {
  thisArea.isShowAgency = true
  onTestFinished(() => void (thisArea.isShowAgency = false))
  vi.mocked(uploadBillFile).mockResolvedValue({ fileid: 'F' })
  vi.mocked(batchUpdateProjectData).mockImplementation(async () => {
    storage.set('userno', '1002')
    return {}
  })
  await expect(sendNow({ billno: 'B1', processid: 'P' }, '施工')).rejects.toThrow()
  expect(dealBill).not.toHaveBeenCalled()
})

it.each<[string, () => Promise<unknown>]>([
  ['refused, as others were quicker', () => sendNow({ billno: 'B9', processid: 'P' }, '施工')],
  ['taken, and its bill given on', () => followMoved('B9', dealBill({} as never))],
])('no bill is brought to a colleague who has the phone when a button is %s', async (how, tap) => {
  thisArea.isShowAgency = true
  onTestFinished(() => void (thisArea.isShowAgency = false))
  for (const userno of ['1001', '1002']) {
    vi.mocked(dealBill).mockImplementationOnce(async () => {
      await selectSql('select 1')
      storage.set('userno', userno)
      if (how.startsWith('refused')) throw new Refused({ data: { msg: '该单据已被处理' } })
      return {}
    })
    await tap().catch(() => {})
    await selectSql('select 1') // the bill's own row is read before the engine is asked
    await vi.waitFor(() => expect(getSelfUserTask).toHaveBeenCalled())
  }
  expect(getSelfUserTask).toHaveBeenCalledTimes(1)
})

it('says so where the phone keeps no bills', async () => {
  await dropTable('tb_data_list')
  expect(await households.send()).toMatchObject({ message: '未启用离线待办' })
})

describe("a form's decision", () => {
  const bill = { billno: 'B9', processid: 'P9', title: '漏水', step: { stepname: '维修' } }
  const decision = { billno: 'B9', processid: 'P9', note: '好' }
  const decide = () => keepAndSend(bill, decision, { note: '好' })
  const rows = () => selectSql(`select finished, refusal from tb_sys_data where billno = 'B9'`)
  const voided = '该单据已被处理，您的处理未被采用'
  const no = (msg: string) => new Refused({ data: { msg } })
  const lost = () => new RequestFailed({ errMsg: 'cut' })
  /** The engine tells who was done with which step, and where the bill stands. */
  const flow = (done: [step: string, by: string][], at = '') => {
    vi.mocked(getTaskDetail).mockResolvedValue(at ? [{ stepname: at } as BillStep] : [])
    vi.mocked(getDealProcessInfo).mockResolvedValue([
      ...done.map(([stepname, dealname]) => ({ stepname, statusname: '已完成', dealname })),
      ...(at ? [{ stepname: at, statusname: '未完成' }] : []),
    ])
  }

  it('is kept until it can go, and opens its bill again when it is refused', async () => {
    vi.mocked(dealBill).mockRejectedValueOnce(new RequestFailed({}))
    expect(await decide()).toBe('本地缓存成功')
    expect(await rows()).toEqual([{ finished: 1, refusal: null }])
    expect(await keptDecision('B9', '维修')).toEqual({ reason: '', answers: { note: '好' } })

    // It went out without an answer: the engine may have it.
    flow([['维修', '陈立国']], '维修')
    vi.mocked(confirm).mockResolvedValueOnce(false).mockResolvedValue(true)
    await expect(decide()).rejects.toThrow('未作修改')
    vi.mocked(dealBill).mockRejectedValueOnce(no('缺少照片'))
    await expect(decide()).rejects.toThrow('缺少照片')
    expect(await rows()).toEqual([{ finished: 0, refusal: '缺少照片' }])
    expect(await keptDecision('B9', '维修')).toEqual({
      reason: '缺少照片',
      answers: { note: '好' },
    })
    storage.set('userno', '1002')
    expect(await keptDecision('B9', '维修')).toBeUndefined()
    storage.set('userno', '1001')

    vi.mocked(dealBill).mockResolvedValueOnce({})
    expect(await decide()).toBe('')
    expect(await rows()).toEqual([])
  })

  it('waits for the upload where the login has run out', async () => {
    storage.set('loginRunOut', true)
    onTestFinished(() => storage.remove('loginRunOut'))
    expect(await decide()).toBe('本地缓存成功')
    expect(dealBill).not.toHaveBeenCalled()
    expect(await rows()).toEqual([{ finished: 1, refusal: null }])
  })

  it("is nobody else's who signs in while it is being kept", async () => {
    const keeping = decide()
    storage.set('userno', '1002')
    await expect(keeping).rejects.toThrow()
    storage.set('userno', '1001')
    expect(await rows()).toEqual([])
  })

  it('that is taken once a colleague has the phone brings him no bill', async () => {
    vi.mocked(dealBill).mockImplementationOnce(async () => {
      storage.set('userno', '1002')
      return {}
    })
    await decide()
    expect(getSelfUserTask).not.toHaveBeenCalled()
  })

  it('waits for a household that is refused, of which its user hears', async () => {
    await onPhone('tb_data_list', household('赵', { billno: 'B9' }))
    vi.mocked(batchUpdateProjectData).mockRejectedValueOnce(no('表身号已被使用'))
    expect(await decide()).toBe('本地缓存成功')
    expect(dealBill).not.toHaveBeenCalled()
    expect(vi.mocked(alert).mock.lastCall![0].content).toContain('赵（表身号已被使用）')
  })

  describe('whose answer was lost', () => {
    beforeEach(() => {
      storage.set('username', '陈立国')
      vi.mocked(dealBill).mockRejectedValueOnce(lost()).mockResolvedValue({})
      flow([], '维修')
    })
    const requests = () => vi.mocked(dealBill).mock.calls.length
    const returned = (maker: string): [string, string][] => [
      ['维修', maker],
      ['回访', '周晓梅'],
    ]

    it.each<[string, [string, string][], string, object, number]>([
      ['is done where he has the next step, too', [['维修', '陈立国']], '回访', { taken: 1 }, 1],
      ['is done where its bill is over', [['维修', '陈立国']], '', { taken: 1 }, 1],
      ["is void after somebody else's", [['维修', '刘大勇']], '回访', { left: [{}] }, 1],
      ['is void where the bill was taken back', [['受理', '韩月']], '派工', { left: [{}] }, 1],
      [
        'goes again at its step, though that was done before',
        [['维修', '陈立国']],
        '维修',
        { taken: 1 },
        2,
      ],
      [
        'is done though a colleague has returned the bill since',
        returned('陈立国'),
        '维修',
        { taken: 1 },
        1,
      ],
      [
        'is void if it never arrived, and the bill came back from elsewhere',
        returned('刘大勇'),
        '维修',
        { left: [{ reason: voided }] },
        1,
      ],
    ])('%s', async (_, done, at, sent, times) => {
      await decide()
      flow(done, at)
      expect(await sendDecision('B9')).toMatchObject(sent)
      expect(requests()).toBe(times)
      expect(await rows()).toEqual([])
    })

    it('counts though colleagues have still to decide at the same step', async () => {
      await decide()
      flow([['维修', '陈立国']], '维修')
      vi.mocked(dealBill).mockReset().mockRejectedValue(no('该单据已被处理'))
      expect(await sendDecision('B9')).toMatchObject({ taken: 1 })
    })

    it('waits while nobody tells where the bill stands, and is left to an engine that shows none', async () => {
      await decide()
      vi.mocked(getDealProcessInfo).mockRejectedValueOnce(lost())
      await sendDecision('B9')
      expect(requests()).toBe(1)
      expect(await rows()).toEqual([{ finished: 1, refusal: null }])
      vi.mocked(getDealProcessInfo).mockRejectedValue(no('无权限'))
      vi.mocked(getTaskDetail).mockResolvedValue([])
      vi.mocked(dealBill).mockRejectedValue(no('该单据已被处理'))
      expect((await sendDecision('B9')).left).toMatchObject([{ reason: '该单据已被处理' }])
      expect(await rows()).toEqual([])
    })

    describe("keeps the next step's form closed", () => {
      const opens = () => openAtStep({ billno: 'B9', showd: '1' }, async () => {}, vi.fn())
      const waits = '“维修”的处理尚未上传，上传后才能继续'

      beforeEach(async () => {
        thisArea.isShowAgency = true
        onTestFinished(() => void (thisArea.isShowAgency = false))
        await decide()
      })

      it('until the engine has told what became of it', async () => {
        flow([['维修', '陈立国']], '回访')
        vi.mocked(getTaskDetail).mockResolvedValueOnce([{ stepname: '回访' } as BillStep])
        vi.mocked(getTaskDetail).mockRejectedValueOnce(lost())
        vi.mocked(getDealProcessInfo).mockRejectedValueOnce(lost())
        await expect(opens()).rejects.toThrow(waits)
        expect(await opens()).toMatchObject({ step: { stepname: '回访' }, kept: undefined })
        expect(await rows()).toEqual([])
        expect(requests()).toBe(1)
        expect(alert).not.toHaveBeenCalled()
      })

      it('no longer than the engine shows it elsewhere, whose flow record has fallen silent', async () => {
        flow([], '回访')
        vi.mocked(getDealProcessInfo).mockRejectedValue(lost())
        expect(await opens()).toMatchObject({ step: { stepname: '回访' } })
        // Nobody tells whether it was taken.
        expect(alert).toHaveBeenCalledWith({ title: '漏水 维修', content: '该单据已被处理' })
        expect(requests()).toBe(1)
      })

      it("and is void after somebody else's, of which its user hears", async () => {
        flow([['维修', '刘大勇']], '回访')
        expect(await opens()).toMatchObject({ step: { stepname: '回访' } })
        expect(alert).toHaveBeenCalledWith({ title: '漏水 维修', content: voided })
      })

      it('while one of its photos is refused, and leads to where he gives it up', async () => {
        await onPhone('pht_record_billno', photo('B9', '0', '9.jpg'))
        await files.save('9.jpg', new Blob(['photo']))
        vi.mocked(uploadBillFile).mockRejectedValue(no('文件过大'))
        flow([['维修', '刘大勇']], '回访')
        vi.mocked(confirm).mockResolvedValue(true)
        const leads = vi.spyOn(navigation, 'open').mockResolvedValue()
        await expect(opens()).rejects.toThrow(waits)
        expect(leads).toHaveBeenCalledWith('/pages/data/datalist', { unsent: 1 })
        const [refused] = (await waitingWork()).filter(({ billno }) => billno === 'B9')
        expect(refused.refusal).toContain('文件过大') // so he may give it up there
        await giveUpWaiting(refused)
        expect(await opens()).toMatchObject({ step: { stepname: '回访' } })
      })

      it('not where one of the two steps has no name', async () => {
        flow([], '')
        vi.mocked(getTaskDetail).mockResolvedValue([{} as BillStep])
        vi.mocked(getDealProcessInfo).mockRejectedValue(lost())
        await opens()
        expect(await rows()).toEqual([{ finished: 1, refusal: null }])
      })
    })

    it('can be given up, though its engine never answers and an earlier version kept no answers', async () => {
      await decide()
      await updateSql('update tb_sys_data set answers = null')
      expect(await keptDecision('B9', '维修')).toEqual({ reason: '', answers: {} })
      vi.mocked(getDealProcessInfo).mockRejectedValue(lost())
      vi.mocked(getSelfUserTask).mockRejectedValue(lost())
      vi.mocked(confirm).mockResolvedValue(true)
      await giveUpDecision('B9')
      expect(await rows()).toEqual([{ finished: 0, refusal: null }])
      expect(await decide()).toBe('')
    })

    it.each<[string, Error | undefined, object, number]>([
      ['goes no more once it was taken back', undefined, { finished: 0, refusal: '已撤回' }, 1],
      ['nor where that may have been done', lost(), { finished: 0, refusal: '已撤回' }, 1],
      ["goes again where it can't be taken back", no('已办结'), { finished: 1, refusal: null }, 2],
    ])('%s', async (_, error, row, times) => {
      thisArea.isShowAgency = true
      onTestFinished(() => void (thisArea.isShowAgency = false))
      await decide()
      vi.mocked(confirm).mockResolvedValue(true)
      if (error) vi.mocked(undoProcesses).mockRejectedValueOnce(error)
      await takeBack('B9').catch(() => {})
      expect(await rows()).toEqual([row])
      expect(await keptDecision('B9', '维修')).toMatchObject({ answers: { note: '好' } })
      await sendDecision('B9')
      expect(requests()).toBe(times)
    })

    it('is asked about, too, if an earlier version of the app has sent it', async () => {
      await decide()
      storage.remove('sentDecisions')
      flow([['维修', '陈立国']], '回访')
      expect(await sendDecision('B9')).toMatchObject({ taken: 1 })
      expect(requests()).toBe(1)
    })

    it('counts as it went out, whatever was corrected since', async () => {
      await decide()
      vi.mocked(confirm).mockResolvedValue(true)
      flow([['维修', '陈立国']], '回访')
      const told = await keepAndSend(bill, { ...decision, note: '改' }, { note: '改' })
      expect(told).toBe('该单据已被处理，以您上次提交的内容为准')
      expect(requests()).toBe(1)
      expect(await rows()).toEqual([])
    })

    it('counts, whatever was corrected since, though a colleague has returned the bill', async () => {
      await decide()
      vi.mocked(confirm).mockResolvedValue(true)
      flow(returned('陈立国'), '维修')
      const told = await keepAndSend(bill, { ...decision, note: '改' }, { note: '改' })
      expect(told).toBe('该单据已被处理，以您上次提交的内容为准')
      expect(requests()).toBe(1)
      // What he decides about the returned bill is another decision.
      expect(await decide()).toBe('')
      expect(requests()).toBe(2)
    })

    it('counts so, too, if a colleague has the phone when the engine tells', async () => {
      await decide()
      vi.mocked(confirm).mockResolvedValue(true)
      flow([['维修', '陈立国']], '回访')
      const has = (userno: string, username: string) => {
        storage.set('userno', userno)
        storage.set('username', username)
      }
      const record = await getDealProcessInfo('B9')
      vi.mocked(getDealProcessInfo).mockImplementationOnce(async () => {
        has('1002', '周晓梅')
        return record
      })
      await keepAndSend(bill, { ...decision, note: '改' }, { note: '改' })
      has('1001', '陈立国')
      const [left] = (await sendDecision('B9')).left
      expect(left.reason).toBe('该单据已被处理，以您上次提交的内容为准')
    })
  })

  it.each([
    [
      'is none for the next step, if his was ended on the way',
      '维修',
      '该单据已被处理，您的处理未被采用',
    ],
    ['goes out where the record calls the step otherwise', '现场维修', ''],
  ])('%s', async (_, step, told) => {
    storage.set('username', '陈立国')
    vi.mocked(dealBill).mockResolvedValue({})
    flow([[step, '陈立国']], '回访')
    if (!told) vi.mocked(getTaskDetail).mockResolvedValue([{ stepname: '维修' } as BillStep])
    expect(await decide()).toBe(told)
    expect(dealBill).toHaveBeenCalledTimes(told ? 0 : 1)
  })

  it.each<[string, Error, Error | string, string]>([
    ['waits while nobody tells where its bill stands', lost(), lost(), '本地缓存成功'],
    ['is none for the next step, also without a record', lost(), '回访', voided],
    ['goes out at its step to an engine that has no record', no('接口不存在'), '维修', ''],
    ['goes out to an engine that refuses to tell', no('无权限'), no('无权限'), ''],
  ])('%s', async (_, record, step, told) => {
    vi.mocked(getDealProcessInfo).mockRejectedValue(record)
    const detail = vi.mocked(getTaskDetail)
    if (typeof step === 'string') detail.mockResolvedValue([{ stepname: step } as BillStep])
    else detail.mockRejectedValue(step)
    vi.mocked(dealBill).mockResolvedValue({})
    expect(await decide()).toBe(told)
    expect(dealBill).toHaveBeenCalledTimes(told ? 0 : 1)
  })

  it('corrected on its way is no new one for the next step', async () => {
    storage.set('username', '陈立国')
    let answer = (_: object) => {}
    vi.mocked(dealBill).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    const first = decide()
    await vi.waitFor(() => expect(dealBill).toHaveBeenCalled())
    const second = keepAndSend(bill, { ...decision, note: '改' }, { note: '改' })
    flow([['维修', '陈立国']], '回访')
    answer({})
    expect(await first).toBe('')
    expect(await second).toBe('该单据已被处理，以您上次提交的内容为准')
    expect(dealBill).toHaveBeenCalledOnce()
  })

  it('is told not to count if a button decides the same step while it is being sent', async () => {
    thisArea.isShowAgency = true
    onTestFinished(() => void (thisArea.isShowAgency = false))
    let answer = (_: object) => {}
    vi.mocked(dealBill).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    const button = sendNow({ ...decision, note: '键' }, '维修')
    await vi.waitFor(() => expect(dealBill).toHaveBeenCalled())
    vi.mocked(getTaskDetail).mockImplementation(async () => {
      await button
      throw lost()
    })
    const form = decide()
    await vi.waitFor(async () => expect(await rows()).toHaveLength(1))
    answer({})
    expect(await form).toBe('该单据已被处理，以您上次提交的内容为准')
    expect(dealBill).toHaveBeenCalledOnce()
  })

  describe('beside which a button was tapped', () => {
    const returned: Parameters<typeof flow> = [
      [
        ['维修', '陈立国'],
        ['回访', '周晓梅'],
      ],
      '维修',
    ]
    const tap = () => sendNow({ ...decision, note: '键' }, '维修').catch(() => {})
    const goOffline = () => vi.stubGlobal('navigator', { onLine: false })

    beforeEach(() => {
      thisArea.isShowAgency = true
      storage.set('username', '陈立国')
      flow([], '维修')
      vi.mocked(confirm).mockResolvedValue(true)
      onTestFinished(() => {
        thisArea.isShowAgency = false
        vi.unstubAllGlobals()
      })
    })

    it('is not given up for that unless its user agrees', async () => {
      goOffline()
      await decide()
      vi.unstubAllGlobals()
      vi.mocked(confirm).mockResolvedValue(false)
      await tap()
      expect(dealBill).not.toHaveBeenCalled()
      await sendDecision('B9')
      expect(sent(dealBill)).toMatchObject([decision])
    })

    it.each([
      ['got no answer before the return', false, lost()],
      ['got no answer after it', true, lost()],
      ['was refused after it', true, no('缺少资料')],
    ])('is none for a returned bill: the button %s', async (_, isReturned, answer) => {
      if (isReturned) vi.mocked(dealBill).mockRejectedValueOnce(lost())
      else goOffline()
      await decide()
      vi.unstubAllGlobals()
      if (isReturned) flow(...returned)
      vi.mocked(dealBill).mockRejectedValueOnce(answer)
      await tap()
      flow(...returned)
      const before = vi.mocked(dealBill).mock.calls.length
      await sendDecision('B9')
      expect(dealBill).toHaveBeenCalledTimes(before)
      expect(await rows()).toEqual([])
    })

    it('is corrected without a question if the button never left the phone', async () => {
      goOffline()
      await decide()
      vi.unstubAllGlobals()
      vi.mocked(getDealProcessInfo).mockRejectedValue(lost())
      vi.mocked(getTaskDetail).mockRejectedValue(lost())
      await tap()
      vi.mocked(confirm).mockClear()
      await decide()
      expect(confirm).not.toHaveBeenCalled()
    })

    it.each([
      ['about the next step, which came', '1001', '回访'],
      ["a colleague's, who signed in", '1002', '维修'],
    ])('stays if it is %s before the answer to the button', async (_, userno, stepname) => {
      await onPhone('tb_sys_data', { ...mine, billno: 'B9', stepname: '维修', finished: 0 })
      let answer = (_: object) => {}
      vi.mocked(dealBill).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
      const button = tap()
      await vi.waitFor(() => expect(dealBill).toHaveBeenCalled())
      goOffline()
      storage.set('userno', userno)
      await keepAndSend({ ...bill, step: { stepname } }, decision, {})
      answer({})
      await button
      expect(await rows()).toContainEqual({ finished: 1, refusal: null })
    })
  })

  it('is not taken for an earlier one that was refused', async () => {
    storage.set('username', '陈立国')
    vi.mocked(dealBill)
      .mockRejectedValueOnce(no('系统繁忙'))
      .mockRejectedValueOnce(no('该单据已被处理'))
    const earlier = { stepname: '维修', statusname: '已完成', dealname: '陈立国', dealresult: '2' }
    vi.mocked(getDealProcessInfo).mockResolvedValue([earlier])
    await expect(decide()).rejects.toThrow('系统繁忙')
    expect(await decide()).toBe('该单据已被处理，您的处理未被采用')
  })

  it.each([
    ['taken', undefined, []],
    ['refused', '缺少照片', ['缺少照片']],
    ['too late', '该单据已被处理', ['该单据已被处理，您的处理未被采用']],
  ])(
    'lets its user go on when the line is slow, and tells him later if it was %s',
    async (...to) => {
      const [, refusal, told] = to
      vi.useFakeTimers({ toFake: ['setTimeout'] })
      let answer = () => {}
      const answered = new Promise<void>((resolve) => (answer = resolve))
      vi.mocked(dealBill).mockImplementation(async () => {
        await answered
        if (refusal) throw no(refusal)
        return {}
      })
      const words = decide()
      await vi.waitFor(() => expect(dealBill).toHaveBeenCalled())
      vi.advanceTimersByTime(10_000)
      expect(await words).toBe('已保存，联网后上传')
      vi.useRealTimers()
      answer()
      await vi.waitFor(async () => expect(await rows()).not.toMatchObject([{ finished: 1 }]))
      const alerts = () =>
        vi.mocked(alert).mock.calls.map(([{ title, content }]) => [title, content])
      await vi.waitFor(() => expect(alerts()).toEqual(told.map((content) => ['漏水', content])))
    },
  )

  it('that came too late while a colleague had the phone is told to its user once he is back', async () => {
    vi.mocked(dealBill).mockImplementation(async () => {
      storage.set('userno', '1002')
      flow([['维修', '刘大勇']], '回访')
      throw no('该单据已被处理')
    })
    await decide()
    storage.set('userno', '1001')
    expect((await sendDecision('B9')).left).toMatchObject([{ reason: voided }])
    expect(await rows()).toEqual([])
  })

  describe('names its photos as they are when it goes out', () => {
    const column = { columntype: 'photo', ishidden: '0', isrd: '0' }
    const needed = { ...column, columncode: 'pic', columnname: '维修照片', isblank: '1' }
    const data = [
      { ...needed, columnValue: 'S1,S2' },
      { ...column, columncode: 'also', columnValue: null },
    ]
    const taken = (iname: string, columncode = 'pic') =>
      onPhone('pht_record_billno', { ...photo('B9', '0', iname), columncode })
    const keep = async (pic: string) => {
      await taken('a.jpg')
      vi.mocked(uploadBillFile).mockRejectedValueOnce(lost())
      await keepAndSend(
        { ...bill, step: { stepname: '维修', data } as never },
        { ...decision, pic, also: '', fieldids: pic },
        {},
      )
    }
    const keepThen = async (pic: string, happens: () => unknown) => {
      await keep(pic)
      await (await takeBillPhotoAway('a.jpg')).end()
      await happens()
      return sendDecision('B9')
    }
    beforeEach(async () => {
      vi.mocked(uploadBillFile).mockImplementation(async (_, name) => ({ fileid: `F-${name[0]}` }))
      for (const name of ['a.jpg', 'b.jpg', 'c.jpg']) await files.save(name, new Blob(['photo']))
    })

    it('without those that went, with those that came, each in its field', async () => {
      await keepThen('S1,a.jpg', async () => {
        await taken('b.jpg')
        await taken('c.jpg', 'also')
      })
      expect(sent(dealBill)).toMatchObject([{ pic: 'S1,F-b', also: 'F-c', fieldids: 'S1,F-b,F-c' }])
    })

    it('and stays for its user where the last one that it needs went', async () => {
      expect(await keepThen('a.jpg', () => {})).toMatchObject({ taken: 0 })
      expect(dealBill).not.toHaveBeenCalled()
      expect(await rows()).toEqual([{ finished: 0, refusal: '维修照片不能为空' }])
    })

    it('and needs the only one of a field until there is another', async () => {
      await keep('a.jpg')
      await taken('c.jpg', 'also')
      const needed = () => Promise.all(['a.jpg', 'c.jpg'].map(isNeededByDecision))
      expect(await needed()).toEqual([true, false])
      await taken('b.jpg')
      expect(await needed()).toEqual([false, false])
    })
  })

  it('that was refused leaves nothing to the next step', async () => {
    thisArea.isShowAgency = true
    onTestFinished(() => void (thisArea.isShowAgency = false))
    const field = { columncode: 'pic', columntype: 'photo', ishidden: '0', isrd: '0' }
    await onPhone('pht_record_billno', { ...photo('B9', '0', '9.jpg'), columncode: 'pic' })
    await files.save('9.jpg', new Blob(['photo']))
    vi.mocked(uploadBillFile).mockResolvedValue({ fileid: 'F9' })
    vi.mocked(dealBill).mockRejectedValueOnce(no('缺少资料'))
    await expect(decide()).rejects.toThrow('缺少资料')
    const step = { stepname: '回访', data: [field] } as unknown as BillStep
    vi.mocked(getSelfUserTask).mockResolvedValue({ code: 200, data: [] } as never)
    vi.mocked(getTaskDetail).mockResolvedValue([step])
    await openAtStep({ billno: 'B9', showd: '1' }, async () => {}, vi.fn())
    vi.mocked(dealBill).mockResolvedValue({})
    await keepAndSend({ ...bill, step }, { ...decision, pic: '' }, {})
    expect(sent(dealBill).at(-1)).toMatchObject({ pic: '' })
  })

  it('goes with its bill when somebody else was quicker', async () => {
    await onPhone('pht_record_billno', { ...photo('B9', '0', '9.jpg'), isupload: 1, fileid: 'F9' })
    vi.mocked(dealBill).mockRejectedValueOnce(no('该单据已被处理'))
    const other = { stepname: '维修', statusname: '已完成', dealname: '陈立国', dealresult: '2' }
    vi.mocked(getDealProcessInfo).mockResolvedValue([other])
    expect(await decide()).toBe('该单据已被处理，您的处理未被采用')
    expect(await rows()).toEqual([])
    expect(await selectSql(`select 1 from pht_record_billno where billno = 'B9'`)).toEqual([])
  })
})
