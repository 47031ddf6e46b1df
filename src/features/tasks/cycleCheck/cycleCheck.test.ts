/*
 * Checks how a meter check is begun from a task on the phone, saved and sent. findCheck fills the
 * form from tb_task and the dictionary in storage, or brings back what was saved; saveCheck keeps
 * it in tb_task_cycle and marks the task; sendCheck and allChecks hand it to the mocked upload.
 * Each test starts with new tables and a server that accepts, and changes only what it is about.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { uploadCycleData } from '@/api/cycle'
import { createStatement, type TableName } from '@/common/sqllite_utils/schema'
import { createTable, insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { storage } from '@/platform/storage'
import { allChecks, sendCheck } from '../upload/sendChecks'
import { findCheck, saveCheck, type CycleCheck } from './cycleCheck'

vi.mock('@/api/cycle')

/**
 * Calibre and maker are numbers here, while the dictionary below has text, so the look-up has to
 * bridge the two.
 */
const TASK = { clientId: 'a', copyId: 7, meterNo: '4188', cliber: 20, factory: 2, meterType: '05' }

/**
 * In the list pan, pam is the code and pav the name that the form shows.
 */
const entry = (pan: string, pam: string, pav: string) => ({ pan, pam, pav })

beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(uploadCycleData).mockResolvedValue({ code: 200 })
  // "20" is the name of code 15 and also a code itself, with the name "25". A task with 20 must
  // show "20", so names go before codes; 4 is no name and becomes "DN40" by its code.
  storage.set(
    'misDictionary',
    JSON.stringify([
      entry('caliber', '15', '20'),
      entry('caliber', '20', '25'),
      entry('caliber', '4', 'DN40'),
      entry('factory', '1', '江岸仪表厂'),
      entry('factory', '2', '恒流水表'),
      entry('metertype', '05', 'IC卡表'),
    ]),
  )
  await useMemoryDatabase()
  for (const table of ['tb_task', 'tb_task_cycle'] as const)
    await createTable(createStatement(table))
})

/**
 * The columns are taken from the row's own keys, so a test names only those it needs.
 */
const onPhone = (table: TableName, row: object) => insertSql(table, Object.keys(row).join(), [row])

/** What the reader enters at the meter of customer "a". */
async function enter(found: Partial<CycleCheck>): Promise<void> {
  // Starts from findCheck, so a second call changes the saved check instead of beginning anew. The
  // task of customer "a" must be on the phone before.
  const check = await findCheck('a', '7')
  await saveCheck({ ...check!, ...found })
}

/**
 * Reads every row, so a changed check that was added instead of replacing the old one would fail
 * the comparison.
 */
const stored = () => selectSql('select thisTo, isupload from tb_task_cycle order by rowid')

describe('the form', () => {
  test.each([
    ['a calibre by its name', { cliber: 20 }, { cliber: '20' }],
    ['a calibre by its code', { cliber: 4 }, { cliber: 'DN40' }],
    ['a calibre that no list knows', { cliber: 300 }, { cliber: '300' }],
    ['a code whose zero got lost', { meterType: 5 }, { meterType: '05' }],
    ['a maker that no list knows', { factory: 9 }, { factory: '' }],
    ['nothing', { meterNo: undefined, factory: null }, { meterNo: '', factory: '' }],
  ])('begins with %s', async (_name, task, shown) => {
    // The task brings a reading and a note of its own, which must not slip into the check: thisTo
    // and remark begin empty.
    await onPhone('tb_task', { ...TASK, ...task, thisTO: '88', memoInfo: '空户' })
    expect(await findCheck('a', '7')).toMatchObject({ thisTo: '', remark: '', ...shown })
  })

  it('belongs to the reading that asked for it, and to nobody when the phone has no task', async () => {
    // The task of the other reading goes in first, so a search by customer alone could come upon
    // the wrong one.
    await onPhone('tb_task', { ...TASK, copyId: 6 })
    await onPhone('tb_task', TASK)
    expect(await findCheck('a', '7')).toMatchObject({ copyId: 7 })
    expect(await findCheck('b', '7')).toBeUndefined()
  })
})

describe('a check', () => {
  beforeEach(async () => {
    await onPhone('tb_task', { ...TASK, cycleFinish: '1' })
    await onPhone('tb_task', { ...TASK, clientId: 'b', cycleFinish: '1' })
  })

  it('lets its own customer be read, and is there again when it is opened once more', async () => {
    await enter({ thisTo: '120', remark: '表盘起雾' })
    // Both tasks began with '1'; saving moves only that of customer "a" to '2'.
    expect(await selectSql('select clientId, cycleFinish from tb_task')).toEqual([
      { clientId: 'a', cycleFinish: '2' },
      { clientId: 'b', cycleFinish: '1' },
    ])
    const check = { meterNo: '4188', cliber: '20', thisTo: '120', remark: '表盘起雾' }
    expect(await findCheck('a', '7')).toMatchObject(check)
  })

  it('that is changed after it was sent waits for the server again', async () => {
    await enter({ thisTo: '120' })
    await sendCheck(7, 'a')
    expect(await stored()).toEqual([{ thisTo: '120', isupload: 1 }])

    // Only the next upload is refused. That its message comes back shows that the changed check
    // was sent again, and isupload has to be 0 afterwards.
    vi.mocked(uploadCycleData).mockResolvedValueOnce({ code: 500, msg: '已结账' })
    await enter({ thisTo: '121' })
    expect(await sendCheck(7, 'a')).toMatchObject({ taken: 0, message: '已结账' })
    expect(await stored()).toEqual([{ thisTo: '121', isupload: 0 }])
  })

  it('that is changed on its way follows the older one at once', async () => {
    await enter({ thisTo: '120' })
    let newer: Promise<unknown> | undefined
    vi.mocked(uploadCycleData).mockImplementationOnce(async () => {
      await enter({ thisTo: '121' })
      // Not awaited here: this send waits for the upload under way, which ends only when the mock
      // returns, so the two would wait for each other.
      newer = sendCheck(7, 'a')
      // One turn of the event loop gives the second send time to start, so that the count below
      // shows it really holds back.
      await new Promise((later) => setTimeout(later))
      expect(uploadCycleData).toHaveBeenCalledOnce()
      return { code: 200 }
    })
    await allChecks.send()
    await newer
    // The last upload carries the newer reading, and the one row ends as sent with 121.
    expect(vi.mocked(uploadCycleData).mock.lastCall).toMatchObject([[{ thisTo: '121' }]])
    expect(await stored()).toEqual([{ thisTo: '121', isupload: 1 }])
  })
})
