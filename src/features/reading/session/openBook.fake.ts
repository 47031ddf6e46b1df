import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { insertSql, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { storage } from '@/platform/storage'
import type { phone } from '../phone/services.fake'
import type { ReadingProfile } from '../profile'
import { commonProfile } from '../profiles/commonProfile'
import { thirdLastUsage } from '../rules/reference'
import { lowerIsSavedWhereAllowed, notLower, typed, usageWithin } from '../rules/usualChecks'
import type { ReadingQuery, TaskRow } from '../row'
import { ReadingSession } from '../session'

/** For unit tests: a book of four customers, downloaded out of order. */
export const customers = [3, 1, 2, 4].map((copyNo) => ({
  clientId: `A${copyNo}`,
  sheetNo: 'S1',
  copyNo,
  preTo: '100',
  preCopyDate: `2026-02-0${copyNo} 09:00:00`,
  userState: '01:正常',
  waterState: '01',
  waterPrice: '2.5',
  finished: 0,
  isupload: 0,
}))

export const [first] = customers.filter(({ clientId }) => clientId === 'A1')

export async function downloadBook() {
  for (const key of storage.keys()) storage.remove(key)
  await newPhone()
  await insertSql('tb_task', Object.keys(customers[0]).join(','), customers)
}

export async function stored(clientId: string): Promise<TaskRow> {
  const sql = 'select rowid, * from tb_task where clientId = ?'
  return (await selectSql<TaskRow>(sql, undefined, [clientId]))[0]
}

/** Changes a row as another page or a download would: `finished = 1`. */
export const change = (clientId: string, columns: string) =>
  together([{ sql: `update tb_task set ${columns} where clientId = ?`, values: [clientId] }])

/** Without a task the photo is the customer's, whatever his tasks. */
export const photograph = (clientId: string, iname: string, type = 'zc', task?: string) =>
  onPhone('pht_record', { clientId, iname, type, imgtype: 'jpg', ...(task && { task }) })

/** A screen with the usual rules and checks. */
export const usual: ReadingProfile = {
  ...commonProfile,
  entry: { ...commonProfile.entry, correctable: true },
  menu: [],
  reference: thirdLastUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    ...usageWithin({ from: 10, above: 1.5, below: 0.5 }),
  ],
}

/** Opens a reading page for the book's first customer, or for the one that the query names. */
export async function open(
  profile: ReadingProfile,
  hand: ReturnType<typeof phone>,
  query: ReadingQuery = {},
) {
  const whom = { clientId: 'A1', sheetNo: 'S1', ...query }
  const session = new ReadingSession(profile, whom, hand.services)
  await session.toGetItem()
  return session
}

/** A promise that the test settles. */
export function deferred<T = void>() {
  let resolve!: (value: T) => void
  const promise = new Promise<T>((settle) => (resolve = settle))
  return { promise, resolve }
}

/** The server takes what it is sent, but not before the test lets it answer. */
export function holdServer({ server }: ReturnType<typeof phone>) {
  const { promise, resolve } = deferred()
  const answer = server.getMockImplementation()!
  server.mockImplementation(async (...sent) => {
    await promise
    return answer(...sent)
  })
  return { answer: resolve }
}
