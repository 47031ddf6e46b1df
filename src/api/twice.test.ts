import { expect, it, vi } from 'vitest'
import { send } from '@/platform/http'
import { downloadSurvey, getSurveyedBooks, uploadSurvey } from './census'
import { uploadCopyData, type CopyDataPacket } from './copy'
import { uploadCycleData } from './cycle'
import { patrolDataDown } from './inspection'
import { recognitionLogin } from './recognition'
import { uploadOrRefuse } from './salary'
import { specialinfo } from './specialFees'
import { submitInspection } from './supplyInspection'
import { inBound } from './warehouse'

vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send: vi.fn() }))

const packet = {} as CopyDataPacket
const any = { specialType: '', requestBeginDate: '', requestEndDate: '' }

it.each<[string, () => Promise<unknown>]>([
  ['readings', () => uploadCopyData(packet)],
  ['readings that the server may refuse singly', () => uploadOrRefuse(packet)],
  ['periodic checks', () => uploadCycleData([])],
  ['surveys', () => uploadSurvey([], '')],
  ['results of an inspection', () => submitInspection('S-1', [])],
  ['a booking that is put together', () => inBound.stage({})],
  ['the surveys to be made', downloadSurvey],
  ['the surveyed books', () => getSurveyedBooks('2')],
  ['the inspections', patrolDataDown],
  ['requests for special treatment', () => specialinfo(any)],
  ['the login at the recognition', recognitionLogin],
])('where the line breaks, the browser may send again by itself: %s', async (_what, request) => {
  vi.mocked(send).mockResolvedValue({ statusCode: 200, data: { code: 200 }, header: {} })
  await request()
  expect(send).toHaveBeenLastCalledWith(expect.objectContaining({ once: false }))
})
