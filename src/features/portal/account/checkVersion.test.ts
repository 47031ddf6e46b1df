import { beforeEach, expect, test, vi } from 'vitest'
import { getNewestVersion, getUniAppVersion } from '@/api/system'
import { createTables, insertSql } from '@/common/sqllite_utils/sqlutil'
import { portalEdition } from '../edition'
import { useMemoryDatabase } from '@/platform/database.memory'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { installUpgrade } from '../upgrade/installUpgrade'
import { checkVersion } from './checkVersion'

vi.mock('@/api/system')
vi.mock('@/platform/dialogs')
vi.mock('../upgrade/installUpgrade')

beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(withLoading).mockImplementation((_, work) => work({ say() {}, close() {} }))
  await useMemoryDatabase()
  await createTables()
})

const unsentReading = () =>
  insertSql('tb_task', 'clientId,finished,isupload', [{ clientId: 'A1', finished: 1, isupload: 0 }])

test.each([
  { reply: { code: 200, data: 0 }, asked: 0, installed: 0 },
  { reply: { code: 1, data: 0 }, asked: 1, installed: 1 },
  { reply: { code: 200, data: '512000' }, asked: 1, installed: 1 },
  { reply: { code: 200, data: 512000 }, unsent: true, asked: 2, installed: 1 },
  { reply: { code: 200, data: 512000 }, unsent: true, declines: true, asked: 2, installed: 0 },
])('the business server says %j', async ({ reply, unsent, declines, asked, installed }) => {
  portalEdition.versionSource = 'business'
  vi.mocked(getUniAppVersion).mockResolvedValue(reply)
  if (unsent) await unsentReading()
  if (declines) vi.mocked(confirm).mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  await checkVersion()
  expect(confirm).toHaveBeenCalledTimes(asked)
  expect(installUpgrade).toHaveBeenCalledTimes(installed)
  expect(toast).toHaveBeenCalledTimes(asked ? 0 : 1)
})

test('what the platform offers can always be declined', async () => {
  portalEdition.versionSource = 'platform'
  const value = JSON.stringify({ version: '2.0.10', ignorable: 'false' })
  vi.mocked(getNewestVersion).mockResolvedValue({ value })
  await checkVersion()
  expect(vi.mocked(confirm).mock.lastCall![0].cancelText).toBe('取消')
  expect(vi.mocked(installUpgrade).mock.lastCall).toEqual(['下载文件...'])
})
