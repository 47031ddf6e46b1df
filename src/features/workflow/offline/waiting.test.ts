import { beforeEach, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { aloneWith } from '@/engines/outbox'
import { confirm, toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { allUnsent, giveUpWaiting, waitingWork } from './waiting'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/api/billLists')

const done = { userno: '1001', finished: 1, isupload: 0, uparams: '{}' }
const household = (clientno: string, also = {}) => ({
  ...done,
  billno: 'B1',
  clientno,
  hostusername: clientno,
  ...also,
})
const photo = (billno: string, cardno: string, also = {}) => ({
  billno,
  cardno,
  userno: '1001',
  isupload: 0,
  iaddpeople: cardno,
  ipath: `${billno} ${cardno}`,
  ...also,
})

beforeEach(async () => {
  vi.resetAllMocks()
  storage.set('userno', '1001')
  await newPhone()
  await onPhone(
    'tb_sys_data',
    { ...done, billno: 'B1', title: '报装' },
    { ...done, billno: 'B2', title: '漏水', finished: 0 },
  )
  await onPhone(
    'tb_data_list',
    household('张'),
    household('李', { refusal: '该户已施工' }),
    household('王', { isupload: 1 }),
    household('周', { billno: 'B0' }),
    household('吴', { userno: '1002' }),
  )
  await onPhone(
    'pht_record_billno',
    photo('B1', '0'),
    photo('B1', '张', { refusal: '文件过大' }),
    photo('B2', '0'),
    photo('B2', '0'),
    photo('B2', '0', { isupload: 1 }),
  )
})

const left = async () =>
  (await waitingWork()).map(({ kind, name, photos, refusal }) =>
    [kind, name, photos, refusal].join(' ').trim(),
  )

it('names all that the engine lacks, photos with what they belong to', async () => {
  expect(await left()).toEqual([
    'household 张 1 照片未通过：文件过大',
    'household 李 0 该户已施工',
    'household 周 0',
    'decision 报装 1',
    'photos 漏水 2',
  ])
  expect(await waitingWork({ cardname: '李' })).toHaveLength(1)
})

it('what is given up is open again, or gone where its bill is', async () => {
  vi.mocked(confirm).mockResolvedValue(true)
  for (const row of await waitingWork()) if (row.kind !== 'decision') await giveUpWaiting(row)
  expect(await left()).toEqual(['decision 报装 1'])
  const open = 'select clientno from tb_data_list where finished is 0'
  expect(await selectSql(open)).toEqual([{ clientno: '张' }, { clientno: '李' }])
})

it('gives up nothing whose photos are on their way, and says so at once', async () => {
  const photos = (await waitingWork()).find(({ kind }) => kind === 'photos')!
  await aloneWith('pht_record_billno', [photos.id], () => giveUpWaiting(photos))
  expect(toast).toHaveBeenCalledWith('正在上传，请稍后再放弃')
  expect(confirm).not.toHaveBeenCalled()
  expect(await waitingWork()).toContainEqual(photos)
})

it('names a refused decision first, though its bill is open again, until that is given up', async () => {
  await updateSql(`update tb_sys_data set refusal = '表身号已被使用' where billno = 'B2'`)
  vi.mocked(confirm).mockResolvedValue(true)
  const [refused, ...others] = await allUnsent()
  expect(refused).toMatchObject({ kind: 'refused', billno: 'B2', refusal: '表身号已被使用' })
  expect(others).toEqual(await waitingWork())
  await giveUpWaiting(refused)
  expect((await allUnsent()).map(({ kind }) => kind)).not.toContain('refused')
})
