import { beforeEach, expect, test, vi } from 'vitest'
import { recognitionLogin, scanWaterMeter } from '@/api/recognition'
import { savePhoto, type PhotoRecord } from '@/common/photos'
import { Problem } from '@/common/problemText'
import { sendPhoto } from '@/engines/photos'
import { RequestFailed } from '@/http/failure'
import { pickImages } from '@/platform/camera'
import { shrinkImage } from '@/platform/image'
import { toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { getAppToken, recogniseMeter } from './recogniseMeter'

vi.mock('@/api/recognition')
vi.mock('@/common/photos')
vi.mock('@/engines/photos')
vi.mock('@/platform/camera')
vi.mock('@/platform/image')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/network')

type Reply = Awaited<ReturnType<typeof scanWaterMeter>>
const reply = (statusCode: number, data: Reply['data']) => ({ statusCode, data }) as Reply
const picture = (size: number) => new Blob([new Uint8Array(size)])
const read = () => recogniseMeter('tb_task', { rowid: 1, clientId: 'A1' })

beforeEach(() => {
  vi.resetAllMocks()
  storage.set('authToken', 'old')
  vi.mocked(networkType).mockReturnValue('4g')
  vi.mocked(pickImages).mockResolvedValue([picture(1000)])
  vi.mocked(savePhoto).mockResolvedValue({ iname: '20260301/1001-A1.jpg' } as PhotoRecord)
  vi.mocked(sendPhoto).mockResolvedValue(true)
})

test.each([
  ['0123.45', 123],
  ['0010050-7', 10050],
  [584, 584],
  ['', undefined],
  ['模糊', undefined],
])('a dial read as %j counts as %j', async (waterNum, reading) => {
  vi.mocked(scanWaterMeter).mockResolvedValue(reply(200, { waterNum }))
  expect(await read()).toBe(reading)
  if (!reading) expect(toast).toHaveBeenLastCalledWith('识别失败，请手动抄表！')
})

test('some utilities take only what the service is sure of', async () => {
  const scan = async (waterProb: number) => {
    vi.mocked(scanWaterMeter).mockResolvedValue(reply(200, { waterNum: '584', waterProb }))
    return recogniseMeter('tb_task', { rowid: 1, clientId: 'A1' }, { leastSure: 50 })
  }
  expect([await scan(50), await scan(49)]).toEqual([584, undefined])
  expect(toast).toHaveBeenLastCalledWith('解析失败')
})

test('a token that has run out is renewed once', async () => {
  vi.mocked(scanWaterMeter)
    .mockResolvedValueOnce(reply(401, { message: '未授权' }))
    .mockResolvedValueOnce(reply(200, { waterNum: '584' }))
  vi.mocked(recognitionLogin).mockResolvedValue({ token: 'new' })
  expect(await read()).toBe(584)
  expect(scanWaterMeter).toHaveBeenLastCalledWith(expect.any(Blob), '1001-A1.jpg', 'new')

  vi.mocked(scanWaterMeter).mockResolvedValue(reply(401, { message: '未授权' }))
  expect(await read()).toBeUndefined()
  expect(toast).toHaveBeenLastCalledWith('未授权')
  vi.mocked(scanWaterMeter).mockResolvedValue(reply(401, undefined))
  expect(await read()).toBeUndefined()
  expect(toast).toHaveBeenLastCalledWith('识别失败，请手动抄表！')
  vi.mocked(recognitionLogin).mockResolvedValue({ status: '401', message: '密码错误' })
  expect(await read()).toBeUndefined()
  expect(toast).toHaveBeenLastCalledWith('密码错误')
  vi.mocked(recognitionLogin).mockRejectedValue(new RequestFailed({ errMsg: 'timeout' }))
  expect(await getAppToken()).toBe('')
})

test("why a picture can't be kept is not covered by another word", async () => {
  vi.mocked(savePhoto).mockRejectedValue(new Problem('无法使用HEIC格式的图片'))
  vi.mocked(scanWaterMeter).mockResolvedValue(reply(200, {}))
  expect(await read()).toBeUndefined()
  expect(toast).toHaveBeenLastCalledWith('无法使用HEIC格式的图片')
})

test('a picture that stays too large is neither kept nor sent', async () => {
  vi.mocked(pickImages).mockResolvedValue([picture(2_000_000)])
  vi.mocked(shrinkImage).mockResolvedValue(picture(300 * 1024))
  expect(await read()).toBeUndefined()
  expect(toast).toHaveBeenCalledWith('图片超过限制，请手动抄表！')
  expect(savePhoto).not.toHaveBeenCalled()
})
