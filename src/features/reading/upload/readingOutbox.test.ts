import { beforeEach, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { typedDraft, unsavedFigures } from '@/common/tasks'
import { storage } from '@/platform/storage'
import type { ReadingTable } from '../row'
import { readingOutbox, type PostReadings } from './readingOutbox'
import { uploadForms, type UploadForm } from './sentRecord'

const task = { meterNo: 'M', sheetNo: 'S', finished: 1, isupload: 0, copyUser: '1001', thisTO: 473 }
const post = vi.fn<PostReadings>(async () => ({ refused: [], message: '' }))
const sentBy = (form: UploadForm) => readingOutbox(form, post).send()
const received = () =>
  post.mock.calls.flatMap(([, { param }]) =>
    param.map(({ clientId, thisTo }) => [clientId, thisTo]),
  )

/** As the reading page does while somebody types. */
function type(table: ReadingTable, clientId: string, typed: object, user = '1001') {
  storage.set('userno', user)
  typedDraft(table, { ...task, clientId }).keep(typed)
  storage.set('userno', '1001')
}

beforeEach(async () => {
  post.mockClear()
  for (const key of storage.keys()) storage.remove(key)
  storage.set('userno', '1001')
  await newPhone()
})

it.each([
  ['tb_task', uploadForms.full],
  ['tb_task', uploadForms.older],
  ['tb_task_fh', uploadForms.review],
  ['tb_task_fc', uploadForms.reread],
] as const)(
  'a saved reading of %s stays behind until its correction is saved or dropped (%o)',
  async (table, form) => {
    await onPhone(table, { ...task, clientId: 'a' }, { ...task, clientId: 'b' })
    type(table, 'a', { thisTO: '475' })
    const reason = '录入的本期行至475尚未保存'
    expect(await sentBy(form)).toMatchObject({ taken: 1, left: [{ name: 'a', reason }] })
    expect(received()).toEqual([['b', '473']])

    typedDraft(table, { ...task, clientId: 'a' }).forget()
    expect(await sentBy(form)).toMatchObject({ taken: 1, left: [] })
    expect(received().at(-1)).toEqual(['a', '473'])
  },
)

it.each([
  ['the same figure typed again', { thisTO: '0473' }, undefined],
  ['an emptied field', { thisTO: '' }, { label: '本期行至', typed: '已清空', saved: '473' }],
  ['a memo', { memoInfo: '狗' }, undefined],
  [
    'water beside the meter',
    { waterSupplement: '5' },
    { label: '补充水量', typed: '5', saved: '3' },
  ],
  ['none of it any more', { waterSupplement: '' }, { label: '补充水量', typed: '0', saved: '3' }],
])('%s over a saved reading: %o is unsaved as %o', async (_, typed, figure) => {
  await onPhone('tb_task', { ...task, clientId: 'a', waterSupplement: 3 })
  type('tb_task', 'a', typed)
  expect(await unsavedFigures('tb_task')).toMatchObject(figure ? [figure] : [])
  expect((await sentBy(uploadForms.full)).taken).toBe(figure ? 0 : 1)
})

it("a colleague's correction waits for him, and nobody else's holds his reading up", async () => {
  const theirs = { ...task, copyUser: '1002' }
  await onPhone('tb_task', { ...theirs, clientId: 'a' }, { ...theirs, clientId: 'b' })
  type('tb_task', 'a', { thisTO: '475' }, '1002')
  type('tb_task', 'b', { thisTO: '475' }, '1001')
  expect(await sentBy(uploadForms.full)).toMatchObject({ taken: 1, left: [], awaited: ['1002'] })
  expect(received().map(([clientId]) => clientId)).toEqual(['b'])
  // What is marked so forbids others no download.
  const [{ refusal }] = await selectSql('select refusal from tb_task where isupload = 0')
  expect(refusal).toBe('须由工号1002本人登录后上传')
})

it('one that is corrected while others are on their way stays behind, too', async () => {
  const next = { ...task, clientId: 'b', scantime: '202702' }
  await onPhone('tb_task', { ...task, clientId: 'a', scantime: '202701' }, next)
  post.mockImplementationOnce(async () => {
    typedDraft('tb_task', next).keep({ thisTO: '475' })
    return { refused: [], message: '' }
  })
  expect(await sentBy(uploadForms.full)).toMatchObject({ taken: 1, left: [{ name: 'b' }] })
})
