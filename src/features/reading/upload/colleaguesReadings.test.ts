import { beforeEach, expect, test, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { storage } from '@/platform/storage'
import { readingOutbox, type PostReadings } from './readingOutbox'
import { uploadForms } from './sentRecord'

const reading = { clientId: 'a', meterNo: 'M', copyId: 1, scantime: '202701', preTo: '500' }
const his = { ...reading, copyUser: '1002', thisTO: '530', thisCopyDate: '2027-01-20 08:00:00' }
const mine = { ...reading, copyUser: '1001', thisTO: '560', thisCopyDate: '2027-01-20 09:00:00' }
const inFebruary = { copyId: 2, scantime: '202702' }
const isSent = { isupload: 1 }

beforeEach(async () => {
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  await newPhone()
})

test.each<[string, object[], string[]]>([
  ['of the same task, made before', [his, mine], ['560']],
  [
    'of the same task, made afterwards',
    [{ ...his, thisCopyDate: '2027-01-21' }, mine],
    ['560', '530'],
  ],
  [
    'of the month before, though made afterwards',
    [
      { ...his, thisCopyDate: '2027-02-21' },
      { ...mine, ...inFebruary, ...isSent },
    ],
    [],
  ],
  [
    'of the month before, as long as the later one waits, too',
    [his, { ...mine, ...inFebruary }],
    ['530', '560'],
  ],
  [
    'after which the office counts already',
    [his, { ...mine, ...inFebruary, ...isSent, preTo: '530' }],
    ['530'],
  ],
  [
    'of another meter without a number',
    [
      { ...his, meterNo: null },
      { ...mine, meterNo: null, copyId: 2, ...isSent },
    ],
    ['530'],
  ],
])("a colleague's reading %s", async (_which, rows, sent) => {
  await onPhone('tb_task', ...rows.map((row) => ({ finished: 1, isupload: 0, ...row })))
  const post = vi.fn<PostReadings>(async () => ({ refused: [], message: '' }))
  const { left } = await readingOutbox(uploadForms.full, post).send()
  const thisTo = post.mock.calls.flatMap(([, { param }]) => param.map((each) => each.thisTo))
  expect(thisTo).toEqual(sent)
  const held = left.map(({ reason }) => reason)
  const refused = await selectSql('select refusal from tb_task where isupload = 0')
  expect(refused.map(({ refusal }) => refusal)).toEqual(held)
  expect(held).toHaveLength(sent.includes('530') ? 0 : 1)
})
