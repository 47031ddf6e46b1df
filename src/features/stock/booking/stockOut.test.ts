import { beforeEach, expect, it, vi } from 'vitest'
import { getComJsonData, outBound, readFile } from '@/api/warehouse'
import { person } from '@/engines/forms/person.fake'
import { RequestFailed } from '@/http/failure'
import { confirm, decide } from '@/platform/dialogs'
import { stockOut } from './stockOut'

vi.mock('@/api/warehouse')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const file = { ossId: '77', filename: 'lorry.jpg' }

beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(decide).mockResolvedValue(true)
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(getComJsonData).mockResolvedValue([])
  const chosen = { outboundType: '2', handleKeeper: '1', warehouseKeeper: '1', useUnit: '1' }
  vi.mocked(outBound.staged).mockResolvedValue({
    ...chosen,
    meterInfoList: [{ meterNo: '417' }],
    fileList: [file],
  } as never)
})

it('stages an attachment again that the warehouse has, though its picture cannot be read', async () => {
  vi.mocked(readFile).mockRejectedValue(new RequestFailed({ statusCode: 404 }))
  const { taps } = await person(stockOut)
  await taps('保存')
  const staging = { fileList: [file] }
  expect(outBound.stage).toHaveBeenCalledWith(expect.objectContaining(staging))
})

it('stages nothing while the number of one more meter is only typed', async () => {
  const { taps, values } = await person(stockOut)
  values.value.typed = '418'
  await taps('保存')
  expect(outBound.stage).not.toHaveBeenCalled()
})
