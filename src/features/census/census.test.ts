import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { addressAt } from '@/api/geocoder'
import { uploadPhotos } from '@/api/file'
import { addStrayMeter, uploadSurvey } from '@/api/census'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { pointText } from '@/common/position'
import { text } from '@/common/stored'
import type { Aid } from '@/engines/forms'
import { person } from '@/engines/forms/person.fake'
import { pickImages } from '@/platform/camera'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { database } from '@/platform/database'
import { gcj02ToBd09 } from '@/platform/datum'
import { files } from '@/platform/files'
import { getLocation, type Fix } from '@/platform/location'
import { storage } from '@/platform/storage'
import { capture, taskOf } from './surveyForm'
import type { Task } from './surveyFindings'
import { strayMeter } from './strayMeter'
import { isOverdue } from './surveyCard'
import type { Placed } from './surveyPosition'
import { communityTasks } from './surveyTasks'
import { giveUpSurvey, sendSurveys } from './surveyUpload'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/location', async (original) => ({
  ...(await original<object>()),
  getLocation: vi.fn(),
}))
vi.mock('@/platform/navigation')
vi.mock('@/api/geocoder')
vi.mock('@/api/census')
vi.mock('@/api/file', async (original) => ({
  ...(await original<object>()),
  uploadPhotos: vi.fn(),
}))

const SAVED = '已保存，请在“普查上传”中上传'

const entry = (xm: string, pam: string, pav = pam) => ({ pan: xm, xm, pam, pav })
const task = {
  id: 7,
  clientId: 'K1',
  meterNo: '4180',
  caliber: 15,
  thisTo: '100',
  copyUser: '1001',
  finished: 0,
  isupload: 0,
  mobileNo: 'undefined',
  waterStatus: '77',
  runCondition: '无,X9',
  surveyAddress: '青石巷3号',
  gpspoint: '118.8,32.05',
  communityNo: 'XQ1',
}

beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(withLoading).mockImplementation(async (_, run) => run({} as never))
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(getLocation).mockRejectedValue(new Error())
  for (const name of ['formDrafts', 'loginRunOut']) storage.remove(name)
  storage.set('userno', '1001')
  storage.set(
    'misDictionary',
    JSON.stringify([
      ...['相符', '不相符', '看不清'].map((code) => entry('表身号情况', code)),
      ...['相符', '不相符'].map((code) => entry('普查口径情况', code)),
      ...['无', '水量异常'].map((code) => entry('运行情况', code)),
      ...[entry('二次加压', '0', '无'), entry('普查挂表方式', '墙表'), entry('汉字是否', '是')],
      entry('用水状态', '1', '正常'),
      entry('片区', '1', '河东'),
      ...['15', '50'].map((code) => entry('水表口径', code, `DN${code}`)),
    ]),
  )
  await newPhone()
})

const open = async (changes: object = {}) => {
  await onPhone('tb_task_pc', { ...task, ...changes })
  return person(async () => capture((await taskOf({ clientId: 'K1' }))!))
}
const again = () => person(async () => capture((await taskOf({ clientId: 'K1' }))!))
const kept = async () => (await taskOf({ clientId: 'K1' })) as Task

it('keeps what nobody changed as it came, known to the phone or not', async () => {
  const { enters, taps } = await open()
  await enters({ 表箱号: ' BX 1 ', 水表行至: '95' })
  expect(toast).toHaveBeenCalledWith(expect.stringContaining('会传错水量'), { duration: 4000 })
  await taps('暂存')
  expect(await kept()).toMatchObject({
    waterStatus: '77',
    runCondition: '无,X9,水量异常',
    meterBoxNo: 'BX1',
    meterCondition: '相符',
    hangMethod: '墙表',
    surveyCaliber: '15',
    surveyMeterNo: '4180',
    communityNo: 'XQ1',
    finished: 0,
  })
})

it('takes back what a typing error told, but not what the user ticked', async () => {
  const { enters, taps, values } = await open({ runCondition: '无' })
  const conditions = () => values.value.runCondition.map(({ value }) => value)
  await enters({ 水表行至: '9' })
  expect(conditions()).toEqual(['无', '水量异常'])
  await enters({ 水表行至: '900' })
  expect(conditions()).toEqual(['无'])
  await enters({ 运行情况: '无,水量异常' })
  await enters({ 水表行至: '95' })
  await enters({ 水表行至: '950' })
  expect(conditions()).toEqual(['无', '水量异常'])

  await enters({ 普查表身号: '999', 表箱号: 'BX1' })
  await taps('提交')
  expect(toast).not.toHaveBeenLastCalledWith(SAVED)
  await enters({ 表身号: '相符' })
  expect(values.value.surveyMeterNo).toBe('4180')
})

it.each(['', '100'])('finds the reading "%s" again where 100 was read before', async (typed) => {
  const first = await open()
  await first.enters({ 水表行至: typed })
  await first.taps('暂存')
  expect(await kept()).toMatchObject({ surveyReading: '100' })
  expect((await again()).values.value.surveyReading).toBe(typed)
})

it.each([
  ['an earlier version saved', { hangMethod: '墙表' }, ''],
  ['the office sent back', { status: 4 }, '100'],
  ['the office sent back and an earlier version saved', { status: 4, hangMethod: '墙表' }, ''],
])('knows what the previous reading means in a survey that %s', async (_, row, reading) => {
  const { values } = await open({ surveyReading: '100', ...row })
  expect(values.value.surveyReading).toBe(reading)
})

it('takes another number than the one on file for 不相符, and nothing that the user chose', async () => {
  const { enters, values } = await open()
  const chosen = async (answers: Record<string, string>) => {
    await enters(answers)
    return values.value.meterCondition?.text
  }
  expect(await chosen({ 普查表身号: '999' })).toBe('不相符')
  expect(await chosen({ 普查表身号: '4180' })).toBe('相符')
  expect(await chosen({ 表身号: '不相符', 普查表身号: '998' })).toBe('不相符')
  expect(await chosen({ 普查表身号: '4180' })).toBe('不相符')
  expect(await chosen({ 表身号: '看不清', 普查表身号: '41' })).toBe('看不清')
})

it('leaves nothing of a survey that is given up but what was wrong about the customer', async () => {
  vi.mocked(pickImages).mockResolvedValue([new Blob(['x'])])
  const { enters, photographs, taps } = await open({ mobileNo: '139' })
  await photographs('表情况（必填，至少两张）')
  await photographs('其他情况：')
  await enters({ 水表行至: '120', 表箱号: 'BX1', 备注: '要梯子' })
  await taps('暂存')
  await selectSql('update tb_task_pc set finished = 1')
  await enters({ 备注: '要长梯子' })
  await nextTick()
  // Of the customer's reading, from a page that knew no task.
  await onPhone('pht_record', { clientId: 'K1', iname: 'dial', type: 'zc', imgtype: 'jpg' })

  expect(await giveUpSurvey({ clientId: 'K1', id: 7 })).toBe(true)
  const { values } = await again()
  expect(values.value).toMatchObject({
    ...{ surveyReading: '', meterBoxNo: '', surveyAddress: '', gpspoint: '', remark: '' },
    ...{ photoFile: [], otherPhotoFile: [], surveyMeterNo: '4180', waterStatus: undefined },
  })
  const row = { mobileNo: '139', caliber: 15, hangMethod: null, finished: 0 }
  expect(await kept()).toMatchObject(row)
  expect(await selectSql('select iname from pht_record')).toEqual([{ iname: 'dial' }])
})

it("isn't given up while it is on its way, and a correction keeps its photos", async () => {
  vi.mocked(pickImages).mockResolvedValue([new Blob(['x'])])
  vi.mocked(uploadPhotos).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as never)
  let answer = (_: { code: number }) => {}
  vi.mocked(uploadSurvey).mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  const { enters, photographs, taps } = await open({ finished: 1, waterStatus: '01' })
  for (let times = 0; times < 2; times++) await photographs('表情况（必填，至少两张）')
  const sending = sendSurveys([{ clientId: 'K1' }])
  await vi.waitFor(() => expect(uploadSurvey).toHaveBeenCalled())
  const givenUp = giveUpSurvey({ clientId: 'K1', id: 7 })
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('正在上传，请稍后再放弃'))
  await enters({ 表箱号: 'BX2', 水表行至: '120' })
  const saving = taps('提交')
  answer({ code: 500 })
  await Promise.all([sending, saving])
  expect(await givenUp).toBe(false)
  expect(await kept()).toMatchObject({ finished: 1, meterBoxNo: 'BX2' })
  expect(await selectSql('select count(*) n from pht_record')).toEqual([{ n: 2 }])
})

it('asks for what is missing, and is done only when all is kept', async () => {
  const { enters, taps, values } = await open({ waterStatus: null })
  const says = async (words: string) => {
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith(words)
  }
  await says('请填写完整信息')
  await enters({ 用水状态: '正常', 表箱号: 'BX-', 水表行至: '120', 口径: '不相符' })
  await says('表箱号请以数字或字母结尾')
  await enters({ 表箱号: 'BX-1', 普查口径: 'DN15' })
  await says('请选择上传至少两张图片')
  const photo = (name: string) => ({ name, path: name, state: 'waiting' as const })
  values.value.photoFile.push(photo('a.jpg'), photo('b.jpg'))
  await says('请正确填写普查口径')
  expect(await kept()).toMatchObject({ finished: 0, meterBoxNo: null })
  await enters({ 普查口径: 'DN50' })
  await says(SAVED)
  expect(await kept()).toMatchObject({ finished: 1, surveyCaliber: '50', photoFile: 'a.jpg,b.jpg' })
  storage.set('loginRunOut', true)
  await enters({ 备注: '要梯子' })
  await says(SAVED)
})

describe('the place', () => {
  const METER = '表情况（必填，至少两张）'
  const nowhere = { gpspoint: null, surveyAddress: null }
  const latitudes = { meter: 32.05, door: 32.0502, office: 32.09 }
  type Spot = keyof typeof latitudes
  const pointAt = (spot: Spot) =>
    pointText(gcj02ToBd09({ longitude: 118.8, latitude: latitudes[spot] }))

  function goTo(spot: Spot | 'cellar', { offline = false } = {}) {
    if (spot === 'cellar') return void vi.mocked(getLocation).mockRejectedValue(new Error())
    vi.mocked(getLocation).mockResolvedValue({ longitude: 118.8, latitude: latitudes[spot] })
    vi.mocked(addressAt).mockImplementation(async (at) => {
      if (offline) throw new Error()
      const isNear = ([, latitude]: [string, number]) => Math.abs(latitude - at.latitude) < 1e-5
      return { address: Object.entries(latitudes).find(isNear)![0], recommend: '' }
    })
  }
  /** What the form finds by itself stands there. */
  const looksAt = async (opened = again()) => {
    const form = await opened
    await vi.waitFor(() => expect(form.values.value.surveyAddress).not.toBe(''))
    return form
  }
  const placeOf = ({ gpspoint, surveyAddress }: Record<keyof Placed, unknown>) => [
    text(gpspoint),
    text(surveyAddress),
  ]
  const isKept = async (spot: Spot, address: string = spot) =>
    expect(placeOf(await kept())).toEqual([pointAt(spot), address])

  async function tapIcon<V extends object>({
    form,
    answer,
    values,
  }: Awaited<ReturnType<typeof person<V>>>) {
    const field = form.value!.fields.find((each) => 'aid' in each && each.aid?.icon === 'place')
    const { aid } = field as { aid: Aid<object> }
    answer(field as never, await aid.bring(values.value))
  }

  beforeEach(() => void vi.mocked(pickImages).mockResolvedValue([new Blob(['x'])]))

  it('is that of the photo, wherever the survey is looked at before or finished after', async () => {
    goTo('office')
    const early = await looksAt(open(nowhere))
    await early.enters({ 备注: '要梯子' })
    await early.taps('暂存')
    expect(placeOf(await kept())).toEqual(['', ''])
    goTo('meter')
    const { photographs } = await looksAt()
    await photographs(METER)
    await vi.waitFor(() => isKept('meter'))
    goTo('office')
    const late = await looksAt()
    expect(late.restored.value).toBe(false)
    await late.photographs(METER)
    await late.enters({ 用水状态: '正常', 表箱号: 'BX1', 水表行至: '120' })
    await late.taps('提交')
    expect(toast).toHaveBeenCalledWith(SAVED)
    await isKept('meter')
  })

  it.each<[string, Spot, Spot | 'cellar', boolean, [Spot, string]]>([
    ['is taken anew with the first photo', 'office', 'meter', false, ['meter', 'meter']],
    ['has no other address where nobody knows its own', 'office', 'meter', true, ['meter', '']],
    ['has the one that was found beside it', 'door', 'meter', true, ['meter', 'door']],
    ['is that of the opening without a fix', 'door', 'cellar', false, ['door', 'door']],
  ])('%s', async (_, opened, photographed, offline, [spot, address]) => {
    goTo(opened)
    const { photographs, taps } = await looksAt(open(nowhere))
    goTo(photographed, { offline })
    await photographs(METER)
    await taps('暂存')
    await isKept(spot, address)
  })

  it('leaves a typed address alone, and finds one that is missing at the meter', async () => {
    goTo('meter', { offline: true })
    const first = await open(nowhere)
    await first.photographs(METER)
    await first.taps('暂存')
    await isKept('meter', '')
    goTo('office')
    const second = await looksAt()
    expect(second.values.value.surveyAddress).toBe('meter')
    await second.enters({ 普查地址: '后院' })
    await second.photographs(METER)
    await second.taps('暂存')
    await isKept('meter', '后院')
  })

  it('is found by whoever opens the survey again before the fix is there', async () => {
    goTo('meter')
    const left = effectScope()
    await onPhone('tb_task_pc', { ...task, ...nowhere })
    const { photographs } = await left.run(looksAt)!
    goTo('cellar')
    let fix = (_: Fix) => {}
    vi.mocked(getLocation).mockReturnValueOnce(new Promise((resolve) => (fix = resolve)))
    await photographs(METER)
    left.stop()
    const opened = again()
    await selectSql('select 1') // by now it has read the row
    fix({ longitude: 118.8, latitude: latitudes.meter })
    await (await opened).taps('暂存')
    await isKept('meter')
  })

  /** Where somebody takes photos (+) and deletes the oldest ones (-). At "|" he puts the survey aside and opens it again. */
  it.each<[string, Spot]>([
    ['office + meter -+', 'meter'],
    ['office + meter ++ office -', 'meter'],
    ['office + meter ++ | office -', 'meter'],
    ['office ++ | meter --+', 'meter'],
    ['office ++ | meter ++--', 'meter'],
    ['office + - | meter +', 'meter'],
    // Without a fix it stays where it was, until there is one.
    ['meter ++ | cellar --++', 'meter'],
    ['meter ++ | cellar --++ | office +', 'meter'],
    ['office ++ | cellar --+ meter +', 'meter'],
    ['meter ++ | meter ++ office --', 'meter'],
    ['meter ++ | office +-', 'meter'],
  ])('of %s is %s', async (steps, spot) => {
    await onPhone('tb_task_pc', { ...task, ...nowhere })
    for (const opening of steps.split(' | ')) {
      const { photographs, photos, taps, values } = await again()
      for (const step of opening.split(' '))
        if (/^\w/.test(step)) goTo(step as Spot)
        else
          for (const what of step)
            if (what === '+') await photographs(METER)
            else await photos('photoFile').remove(values.value.photoFile[0])
      await taps('暂存')
    }
    await isKept(spot)
  })

  it('of a survey that is done follows its photos, too, though it is left without being submitted', async () => {
    goTo('meter')
    const first = await open(nowhere)
    for (let photo = 0; photo < 2; photo++) await first.photographs(METER)
    await first.enters({ 用水状态: '正常', 表箱号: 'BX1', 水表行至: '120' })
    await first.taps('提交')
    for (const [spot, offline] of [['door'], ['meter'], ['office', true]] as const) {
      const { photographs, photos, restored, values } = await again()
      expect(restored.value).toBe(false)
      const old = [...values.value.photoFile]
      goTo(spot, { offline })
      for (let photo = 0; photo < 2; photo++) await photographs(METER)
      for (const photo of old) await photos('photoFile').remove(photo)
      await photos('photoFile').kept()
      await isKept(offline ? 'meter' : spot) // without an address it would be incomplete
    }
  })

  it.each([
    ['office', false],
    // Its address is only found when the survey is opened again.
    ['', true],
  ])('goes with the only photo at a later opening, too (%s)', async (address, offline) => {
    goTo('office', { offline })
    const { photographs } = await open(nowhere)
    await photographs(METER)
    await vi.waitFor(() => isKept('office', address))
    goTo('office')
    const { photos, ...later } = await looksAt()
    goTo('meter')
    await photos('photoFile').remove(later.values.value.photoFile[0])
    await later.photographs(METER)
    await later.taps('暂存')
    await isKept('meter')
  })

  it('is that of the photos that take the place of earlier ones, though they were taken first', async () => {
    goTo('office')
    const first = await looksAt(open(nowhere))
    for (let photo = 0; photo < 2; photo++) await first.photographs(METER)
    await vi.waitFor(() => isKept('office'))
    const { photographs, photos, taps, values } = await looksAt()
    const { remove, kept: settled, tiles } = photos('photoFile')
    const [one, other] = values.value.photoFile
    goTo('meter')
    await photographs(METER)
    await remove(one)
    await settled()
    await isKept('office')
    await remove(other)
    await settled()
    await isKept('meter')
    tiles()[1].undo!()
    await vi.waitFor(() => isKept('office'))
    await taps('暂存')
  })

  it.each([
    ['came with the task', false, '青石巷3号'],
    ['came by the icon', true, 'door'],
  ])('is that of the next photo at a later opening, though it %s', async (_, byIcon, address) => {
    const first = await open()
    goTo('office')
    if (byIcon) await tapIcon(first)
    await first.photographs(METER)
    await first.photos('photoFile').kept()
    const later = await again()
    const { remove } = later.photos('photoFile')
    await remove(later.values.value.photoFile[0])
    goTo('door')
    await later.photographs(METER)
    await later.taps('暂存')
    await isKept('door', address)
  })

  it.each([
    ['后院', 'before', '后院'],
    ['后院', 'after', '后院'],
    ['', 'after', 'meter'],
  ])(
    'of a survey that came back with the address "%s" typed and whose new photos are taken %s the old ones go has %s',
    async (typed, order, address) => {
      goTo('office')
      const first = await looksAt(open(nowhere))
      if (typed) await first.enters({ 普查地址: typed })
      for (let photo = 0; photo < 2; photo++) await first.photographs(METER)
      await first.taps('暂存')
      await selectSql('update tb_task_pc set foundPlace = null') // the server doesn't know it
      const { photographs, photos, taps, values } = await again()
      const old = [...values.value.photoFile]
      goTo('meter')
      if (order === 'before') await photographs(METER)
      for (const photo of old) await photos('photoFile').remove(photo)
      if (order === 'after') await photographs(METER)
      await taps('暂存')
      await isKept('meter', address)
    },
  )

  it.each<[string, string, Spot | 'cellar', Spot, string]>([
    ['found', 'office', 'meter', 'meter', 'meter'],
    ['typed', '后院', 'meter', 'meter', '后院'],
    ['found', 'office', 'cellar', 'office', 'office'],
  ])(
    'of a survey whose photos a colleague has, with an address that was %s (%s), is that of the first one taken anew: %s',
    async (_, surveyAddress, at, spot, address) => {
      goTo('office')
      const { photographs, taps } = await open({ gpspoint: pointAt('office'), surveyAddress })
      goTo(at)
      await photographs(METER)
      await taps('暂存')
      await isKept(spot, address)
    },
  )

  it.each<[string, Spot, boolean, string]>([
    ['office', 'meter', true, ''],
    ['', 'office', false, 'office'],
  ])(
    'of a survey that an earlier version left at the office with the address "%s" is that of a photo at the %s (offline: %s), with "%s"',
    async (surveyAddress, spot, offline, address) => {
      const left = { gpspoint: pointAt('office'), surveyAddress }
      goTo(spot, { offline })
      const { photographs, taps } = await open({ ...left, foundPlace: JSON.stringify(left) })
      await photographs(METER)
      await taps('暂存')
      await isKept(spot, address)
    },
  )

  it('is that of a photo whose fix comes only after the first one was deleted and the survey put aside', async () => {
    goTo('office')
    const { photographs, photos, taps, values } = await looksAt(open(nowhere))
    await photographs(METER)
    await photos('photoFile').kept()
    goTo('meter')
    let fix = (_: Fix) => {}
    vi.mocked(getLocation).mockReturnValueOnce(new Promise((resolve) => (fix = resolve)))
    await photographs(METER)
    await photos('photoFile').remove(values.value.photoFile[0])
    const putAside = taps('暂存')
    await new Promise((passed) => setTimeout(passed))
    fix({ longitude: 118.8, latitude: latitudes.meter })
    await putAside
    await isKept('meter')
  })

  it.each([
    ['once there was a photo', true],
    ['before the first photo', false],
  ])('stays where the icon was tapped %s', async (_, hasPhoto) => {
    goTo('door')
    const first = await looksAt(open(nowhere))
    if (hasPhoto) await first.photographs(METER)
    goTo('meter')
    await tapIcon(first)
    goTo('office')
    const later = await looksAt()
    for (let photo = 0; photo < 2; photo++) await later.photographs(METER)
    await later.taps('暂存')
    await isKept('meter')
  })

  it('stays with the photos that are left, also if they were taken without a fix', async () => {
    goTo('door')
    const { photographs, photos, taps, values } = await looksAt(open(nowhere))
    goTo('cellar')
    for (let photo = 0; photo < 2; photo++) await photographs(METER)
    await photos('photoFile').remove(values.value.photoFile[0])
    await taps('暂存')
    await isKept('door')
  })

  it('comes back with its photo, wherever that is', async () => {
    goTo('meter')
    const first = await looksAt(open(nowhere))
    await first.photographs(METER)
    await first.photographs(METER)
    await vi.waitFor(() => isKept('meter'))
    goTo('office')
    for (const { photos, photographs, taps, values } of [first, await looksAt()]) {
      const { remove, kept, tiles } = photos('photoFile')
      for (const photo of [...values.value.photoFile]) await remove(photo)
      await photographs(METER)
      await kept()
      await isKept('office')
      tiles()[0].undo!()
      await vi.waitFor(() => isKept('meter'))
      await taps('暂存')
      await isKept('meter')
    }
  })

  it('never comes with a photo that only goes or comes back', async () => {
    goTo('cellar')
    const first = await open(nowhere)
    for (let photo = 0; photo < 2; photo++) await first.photographs(METER)
    await first.photos('photoFile').kept()
    goTo('office')
    const { photos, values } = await looksAt()
    const { remove, kept: settled, tiles } = photos('photoFile')
    await remove(values.value.photoFile[0])
    await settled()
    tiles()[0].undo!()
    await vi.waitFor(() => expect(values.value.photoFile).toHaveLength(2))
    await settled()
    expect(placeOf(await kept())).toEqual(['', ''])
  })

  it('stays where the icon was tapped, also if that brought the same place', async () => {
    goTo('meter')
    await tapIcon(await looksAt(open(nowhere)))
    goTo('office')
    expect(placeOf((await looksAt()).values.value)).toEqual([pointAt('meter'), 'meter'])
  })

  it('of a meter without household is that of its own photos, too', async () => {
    vi.mocked(uploadPhotos).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as never)
    vi.mocked(addStrayMeter).mockResolvedValue({ code: 200 })
    const PHOTOS = '表情况（必填，最少三张）'
    goTo('office')
    const early = await person(strayMeter)
    await early.photographs(PHOTOS)
    await early.photos('photoFile').kept()
    await nextTick()
    const stray = await person(strayMeter)
    const { enters, photographs, photos, taps, values } = stray
    const stands = (spot: Spot) => expect(values.value.gpspoint).toBe(pointAt(spot))
    goTo('meter')
    await photos('photoFile').remove(values.value.photoFile[0])
    photos('photoFile').tiles()[0].undo!()
    await vi.waitFor(() => expect(values.value.photoFile).toHaveLength(1))
    stands('office')
    await photos('photoFile').remove(values.value.photoFile[0])
    for (let photo = 0; photo < 3; photo++) await photographs(PHOTOS)
    await photos('photoFile').kept()
    stands('meter')
    goTo('door')
    await tapIcon(stray)
    goTo('office')
    await photographs(PHOTOS)
    await photos('photoFile').remove(values.value.photoFile[0])
    await enters({ 普查表身号: '41', 普查口径: 'DN15', 水表行至: '0', 普查地址: '后院' })
    await enters({ 表箱号: 'BX1', 片区: '河东' })
    await taps('提交')
    const sent = { gpspoint: pointAt('door'), surveyAddress: '后院' }
    expect(addStrayMeter).toHaveBeenCalledWith(expect.objectContaining(sent))
  })

  it('is asked for at the end where there never was a fix, and only for what goes out', async () => {
    storage.set('ObtainPintGps', '1,1')
    goTo('cellar')
    const { enters, photographs, taps, values } = await open({ gpspoint: null, waterStatus: '1' })
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('获取定位失败')
    goTo('office')
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('表箱号为空')
    expect(values.value.gpspoint).toBe('')
    goTo('cellar')
    await photographs(METER)
    await photographs(METER)
    await enters({ 表箱号: 'BX1', 水表行至: '120' })
    goTo('door')
    await taps('提交')
    await isKept('door', '青石巷3号')
  })
})

it('is neither listed nor opened for a colleague', async () => {
  await onPhone('tb_task_pc', task)
  const seen = async () => {
    const list = communityTasks({ communityNo: 'XQ1' }, () => 'assignDate')
    const { rows } = await list.load({ tab: 0, page: 1, size: 9 })
    return [rows!.length, (await taskOf({ clientId: 'K1' }))?.id]
  }
  expect(await seen()).toEqual([1, 7])
  storage.set('userno', '1002')
  expect(await seen()).toEqual([0, undefined])
})

it('keeps no draft of a place that it found by itself, but of what was typed meanwhile', async () => {
  let fix = (_: Fix) => {}
  vi.mocked(getLocation).mockReturnValue(new Promise((resolve) => (fix = resolve)))
  vi.mocked(addressAt).mockResolvedValue({ address: '青石巷5号' } as never)
  const untouched = await open({ gpspoint: null, surveyAddress: null })
  fix({ longitude: 118.8, latitude: 32.05 } as Fix)
  await vi.waitFor(() => expect(untouched.values.value.surveyAddress).toBe('青石巷5号'))
  await nextTick()
  expect(storage.get('formDrafts') ?? {}).toEqual({})

  vi.mocked(getLocation).mockReturnValue(new Promise((resolve) => (fix = resolve)))
  const typed = await again()
  await typed.enters({ 普查地址: '青石巷7号' })
  fix({ longitude: 118.8, latitude: 32.05 } as Fix)
  await vi.waitFor(() => expect(typed.values.value.gpspoint).not.toBe(''))
  await nextTick()
  expect(Object.values(storage.get<object>('formDrafts')!)).toMatchObject([
    { answers: { surveyAddress: '青石巷7号' } },
  ])
})

it('goes to the server after its photos; one whose photo stays behind holds up no other', async () => {
  const done = { ...task, finished: 1 }
  const nobodys = { ...done, clientId: 'K2', copyUser: 'undefined' }
  await onPhone('tb_task_pc', done, nobodys, { ...done, copyUser: '1002' })
  for (const clientId of ['K1', 'K2']) {
    const [iname, ipath] = [`${clientId}.jpg`, `photos/${clientId}`]
    await files.save(ipath, new Blob(['x']))
    await onPhone('pht_record', {
      clientId,
      iname,
      ipath,
      type: 'pc1',
      imgtype: 'jpg',
      isupload: '0',
      userno: '1001',
    })
  }
  vi.mocked(uploadPhotos).mockImplementation(async ([{ filename }]) => {
    const data = filename === 'K1.jpg' ? { code: 200 } : { code: 500, msg: '照片过大' }
    return { statusCode: 200, data } as Awaited<ReturnType<typeof uploadPhotos>>
  })
  vi.mocked(uploadSurvey).mockResolvedValue({ code: 200 })
  const results = await sendSurveys([{ clientId: 'K1' }, { clientId: 'K2' }])
  expect(results).toMatchObject([
    { left: [{ name: 'K2', reason: '照片过大' }] },
    { taken: 1, left: [{ name: 'K2', reason: '照片未上传' }] },
  ])
  expect(uploadSurvey).toHaveBeenCalledTimes(1)
  expect(vi.mocked(uploadSurvey).mock.calls[0][0]).toMatchObject([
    { clientId: 'K1', copyUser: '1001', mobileNo: null, waterStatus: '77', ycbz: null },
  ])
  expect(vi.mocked(uploadSurvey).mock.calls[0][0][0]).not.toHaveProperty('isread')
  const sent = 'select clientId, copyUser from tb_task_pc where isupload = 1'
  expect(await selectSql(sent)).toEqual([{ clientId: 'K1', copyUser: '1001' }])
})

it("doesn't wait for the photos that a colleague took for the same task, and doesn't name them", async () => {
  vi.mocked(uploadPhotos).mockImplementation(async ([{ filename }]) => {
    const data = { code: filename.includes('1001-') ? 200 : 500 }
    return { statusCode: 200, data } as Awaited<ReturnType<typeof uploadPhotos>>
  })
  vi.mocked(pickImages).mockResolvedValue([new Blob(['x'])])
  const place = '表情况（必填，至少两张）'
  storage.set('userno', '1002')
  const colleague = await open({ copyUser: '1002' })
  await colleague.photographs(place)
  storage.set('userno', '1001')
  const { enters, photographs, taps, values } = await open()
  expect(values.value.photoFile).toEqual([])
  await photographs(place)
  await photographs(place)
  await enters({ 表箱号: 'BX1', 水表行至: '120', 运行情况: '无' })
  await taps('提交')
  vi.mocked(uploadSurvey).mockResolvedValue({ code: 200 })
  expect(await sendSurveys([{ clientId: 'K1' }])).toMatchObject([{}, { taken: 1, left: [] }])
  const [[survey]] = vi.mocked(uploadSurvey).mock.calls[0]
  expect(survey.photoFile).toMatch(/^[^,]*1001-[^,]*,[^,]*1001-[^,]*$/)
})

it('can be sent again after a full phone has broken an upload off', async () => {
  await onPhone('tb_task_pc', { ...task, finished: 1 })
  const lost = { clientId: 'K1', iname: 'x.jpg', ipath: 'photos/lost', type: 'pc1', imgtype: 'jpg' }
  await onPhone('pht_record', { ...lost, isupload: '0', userno: '1001' })
  vi.mocked(uploadSurvey).mockResolvedValue({ code: 200 })
  const full = vi.spyOn(database, 'transaction').mockRejectedValueOnce(new Error('disk is full'))
  expect(await sendSurveys([{ clientId: 'K1' }])).toMatchObject([{ taken: 0, stop: true }])
  full.mockRestore()
  expect(await sendSurveys([{ clientId: 'K1' }])).toMatchObject([{}, { taken: 1, left: [] }])
})

test.each([
  ['2026-06-18', true],
  ['2026-06-18 09:00', true],
  ['2026-06-19', false],
  ['undefined', false],
])('a task planned for %s is overdue on the 18th: %s', (day, overdue) => {
  vi.useFakeTimers({ now: new Date(2026, 5, 18) })
  expect(isOverdue(day)).toBe(overdue)
  vi.useRealTimers()
})
