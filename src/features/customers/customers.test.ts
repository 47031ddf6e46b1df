import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getFeeListArray } from '@/api/arrears'
import { findClients, meterSurvey, updClientInfo } from '@/api/customers'
import { updateSql } from '@/common/sqllite_utils/sqlutil'
import { person } from '@/engines/forms/person.fake'
import { confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { ownName, phoneForm } from './record/changes'
import { realBalance, spelledOut } from './record/customerFields'
import { bookArrears, openSum, totalOf } from './search/bookArrears'
import { customerSearch } from './search/customerSearch'
import { meterSurveyForm } from './survey/meterSurvey'
import { wendrackSurveyForm } from './survey/wendrackSurvey'

vi.mock('@/api/customers')
vi.mock('@/api/arrears')
vi.mock('@/common/sqllite_utils/sqlutil')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const entries = {
  meterstate: '1:可见 2:模糊 3:不可见',
  cailberstate: '1:相符 2:不符',
  caliber: '15:DN15 20:DN20',
  metertype: '1:机械表 2:远传表',
  hang_method: '1:单独',
  watertypez: 'C01:居民',
  otherproblen: '0:无',
  ysxz: '1:居民',
  waterstatus: '1:正常',
  violationswater: '1:无',
  waterqualityproblem: '1:好',
  waterpressure: '1:正常',
  totalbrake: '1:完好',
  pushovervalve: '1:完好',
  meterwelltype: '1:砖井',
  sealstate: '1:完好',
  meterwellcondition: '1:完好',
  partitionname1: '1:河东 2:河西',
  partitionname2: '21:城北片',
  partitionname3: '111:巷北 112:巷南',
}
const captions = { metertype: '水表类型', copyuser: '抄表员' }

beforeEach(() => {
  vi.resetAllMocks()
  const dictionary = Object.entries({ ...entries, copyuser: '1001:陈立国' }).flatMap(
    ([pan, line]) =>
      line.split(' ').map((entry) => {
        const [pam, pav] = entry.split(':')
        return { pan, pam, pav, xm: captions[pan as keyof typeof captions] ?? pan }
      }),
  )
  storage.set('misDictionary', JSON.stringify(dictionary))
  storage.set('username', '陈立国')
  storage.set('ObtainPintGps', '118.8,32.05')
  storage.remove('formDrafts')
  vi.mocked(meterSurvey).mockResolvedValue({ code: 200 })
  vi.mocked(updClientInfo).mockResolvedValue({ code: 200 })
})

describe('a search for customers', () => {
  const { search, load } = customerSearch('7', false, () => ({ cardType: '2' }))

  it.each([
    [{}, '请输入查询条件!'],
    [{ clientName: '许' }, '请输入2个字以上的户名!'],
    [{ address: '巷' }, '请输入2个字以上的地址!'],
    [{ phoneNumber: '12912345678' }, '请输入正确的手机号!'],
    [{ phoneNumber: '1391234567' }, '请输入正确的手机号!'],
    [{ phoneNumber: '025-8412345' }, '请输入正确的手机号!'],
    [{ phoneNumber: '13912345678' }, false],
    [{ phoneNumber: '025-84123456' }, false],
    [{ phoneNumber: '0570-5550142' }, false],
    [{ clientId: '7' }, false],
  ])('%j is refused with %j', (searched, refusal) => {
    expect(search!.refuses!(searched, 0)).toBe(refusal)
  })

  it('is narrowed by what else was chosen', async () => {
    vi.mocked(findClients).mockResolvedValue({ code: '200', data: [] })
    const answer = await load({ tab: 0, page: 1, size: 40, searched: { meterNo: '418' } })
    const part = { page: 1, pageNum: 40 }
    expect(findClients).toHaveBeenCalledWith({ meterNo: '418', cardType: '2' }, part)
    expect(answer).toEqual({ rows: [], says: '无查询结果' })
  })
})

describe('money', () => {
  it('is added to the fen', () => {
    expect(totalOf([{ money: '10.80' }, { money: 5.6 }, { money: '0.1' }, {}])).toBe('16.50')
  })

  it.each([
    ['12.5', '2.25', '10.25'],
    [3, 5, '-2'],
    ['10.80', '0.00', '10.8'],
    ['0.285', 0, '0.29'],
    [10.285, '0.001', '10.28'],
    [0, 0.285, '-0.28'],
  ])('%j owed with %j on the account leaves %j open', (money, balance, open) => {
    expect(openSum({ money, balance })).toBe(open)
  })

  it('of an account is what remains after the debt', () => {
    expect(realBalance({ balance: 10, arrearsMoney: '2.5' })).toBe('7.50')
    expect(realBalance({ balance: '0', arrearsMoney: 12 })).toBe('-12.00')
  })

  it('of all books is asked for only when the user confirms', async () => {
    const ask = { tab: 0, page: 1, size: 20 }
    expect(await bookArrears.load(ask)).toEqual({})
    expect(getFeeListArray).not.toHaveBeenCalled()
    vi.mocked(confirm).mockResolvedValue(true)
    vi.mocked(getFeeListArray).mockResolvedValue({ code: 200, data: '' })
    await bookArrears.load(ask)
    expect(getFeeListArray).toHaveBeenCalledWith({ feeStatus: '0', sheetNo: '' })
  })
})

describe("a customer's phone number", () => {
  const changed = vi.fn()
  const fill = (copyUser: string) =>
    person(() =>
      phoneForm({ customer: { clientId: '7', hostPhone: '139', copyUser }, changed }, ownName),
    )

  it('is changed by his own reader only', async () => {
    const { enters, taps } = await fill('1002')
    await enters({ 新号码: '13912345678' })
    await taps('确定')
    expect(toast).toHaveBeenLastCalledWith('抄表员不相符 ，禁止修改')
    expect(updClientInfo).not.toHaveBeenCalled()
  })

  it('changes on the screen and on the phone once the server has taken it', async () => {
    const { enters, taps } = await fill('1001')
    await enters({ 新号码: '12912345678' })
    await taps('确定')
    expect(toast).toHaveBeenLastCalledWith('请填写正确手机号格式')
    await enters({ 新号码: '13912345678' })
    vi.mocked(updClientInfo).mockResolvedValueOnce({ code: 500, msg: '号码已被占用' })
    await taps('确定')
    expect(toast).toHaveBeenLastCalledWith('号码已被占用', { icon: 'fail' })
    expect(changed).not.toHaveBeenCalled()
    await taps('确定')
    const change = {
      clientId: '7',
      fieldName: '手机号码',
      oldValue: '139',
      newValue: '13912345678',
    }
    expect(updClientInfo).toHaveBeenLastCalledWith(change)
    expect(changed).toHaveBeenCalledWith({ hostPhone: '13912345678' })
    expect(vi.mocked(updateSql).mock.lastCall?.[2]).toEqual(['13912345678', '7'])
  })
})

describe('a survey', () => {
  const customer = {
    clientId: '7',
    address: '青石巷9号',
    meterNo: '418',
    cliber: 'DN15',
    sealNo: 'QF1',
    meterType: '2',
    thisTo: '30',
  }
  const handOver = (record: object) => storage.set('waterNews', JSON.stringify(record))

  it('begins with what is on record, and tells it beside what was found', async () => {
    handOver(spelledOut(customer))
    const { enters, taps, values } = await person(meterSurveyForm)
    const answers = { '表身号是否可见：': '可见', '挂表方式：': '单独', '用水性质：': '居民' }
    await enters({ ...answers, '口径是否相符：': '不符' })
    await taps('提交数据')
    expect(toast).toHaveBeenLastCalledWith('请选择水表口径')
    await enters({ '口径是否相符：': '相符', '表身号是否可见：': '不可见', '其他异常：': '无' })
    await taps('提交数据')
    expect(toast).toHaveBeenLastCalledWith('请填写表身号')
    expect(values.value.caliber).toEqual({ text: 'DN15', value: '15' })
    await enters({ '表身号：': '419' })
    await taps('提交数据')
    const sent = {
      clientId: '7',
      oldMeterNo: '418',
      oldCaliber: 'DN15',
      oldMeterType: '2:远传表',
      meterNo: '419',
      caliberState: '1',
      caliber: '15',
      meterState: '3',
      meterType: '2',
      address: '青石巷9号',
      phone: '',
      putMeterWay: '1',
      otherProblem: '0',
      waterType: 'C01',
      sealNo: 'QF1',
      gpspoint: '118.8,32.05',
      remark: '',
    }
    expect(meterSurvey).toHaveBeenCalledWith(sent)
    expect(storage.get('waterdata')).toEqual({ ltdNo: '', userNo: '', ...sent })
  })

  it('can begin with an earlier one', async () => {
    handOver({ clientId: '7', cardname: '许知夏', meterno: '418', sealno: 'QF1' })
    const { values } = await person(meterSurveyForm)
    expect(values.value).toMatchObject({ meterNo: '418', sealNo: 'QF1' })
  })

  it('of the long kind asks for a second zone that lies in the first', async () => {
    handOver(customer)
    const { enters, taps, values } = await person(wendrackSurveyForm)
    await enters({ '第一分区：': '河东', '第二分区：': '巷南' })
    await enters({ '第一分区：': '河西' })
    expect(values.value.partiTionName).toBeUndefined()
    await enters({
      '第二分区：': '城北片',
      '第三片区：': '三片',
      '水表箱水表数：': '4',
      '表身号：': '419',
      '用水性质：': '1:居民',
      '用水状态：': '正常',
      '水表口径：': 'DN15',
      '水表类型：': '机械表',
      '水表井内总闸：': '完好',
      '表前加密阀：': '完好',
    })
    await taps('提交数据')
    expect(toast).toHaveBeenLastCalledWith('请选择其他异常')
    await enters({ '其他异常：': '无' })
    await taps('提交数据')
    const [sent] = vi.mocked(meterSurvey).mock.lastCall!
    expect(Object.keys(sent)).toHaveLength(36)
    expect(sent).toMatchObject({
      difArea: 'zv',
      caliberState: '',
      putMeterWay: '',
      areaLevel: '2',
      partiTionName: '21',
      meterState: '1',
      sealState: '1',
      factory: '',
      photoAddr: '',
      boxNumber: '4',
    })
  })
})
