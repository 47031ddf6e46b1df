import { expect, it, vi } from 'vitest'
import { mayHaveArrived } from '@/http/attempt'
import { send } from '@/platform/http'
import { getMeterInfoByMeterNo, outBound } from './warehouse'

vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send: vi.fn() }))

it.each([
  [{ exception: ['没有待确认的数据'] }, '没有待确认的数据', false],
  [{ msg: '库存不足' }, '库存不足', false],
  [{}, '操作失败，请稍后重试', true],
])('has booked nothing if it tells why, also with status 500: %j', async (data, words, open) => {
  vi.mocked(send).mockResolvedValue({ statusCode: 500, data, header: {} })
  const error = await outBound.book({ meterInfoList: [] }).catch((error: Error) => error)
  expect(error).toHaveProperty('message', words)
  expect(mayHaveArrived(error)).toBe(open)
})

it('knows meters by the numbers of their codes, also where the warehouse writes numbers', async () => {
  const meterInfoList = [{ meterNo: 418823648 }]
  vi.mocked(send).mockResolvedValueOnce({ statusCode: 200, data: meterInfoList, header: {} })
  expect(await getMeterInfoByMeterNo(['418823648'])).toEqual([{ meterNo: '418823648' }])
  vi.mocked(send).mockResolvedValueOnce({ statusCode: 200, data: { meterInfoList }, header: {} })
  expect(await outBound.staged()).toEqual({ meterInfoList: [{ meterNo: '418823648' }] })
})
