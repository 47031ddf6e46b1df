import { beforeEach, expect, it, vi } from 'vitest'
import { addProjectInfo } from '@/api/inspection'
import { uploadPhotos } from '@/api/file'
import { person } from '@/engines/forms/person.fake'
import { pickImages } from '@/platform/camera'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { inspectorsReport, projectReport } from './projectReport'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/api/inspection')
vi.mock('@/api/file', async (original) => ({
  ...(await original<object>()),
  uploadPhotos: vi.fn(),
}))
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

beforeEach(() => {
  vi.resetAllMocks()
  storage.set('userno', '1001')
  storage.set('misDictionary', JSON.stringify([{ pan: 'maintaintype', pam: '4', pav: '井盖' }]))
  vi.mocked(addProjectInfo).mockResolvedValue({ code: 200 })
})

it("a customer's meter may be reported without a type", async () => {
  storage.set('managetype', { clientId: '7', address: '青石巷9号' })
  const { enters, taps } = await person(projectReport)
  await taps('提交数据')
  expect(toast).toHaveBeenLastCalledWith('请填写申请原因')
  await enters({ '申请原因：': '井盖破损', '类型：': '井盖' })
  await enters({ '类型：': '请选择' })
  await taps('提交数据')
  const report = { clientId: '7', address: '青石巷9号', managetype: '', applyreson: '井盖破损' }
  expect(addProjectInfo).toHaveBeenCalledWith(report)
})

it('what an inspector finds needs no customer, and names the photos that the server has', async () => {
  storage.set('managetype', { clientId: '', address: '', checkid: 'X3' })
  vi.mocked(pickImages).mockResolvedValue([new Blob(['1']), new Blob(['2'])])
  vi.mocked(uploadPhotos).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as never)
  const { enters, photographs, taps, values } = await person(inspectorsReport)
  await enters({ '地址：': '河东路', '类型：': '请选择', '申请原因：': '漏水' })
  await taps('提交数据')
  expect(toast).toHaveBeenLastCalledWith('请选择类型')
  await enters({ '类型：': '井盖' })
  await photographs('上传图片：')
  await taps('提交数据')
  const [first, second] = values.value.photos
  expect(first.name).toMatch(/^\d{8}\/1001--\d+\.jpg$/)
  expect(addProjectInfo).toHaveBeenCalledWith({
    clientId: '',
    address: '河东路',
    managetype: '4',
    applyreson: '漏水',
    checkid: 'X3',
    filename: `${first.name},${second.name}`,
  })
})
