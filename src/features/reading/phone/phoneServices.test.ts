import { beforeEach, expect, test, vi } from 'vitest'
import { listPhotos } from '@/common/photos'
import type { Reply } from '@/http/client'
import { uploadFiles } from '@/http/upload'
import { takePhoto } from '@/platform/camera'
import { toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { change, downloadBook, stored } from '../session/openBook.fake'
import { phoneServices } from './phoneServices'
import { brodmere } from '../profiles/brodmere'
import { pirrowe } from '../profiles/pirrowe'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/http/upload')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/network')

beforeEach(async () => {
  vi.resetAllMocks()
  await downloadBook()
  vi.mocked(takePhoto).mockResolvedValue(new Blob(['photo']))
})

test.each([
  ['Pirrowe tells', pirrowe, 'wifi', { statusCode: 500 }, ['照片上传失败']],
  ['Pirrowe tells nothing without a network', pirrowe, 'none', {}, []],
  [
    'Pirrowe tells nothing of one that was taken',
    pirrowe,
    'wifi',
    { statusCode: 200, data: { code: 200 } },
    [],
  ],
  ['others tell nothing', brodmere, 'wifi', { statusCode: 500 }, []],
] as const)('%s when the server takes no photo', async (_, { photo }, network, reply, words) => {
  vi.mocked(networkType).mockReturnValue(network)
  vi.mocked(uploadFiles).mockResolvedValue(reply as Reply)
  const { photos } = phoneServices({ asks: {} as never, notice: undefined })
  await photos.take('tb_task', await stored('A1'), photo, 0)
  await vi.waitFor(() => expect(uploadFiles).toHaveBeenCalledOnce())
  await new Promise((later) => setTimeout(later, 50))
  expect(vi.mocked(toast).mock.calls.map(([text]) => text)).toEqual(words)
  expect(await listPhotos()).toHaveLength(1)
})

test.each([
  [0, null],
  [1, expect.stringContaining('-A1-')],
])(
  'a photo joins a reading that was saved before it was on record: %s',
  async (finished, names) => {
    await change('A1', `finished = ${finished}`)
    const { photos } = phoneServices({ asks: {} as never, notice: undefined })
    const taken = await photos.take('tb_task', await stored('A1'), brodmere.photo, 0)
    expect(await taken?.kept).toBe(true)
    expect((await stored('A1')).PhotoFile).toEqual(names)
  },
)
