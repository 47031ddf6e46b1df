import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import { person } from '@/engines/forms/person.fake'
import { useList } from '@/engines/lists'
import { householdRecord, householdRow, households } from '@/features/workflow'
import { Refused, RequestFailed } from '@/http/failure'
import { postWorkflow } from '@/http/mis'
import { uploadFiles } from '@/http/upload'
import { pickImages } from '@/platform/camera'
import { confirm, toast } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import {
  correctHousehold,
  keepHousehold,
  openKeptHousehold,
  type BuiltHousehold,
} from '../offline/keptHousehold'
import { builtOffline } from '../offline/keptHouseholds'
import { householdList } from './householdList'
import {
  correction,
  correctionOffline,
  newMeterOffline,
  newMeterOnline,
  specialTreatment,
} from './manners'
import { meterForm } from './meterForm'
import { isNeededPhoto } from './neededPhoto'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))
vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/location')
vi.mock('@/platform/navigation')

const bill = { billno: 'B1', processid: 'P1' }
const household = {
  单据编号: 'B1',
  客户编号: 'K1',
  工程编号: 'W1',
  户号: '31',
  水表用途: '1',
  口径: 'DN15',
  业主名称: '张三',
  户主名称: '张三',
  手机号码: '139',
}
const common = {
  ...bill,
  formname: '用户档案信息',
  formcode: 'updatemeter',
  userno: '1001',
  ltdno: '101',
  clientno: 'K1',
  workno: 'W1',
}
const sent = () => vi.mocked(postWorkflow).mock.lastCall

beforeEach(async () => {
  vi.resetAllMocks()
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  storage.set('ltdno', '101')
  const entries = ['水表厂家 1 江岸', '水表类型 2 旋翼', '水表型号 3 LXS', '水表口径 20 DN20']
  const dictionary = entries
    .map((entry) => entry.split(' '))
    .map(([xm, pam, pav]) => ({ xm, pam, pav }))
  storage.set('dictionary', JSON.stringify(dictionary))
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(getLocation).mockRejectedValue(new Error('no fix'))
  vi.mocked(pickImages).mockResolvedValue([new Blob(['photo'])])
  vi.mocked(uploadFiles).mockResolvedValue({ statusCode: 200, data: [{ fileid: 'F1' }] } as never)
  vi.mocked(postWorkflow).mockResolvedValue({ success: true, msg: '保存成功' })
})

describe('with the engine in reach', () => {
  it('a new meter goes there with its photo, and what is refused stays on the screen', async () => {
    const { taps, enters, photographs } = await person(() =>
      meterForm(household, bill, newMeterOnline(household)),
    )
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('请填写新表身号')
    await enters({ 新表身号: '520', 水表口径: 'DN20' })
    await photographs('图片')
    vi.mocked(postWorkflow).mockResolvedValueOnce({ success: false, msg: '表身号已被使用' })
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('表身号已被使用', { icon: 'fail' })
    expect(navigation.back).not.toHaveBeenCalled()
    await taps('提交')
    const record = {
      ...common,
      cardname: '张三',
      mobileno: '139',
      meterno: '520',
      newdegree: '0',
      caliber: 'DN20',
      factory: '',
      model: '',
      metertype: '',
      installdeptno: '',
      meteruse: '1',
      ifvalidbsh: 1,
      filename: 'F1',
      gpspoint: '',
    }
    expect(sent()).toEqual(['updateProjectData', record, 'json'])
    expect(navigation.back).toHaveBeenCalledTimes(1)
  })

  it('the place is asked for at once, and a rejected household says why it is built again', async () => {
    storage.set('ObtainPintGps', '118.8,32.05')
    vi.mocked(getLocation).mockResolvedValue({ longitude: 0, latitude: 0 } as never)
    const rejected = { ...household, 工程编号: undefined, 验收结果: 1, 验收备注: '漏水' }
    const { taps, enters, photographs, form } = await person(() =>
      meterForm(rejected, bill, newMeterOnline(rejected)),
    )
    expect(getLocation).toHaveBeenCalledTimes(1)
    const told = form.value!.fields.flatMap((field) =>
      field.kind === 'line' ? `${field.label} ${field.text({ photos: [] })}` : [],
    )
    expect(told).toEqual(['验收结果 未通过', '验收备注 漏水'])
    await photographs('图片')
    await enters({ 新表身号: '520', 手机号码: '12' })
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('手机号格式不正确')
    await enters({ 手机号码: '0512-62880011' })
    await taps('提交')
    expect(sent()![1]).toMatchObject({ mobileno: '0512-62880011', gpspoint: '118.8,32.05' })
    expect(sent()![1]).not.toHaveProperty('workno')
  })

  it('a built one is corrected without losing what the page never shows', async () => {
    const meter = {
      表身号: '520',
      新表起度: '0',
      厂家: '1',
      型号: '3',
      类型: '2',
      施工图片: 'F7,F8',
    }
    const built = { ...household, ...meter }
    const { taps, enters } = await person(() => meterForm(built, bill, correction(built)))
    await enters({ 新表起度: '2' })
    await taps('修改提交')
    expect(sent()![1]).toEqual({
      ...common,
      cardname: '张三',
      mobileno: '139',
      meterno: '520',
      newdegree: '2',
      caliber: 'DN15',
      factory: '1',
      model: '3',
      metertype: '2',
      ifvalidbsh: 0,
      filename: 'F7,F8',
    })
  })

  it.each([
    ['says that all are built', 7, undefined, '7户已全部施工'],
    ['says no such thing of a search', 7, { hh: '9' }, ''],
    ['says no such thing of a bill without any', 0, undefined, ''],
  ])('an empty list to build %s', async (_, totalsumcount, searched, says) => {
    const reply = { success: true, data: '', totalcount: 0, totalsumcount }
    vi.mocked(postWorkflow).mockResolvedValue(reply as never)
    const { list, isAllBuilt } = householdList({ ...bill, ListType: '1' })
    const answer = await list.load({ page: 1, size: 20, tab: 0, searched })
    expect(answer).toMatchObject({ rows: [], says })
    expect(isAllBuilt.value).toBe(says !== '')
  })

  it('a corrected photo names company 100 where none is known', async () => {
    storage.set('ltdno', '')
    const { photographs } = await person(() => meterForm(household, bill, correction(household)))
    await photographs('施工图片')
    const filename = expect.stringMatching(/^\d{8}\/1001-\d+\.jpg$/)
    const told = { ltdNo: '100', userNo: '1001', filename }
    expect(vi.mocked(uploadFiles).mock.lastCall![2]).toMatchObject(told)
  })

  it("a special treatment names its times and reason, and the household's photos again", async () => {
    const built = { ...household, 施工图片: 'F7,F8' }
    const { taps, enters, photographs } = await person(() =>
      meterForm(built, bill, specialTreatment(built)),
    )
    await photographs('图片')
    await enters({ 申请时间: '2027-01-02', 结束时间: '2027-02-02', 申请原因: '路面未修复' })
    await taps('提交数据')
    expect(sent()![1]).toEqual({
      ...common,
      caliber: '',
      meteruse: '1',
      ifvalidbsh: 0,
      filename: 'F7,F8,F1',
      oldtime: '2027-01-02',
      newtime: '2027-02-02',
      applyinfo: '路面未修复',
    })
  })
})

it('without a network the record waits on the phone, and can be corrected before and after it went', async () => {
  await newPhone()
  const row = { ...householdRow(household), finished: 0, isupload: 0 }
  await onPhone('tb_data_list', { ...row, userno: '1002' }, { ...row, userno: '1001' })
  vi.mocked(uploadFiles).mockResolvedValue({} as never)
  const kept = async () => {
    const rows = await selectSql<BuiltHousehold>('select rowid, * from tb_data_list')
    expect(rows[0]).toMatchObject({ userno: '1002', finished: 0, uparams: null })
    return rows[1]
  }
  const packet = async () => JSON.parse((await kept()).uparams!)

  const built = await person(() => meterForm(household, bill, newMeterOffline(household, bill)))
  await built.enters({ 新表身号: '520' })
  await built.photographs('图片')
  await built.taps('提交')
  expect(await kept()).toMatchObject({ finished: 1, isupload: 0 })
  const first = await packet()
  const photos = await selectSql<{ ipath: string }>('select ipath from pht_record_billno')
  expect(await Promise.all(photos.map(({ ipath }) => isNeededPhoto(ipath)))).toEqual([true])
  expect(first).toMatchObject({ ...common, meterno: '520', ifvalidbsh: 1, filename: '' })

  const correct = async (meterno: string) => {
    const now = await kept()
    const record = householdRecord(now)
    expect(record).toMatchObject(household)
    const { enters, taps, values } = await person(() =>
      meterForm(record, bill, correctionOffline(record, now)),
    )
    await enters({ 新表身号: '0' })
    await taps('重置')
    expect(values.value).toMatchObject({ meterno: JSON.parse(now.uparams!).meterno })
    expect(values.value.photos).toHaveLength(1)
    await enters({ 新表身号: meterno, 水表厂家: '江岸', 水表类型: '旋翼', 水表型号: 'LXS' })
    await taps('保存')
  }
  await correct('521')
  const codes = { factory: '1', metertype: '2', model: '3' }
  expect(await packet()).toEqual({ ...first, ...codes, meterno: '521' })

  await selectSql('update tb_data_list set isupload = 1')
  await correct('522')
  expect(await packet()).toEqual({ ...first, ...codes, meterno: '522', ifvalidbsh: 0 })
  expect(await kept()).toMatchObject({ finished: 1, isupload: 0, meterno: '521' })
  expect(postWorkflow).not.toHaveBeenCalled()
})

describe('a household that was built here and sent', () => {
  const row = (also = {}) => ({
    ...householdRow(household),
    userno: '1001',
    finished: 1,
    isupload: 1,
    uparams: JSON.stringify({ ...common, meterno: 'OLD', newdegree: '0', factory: '1' }),
    ...also,
  })
  const photo = (fileid: string) => ({
    billno: 'B1',
    cardno: 'K1',
    userno: '1001',
    columncode: '',
    isupload: '1',
    fileid,
    iname: fileid,
    ipath: `_doc/${fileid}`,
  })
  const photos = async () =>
    (await selectSql('select fileid from pht_record_billno')).map(({ fileid }) => fileid)

  beforeEach(async () => {
    thisArea.isShowAgency = true
    await newPhone()
    await onPhone('tb_data_list', row())
    await onPhone('pht_record_billno', photo('F1'), photo('F2'))
    storage.set('billDate', household)
  })
  afterEach(() => (thisArea.isShowAgency = false))

  it('takes over what was corrected at the engine since', async () => {
    const built = { ...household, 表身号: 'OLD', 新表起度: '0', 施工图片: 'F2,F3' }
    const { taps, enters } = await person(() => meterForm(built, bill, correction(built)))
    await enters({ 新表身号: 'RIGHT' })
    await taps('修改提交')
    vi.mocked(postWorkflow).mockRejectedValue(new RequestFailed({}))
    const { row } = await openKeptHousehold()
    expect(JSON.parse(row.uparams!)).toMatchObject({ meterno: 'RIGHT', factory: '1', filename: '' })
    expect(row.isupload).toBe(1)
    expect(await photos()).toEqual(['F2', 'F3'])
  })

  const buildsAtOnce = async (meterno: string) => {
    const { taps, enters, photographs } = await person(() =>
      meterForm(household, bill, newMeterOnline(household)),
    )
    await photographs('图片')
    await enters({ 新表身号: meterno })
    return () => taps('提交')
  }

  it.each([
    ['one that nobody had built', { finished: 0, isupload: 0, uparams: null }],
    ['an older record that waits', { isupload: 0, refusal: '表身号已被使用' }],
  ])('gives way to a record that went straight to the engine: %s', async (_, before) => {
    const change = Object.entries(before)
    const set = change.map(([column]) => `${column} = ?`).join()
    await selectSql(
      `update tb_data_list set ${set}`,
      'smartphone',
      change.map(([, value]) => value),
    )
    await onPhone('pht_record_billno', { ...photo(''), fileid: null, isupload: '0', ipath: 'old' })
    vi.mocked(uploadFiles).mockResolvedValue({ statusCode: 200, data: [{ fileid: 'F9' }] } as never)
    const submit = await buildsAtOnce('RIGHT')
    await submit()
    const [now] = await selectSql<BuiltHousehold>('select * from tb_data_list')
    expect(now).toMatchObject({ finished: 1, isupload: 1, refusal: null })
    expect(JSON.parse(now.uparams!)).toMatchObject({ meterno: 'RIGHT', processid: 'P1' })
    expect(await photos()).toEqual(['F9'])
  })

  it.each([
    'came onto the phone while it was built there',
    'lies on a phone that works online by now',
  ])('counts as built once the engine has its record, also where it %s', async (way) => {
    const open = row({ finished: 0, isupload: 0, uparams: null })
    await selectSql('delete from tb_data_list')
    const submit = await buildsAtOnce('RIGHT')
    thisArea.isShowAgency = way.startsWith('came')
    if (!thisArea.isShowAgency) await onPhone('tb_data_list', open)
    vi.mocked(postWorkflow).mockImplementation(async () => {
      if (thisArea.isShowAgency) await onPhone('tb_data_list', open)
      return { success: true, msg: '保存成功' }
    })
    await submit()
    const rows = await selectSql('select finished, isupload from tb_data_list')
    expect(rows).toEqual([{ finished: 1, isupload: 1 }])
  })

  it('goes out as a correction once its user has seen that the engine has another record', async () => {
    const waiting = { ...common, meterno: 'MINE', ifvalidbsh: 1 }
    const refused = { isupload: 0, refusal: '该户已施工，表身号为THEIRS' }
    await selectSql('delete from tb_data_list')
    await onPhone('tb_data_list', row({ ...refused, uparams: JSON.stringify(waiting) }))
    const { row: kept } = await openKeptHousehold()
    await correctHousehold(kept, waiting)
    const [now] = await selectSql<BuiltHousehold>('select uparams, refusal from tb_data_list')
    expect(now.refusal).toBeNull()
    expect(JSON.parse(now.uparams!)).toMatchObject({ meterno: 'MINE', ifvalidbsh: 0 })
  })

  it('is corrected by its maker where the engine has taken his first record without an answer', async () => {
    const first = { ...common, meterno: 'WRONG', ifvalidbsh: 1 }
    await selectSql('delete from tb_data_list')
    await onPhone('tb_data_list', row({ isupload: 0, uparams: JSON.stringify(first) }))
    const built: object[] = []
    vi.mocked(postWorkflow).mockImplementation(async (path, body) => {
      if (path === 'getProjectList') return { success: true, data: built }
      const [{ meterno }] = body as unknown as [{ meterno: string }]
      built.push({ ...household, 表身号: meterno })
      if (meterno === 'WRONG') throw new RequestFailed({ statusCode: 502 })
      return { success: true }
    })
    expect(await households.send()).toMatchObject({ taken: 0, unanswered: 1 })
    await correctHousehold((await openKeptHousehold()).row, { ...first, meterno: 'RIGHT' })
    expect(await households.send()).toMatchObject({ taken: 1 })
  })

  describe('as FIRST', () => {
    const first = { ...common, meterno: 'FIRST', ifvalidbsh: 1 }
    /** The number that the engine has, and how it takes the next record. */
    let engine: { has: string; takes: 'well' | 'not' | 'and is silent' | 'too late' }

    beforeEach(async () => {
      await selectSql('update tb_data_list set uparams = ?', 'smartphone', [JSON.stringify(first)])
      engine = { has: 'FIRST', takes: 'well' }
      vi.mocked(postWorkflow).mockImplementation(async (path, body) => {
        if (path === 'getProjectList')
          return { success: true, data: [{ ...household, 表身号: engine.has }] }
        if (engine.takes === 'not') throw new Refused({ data: { msg: '表身号已被使用' } })
        if (engine.takes !== 'too late')
          engine.has = (body as unknown as [{ meterno: string }])[0].meterno
        if (engine.takes !== 'well') throw new RequestFailed({ errMsg: 'cut' })
        return { success: true }
      })
    })
    const corrects = async (meterno: string) => {
      const { row } = await openKeptHousehold()
      await correctHousehold(row, { ...JSON.parse(row.uparams!), meterno })
    }
    const sends = async (takes: typeof engine.takes = 'well') => {
      engine.takes = takes
      return (await households.send()).left.map(({ reason }) => reason)
    }

    it('keeps the number that the office has corrected while his correction waits', async () => {
      await corrects('FIRST')
      engine.has = 'OFFICE'
      expect(await sends()).toEqual(['该户已施工，表身号为OFFICE'])
      expect(engine.has).toBe('OFFICE')
      // He has seen it, and knows better.
      await corrects('MINE')
      expect(await sends()).toEqual([])
      expect(engine.has).toBe('MINE')
    })

    it.each(['and is silent', 'too late'] as const)(
      'can be corrected again after a correction that the engine takes %s',
      async (takes) => {
        await corrects('SECOND')
        expect(await sends(takes)).toHaveLength(1)
        await corrects('THIRD')
        expect(await sends()).toEqual([])
        expect(engine.has).toBe('THIRD')
      },
    )

    it.each([
      ['has come', 'well', 'SECOND'],
      ['is lost', 'and is silent', 'FIRST'],
    ] as const)(
      "is corrected in no colleague's name who signs in before the answer %s",
      async (_, takes, meterno) => {
        await selectSql('update tb_data_list set isupload = 0')
        await onPhone('tb_data_list', row({ userno: '1002', finished: 0, uparams: null }))
        const { row: kept } = await openKeptHousehold()
        const answer = vi.mocked(postWorkflow).getMockImplementation()!
        let goOn = () => {}
        const line = new Promise<void>((resolve) => (goOn = resolve))
        vi.mocked(postWorkflow).mockImplementation((...asked) => line.then(() => answer(...asked)))
        const sending = sends(takes)
        await vi.waitFor(() => expect(postWorkflow).toHaveBeenCalled())
        const correcting = correctHousehold(kept, { ...first, meterno: 'SECOND' }).catch(() => {})
        storage.set('userno', '1002')
        goOn()
        await Promise.all([sending, correcting])
        const [own, foreign] = await selectSql<BuiltHousehold>('select * from tb_data_list')
        expect(JSON.parse(own.uparams!)).toMatchObject({ meterno })
        expect(foreign.finished).toBe(0)
      },
    )

    it('is built again after a refused correction was given up without a network', async () => {
      await corrects('SECOND')
      expect(await sends('not')).toEqual(['表身号已被使用'])
      const [{ rowid, hostusername: name }] = await selectSql<BuiltHousehold>(
        'select rowid, * from tb_data_list',
      )
      expect(await households.giveUp({ rowid, name })).toBe('done')
      await keepHousehold('B1', household, { ...first, meterno: 'NEW' })
      expect(await sends()).toEqual([])
      expect(engine.has).toBe('NEW')
    })
  })

  it('goes out after all if it was recorded anew while another record was on its way', async () => {
    const submit = await buildsAtOnce('SLOW')
    let answer = (_: unknown) => {}
    vi.mocked(postWorkflow).mockReturnValue(new Promise((resolve) => (answer = resolve)) as never)
    const sending = submit()
    await vi.waitFor(() => expect(postWorkflow).toHaveBeenCalled())
    await keepHousehold('B1', household, { ...common, meterno: 'NEWER' })
    answer({ success: true, msg: '保存成功' })
    await sending
    const [now] = await selectSql<BuiltHousehold>('select * from tb_data_list')
    expect(now.isupload).toBe(0)
    expect(JSON.parse(now.uparams!).meterno).toBe('NEWER')
    expect(await photos()).toEqual(['F1', 'F2'])
  })

  it("is marked in the engine's lists while its record waits, which opens there", async () => {
    const others = { ...household, 客户编号: 'K2', 业主名称: '李四' }
    vi.mocked(postWorkflow).mockResolvedValue({ success: true, data: [household, others] } as never)
    const shown = async (ListType: string) => {
      const { list } = householdList({ ...bill, ListType })
      const { rows } = await list.load({ page: 1, size: 20, tab: 0 })
      return rows!.map((row) => [list.card!(row, 0).tags?.[0]?.text, list.opens!(row, 0)!.page])
    }
    const other = (page: string) => [undefined, `/pages/data/dpackage/${page}`]
    expect(await shown('3')).toEqual([other('doneConstruction'), other('doneConstruction')])
    await selectSql('update tb_data_list set isupload = 0')
    const waiting = ['未上传', '/pages/business/bnetcopy/ListSubstance']
    expect(await shown('1')).toEqual([waiting, other('constructionList_Substance')])
    expect(await shown('3')).toEqual([waiting, other('doneConstruction')])
  })

  it("opens with the engine's record, but not over a correction that waits", async () => {
    const now = { ...household, 表身号: 'OFFICE', 施工图片: 'F9' }
    vi.mocked(postWorkflow).mockResolvedValue({ success: true, data: [now] } as never)
    expect(JSON.parse((await openKeptHousehold()).row.uparams!).meterno).toBe('OFFICE')
    expect(await photos()).toEqual(['F9'])

    const mine = JSON.stringify({ ...common, meterno: 'MINE' })
    await selectSql('update tb_data_list set isupload = 0, uparams = ?', 'smartphone', [mine])
    expect(JSON.parse((await openKeptHousehold()).row.uparams!).meterno).toBe('MINE')
  })

  it('is listed, and a search finds those that wait, too', async () => {
    await onPhone('tb_data_list', row({ clientno: 'K2', billno: 'B2', isupload: 0 }))
    const { show, search, current } = useList(builtOffline())
    const bills = () => current.value.rows?.map(({ billno }) => billno)
    await show()
    expect(bills()).toEqual(['B1'])
    search()
    await vi.waitFor(() => expect(bills()).toEqual(['B1', 'B2']))
  })
})
