import { beforeEach, expect, it, vi } from 'vitest'
import { uploadOrRefuse } from '@/api/salary'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { OVERTAKEN } from '@/features/reading'
import { chooseOne, confirm, toast, withLoading } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { noteReadingPeriod } from '../readingPeriod'
import { useRefusedReadings } from './refusedReadings'
import { uploadResults } from './runningUpload'
import { everyReading } from './uploads'

vi.mock('@/api/salary')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

/** The server has refused it only together with others. */
const TOGETHER = ''

const READ = { finished: 1, isupload: 0, copyUser: '1001', thisTO: '10', scantime: '202701' }
const reading = (clientId: string, refusal: string, more = {}) => ({
  clientId,
  refusal,
  ...READ,
  ...more,
})

async function open() {
  let shown: unknown
  vi.mocked(onPageShow).mockImplementation((show) => void (shown = show()))
  const page = useRefusedReadings(() => {})
  await shown
  const of = (clientId: string) => page.readings.value.find((row) => row.clientId === clientId)!
  return { ...page, of }
}

beforeEach(async () => {
  vi.resetAllMocks()
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  await newPhone()
  await onPhone(
    'tb_task',
    reading('a', '忙'),
    reading('b', '忙'),
    reading('c', '已销户'),
    reading('his', '忙', { copyUser: '1002' }),
    reading('new', '忙', { scantime: '202702' }),
    reading('main', '总表户号未上传', { scantime: '202702' }),
    reading('overtaken', OVERTAKEN),
    reading('one of many', TOGETHER),
    reading('one of his many', TOGETHER, { copyUser: '1002' }),
  )
})

it('tells readings of the last period, once there is a new one', async () => {
  const marked = async () => (await open()).readings.value.filter(({ mark }) => mark === '上期')
  expect(await marked()).toEqual([])
  noteReadingPeriod('202702')
  const names = (await marked()).map(({ clientId }) => clientId)
  expect(names).toEqual(['a', 'b', 'c', 'his', 'overtaken', 'one of many'])
  const { of } = await open()
  expect([of('a').canSendAgain, of('overtaken').canSendAgain]).toEqual([true, false])
})

it('shows nobody what was refused only together with others, until it holds up new tasks', async () => {
  const reasons = async () => {
    const { of } = await open()
    return ['one of many', 'one of his many'].map((clientId) => of(clientId)?.reason)
  }
  expect(await reasons()).toEqual([undefined, undefined])
  noteReadingPeriod('202702')
  expect(await reasons()).toEqual(['服务器未接收', undefined])
})

it('gives up nothing that is on its way, be it all with the same reason', async () => {
  noteReadingPeriod('202702')
  vi.mocked(chooseOne).mockResolvedValue(1)
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(withLoading).mockImplementation((_, work) => work({ say() {}, close() {} }))
  const { of, giveUp } = await open()
  vi.mocked(uploadOrRefuse).mockImplementationOnce(async () => {
    await giveUp(of('a'))
    expect(toast).toHaveBeenLastCalledWith('正在上传，请稍后再放弃')
    return { code: 500, msg: '忙' }
  })
  await uploadResults(everyReading)
  expect(await selectSql('select clientId from tb_task where finished = 0')).toEqual([])
  expect.assertions(2)
})

it('a closed month that is refused whole is given up in three rounds at most', async () => {
  await newPhone()
  const month = Array.from({ length: 200 }, (_, at) => ({ clientId: `m${at}`, ...READ }))
  await onPhone('tb_task', ...month)
  noteReadingPeriod('202702')
  vi.mocked(uploadOrRefuse).mockResolvedValue({ code: 500, msg: '上期已结账' })
  vi.mocked(chooseOne).mockResolvedValue(1)
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(withLoading).mockImplementation((_, work) => work({ say() {}, close() {} }))
  for (let round = 0; round < 3; round++) {
    await uploadResults(everyReading)
    const { readings, giveUp } = await open()
    if (readings.value.length) await giveUp(readings.value.at(-1)!)
  }
  expect(await selectSql('select count(*) n from tb_task where finished = 1')).toEqual([{ n: 0 }])
})

it('sends one again that may only have come too early, and no other', async () => {
  vi.mocked(uploadOrRefuse).mockResolvedValue({ code: 200 })
  const { of, sendAgain } = await open()
  expect([of('main').canSendAgain, of('new').canSendAgain]).toEqual([true, false])
  await sendAgain(of('main'))
  const [[{ param }]] = vi.mocked(uploadOrRefuse).mock.calls
  expect(param).toMatchObject([{ clientId: 'main', copyMon: '202702' }])
})

it.each([
  ['overtaken', '这部分水量已计入之后的抄表'],
  ['c', '这部分水量将计入下一次抄表'],
  ['new', '已填写的内容会被清除'],
])('says what becomes of the water of %s', async (clientId, outcome) => {
  noteReadingPeriod('202702')
  const { of, giveUp } = await open()
  await giveUp(of(clientId))
  expect(confirm).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ content: expect.stringContaining(outcome) }),
  )
})

it.each([
  ['one', 0, ['a']],
  ['all of his own with the same reason', 1, ['a', 'b']],
  ['none', undefined, []],
])('gives up %s of the last period', async (_how, choice, given) => {
  noteReadingPeriod('202702')
  vi.mocked(chooseOne).mockResolvedValue(choice)
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(withLoading).mockImplementation((_, work) => work({ say() {}, close() {} }))
  const { of, giveUp } = await open()
  await giveUp(of('a'))
  const opened = await selectSql('select clientId from tb_task where finished = 0')
  expect(opened.map(({ clientId }) => clientId)).toEqual(given)
  expect(withLoading).toHaveBeenCalledTimes(given.length > 1 ? 1 : 0)
})
