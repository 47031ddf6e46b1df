import { beforeEach, expect, test, vi } from 'vitest'
import { queryWaterFee } from '@/api/salary'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { alert } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { useFeeNotice } from './useFeeNotice'

vi.mock('@/api/salary')
vi.mock('@/platform/network')
vi.mock('@/platform/dialogs', () => ({
  // It waits for a reader who is nowhere near.
  alert: vi.fn(() => new Promise(() => {})),
  withLoading: (_: string, work: () => Promise<unknown>) => work(),
}))

const row = { sheetNo: '010201', clientId: 'A1', copyId: '7', byyl: 18, thiswaterfee: '60.00' }

beforeEach(async () => {
  vi.clearAllMocks()
  await useMemoryDatabase()
  await createTable(createStatement('tb_task'))
  const columns = 'sheetNo,clientId,copyId,byyl,thiswaterfee,yhdb'
  await insertSql('tb_task', columns, [
    { ...row, yhdb: '0' },
    { ...row, clientId: 'A2', yhdb: '1' },
  ])
  vi.mocked(networkType).mockReturnValue('4g')
})

const storedFees = async () =>
  (await selectSql('select thiswaterfee from tb_task order by clientId')).map(
    ({ thiswaterfee }) => thiswaterfee,
  )

test('with a network the fee is the server’s, and the phone keeps it', async () => {
  const fee = { thisFee: 62.1, thisTo: '18', historyFee: '0', totalAmount: '62.10' }
  vi.mocked(queryWaterFee).mockResolvedValue({ code: 200, data: [fee] })
  const { shown, printFun } = useFeeNotice()
  await printFun({ ...row, clientId: 'A2' })
  expect(queryWaterFee).toHaveBeenCalledWith('A2', 7)
  expect(shown.value).toMatchObject({ row: { clientId: 'A2' }, fee, onLine: true })
  expect(await storedFees()).toEqual(['60.00', '62.1'])
})

test('of a customer with two meters it tells the one that was read', async () => {
  const second = { ...row, copyId: '8', byyl: 14, thiswaterfee: '44.10' }
  await insertSql('tb_task', Object.keys(second).join(), [second])
  vi.mocked(queryWaterFee).mockResolvedValue({ code: 200, data: [{ thisFee: '44.20' }] })
  const { shown, printFun } = useFeeNotice()
  await printFun(second)
  expect(queryWaterFee).toHaveBeenCalledWith('A1', 8)
  expect(shown.value?.row).toMatchObject({ copyId: 8, byyl: 14 })
  expect(await storedFees()).toEqual(['60.00', '44.20', '60.00'])
})

test.each([
  ['there is no network', () => vi.mocked(networkType).mockReturnValue('none')],
  ['the server refuses', () => vi.mocked(queryWaterFee).mockResolvedValue({ code: 500 })],
  [
    'the server knows no fee',
    () => vi.mocked(queryWaterFee).mockResolvedValue({ code: 200, data: [] }),
  ],
  ['nobody answers', () => vi.mocked(queryWaterFee).mockRejectedValue(new Error())],
])('the phone’s estimate stands in when %s', async (_, goesWrong) => {
  goesWrong()
  const { shown, printFun } = useFeeNotice()
  await printFun(row)
  expect(shown.value).toMatchObject({
    fee: { thisFee: '60.00(离线)', thisTo: '18' },
    onLine: false,
  })

  // Several meters on one bill can't be estimated.
  shown.value = undefined
  await printFun({ ...row, clientId: 'A2' })
  expect(alert).toHaveBeenCalledOnce()
  expect(shown.value).toBeUndefined()
  expect(await storedFees()).toEqual(['60.00', '60.00'])
})

test('a server that never answers doesn’t keep the reader waiting', async () => {
  vi.mocked(queryWaterFee).mockReturnValue(new Promise(() => {}))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { shown, printFun } = useFeeNotice()
  const printed = printFun(row)
  await vi.waitFor(() => expect(queryWaterFee).toHaveBeenCalled())
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  await printed
  expect(shown.value?.onLine).toBe(false)
})
