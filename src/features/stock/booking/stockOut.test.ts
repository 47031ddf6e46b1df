import { expect, it, vi } from 'vitest'
import { getComJsonData, outBound, readFile } from '@/api/warehouse'
import { person } from '@/engines/forms/person.fake'
import { RequestFailed } from '@/http/failure'
import { confirm, decide } from '@/platform/dialogs'
import { stockOut } from './stockOut'

vi.mock('@/api/warehouse')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

it('stages an attachment again that the warehouse has, though its picture cannot be read', async () => {
  const file = { ossId: '77', filename: 'lorry.jpg' }
  vi.mocked(decide).mockResolvedValue(true)
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(getComJsonData).mockResolvedValue([])
  vi.mocked(readFile).mockRejectedValue(new RequestFailed({ statusCode: 404 }))
  const chosen = { outboundType: '2', handleKeeper: '1', warehouseKeeper: '1', useUnit: '1' }
  vi.mocked(outBound.staged).mockResolvedValue({
    ...chosen,
    meterInfoList: [{ meterNo: '417' }],
    fileList: [file],
  } as never)
  const { taps } = await person(stockOut)
  await taps('保存')
  const staging = { fileList: [file] }
  expect(outBound.stage).toHaveBeenCalledWith(expect.objectContaining(staging))
})
