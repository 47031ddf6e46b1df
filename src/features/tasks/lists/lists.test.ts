/*
 * Checks the task lists against a database in memory: which tab a customer stands in, what a
 * search finds, how pages and counts follow, and how books, areas and distances are worked out.
 * Tests fill tb_task through onPhone, then open a list with opened or call its loader, and compare
 * the customers found. Ids follow the place of a row in the test's data, so c2 is the second task
 * given. Database and mocks start anew before each test.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, deleteSql, insertSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'
import { useList, type List, type ListRow } from '@/engines/lists'
import { useMemoryDatabase } from '@/platform/database.memory'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { rereads, reviews, useCustomersAgain } from './again'
import { areasOnPhone } from './books/areasOnPhone'
import { books } from './books/books'
import { bookCustomers, customersBySending, foundCustomers, pagedCustomers } from './customerLists'
import { metersNear } from './nearby'

vi.mock('@/platform/dialogs')

// The reset forgets toast calls of the test before, so toHaveBeenLastCalledWith can only meet a
// call of the running test.
beforeEach(async () => {
  vi.resetAllMocks()
  await useMemoryDatabase()
  await createTable(createStatement('tb_task'))
})

/**
 * The stages build on one another: a sent task is also finished. Tests spread one of them and then
 * override single columns.
 */
const OPEN = { finished: 0, isupload: 0, cycleFinish: '' }
const READ = { ...OPEN, finished: 1 }
const SENT = { ...READ, isupload: 1 }

type Task = Record<string, unknown>

/** Rows named by their place in the book. */
function onPhone(...tasks: Task[]) {
  const rows = tasks.map((task, i) => ({
    clientId: `c${i + 1}`,
    copyNo: i + 1,
    sheetNo: '01',
    ...task,
  }))
  // One insert serves all rows, so it names the union of their columns; a task that lacks one of
  // them goes in with undefined there.
  const columns = new Set(rows.flatMap((row) => Object.keys(row)))
  return insertSql('tb_task', [...columns].join(), rows)
}

async function opened<Name extends string>(list: List<ListRow, Name>) {
  const state = useList(list)
  await state.show()
  // The default tab is looked up at each call, so after turnTo the names are those of the new tab.
  // Rows not loaded yet and an empty tab both give ''.
  const names = (at = state.index.value) =>
    (state.tabs[at].rows ?? []).map(({ clientId }) => clientId).join(' ')
  const searchFor = async (texts: Partial<Record<Name, string>>) => {
    state.typed.value = texts
    const before = state.current.value.rows
    // A refused search brings no new rows, so waiting would run into the timeout. Rows are
    // compared by identity: a new array is the answer even if it holds the same customers.
    if (state.search()) await vi.waitUntil(() => state.current.value.rows !== before)
  }
  return { ...state, names, searchFor }
}

describe('the customers of a book', () => {
  it('stand in exactly one of the two tabs', async () => {
    // c3 and c4 are read, but a cycleFinish of 0 or 1 keeps them in the first tab; 2, an empty
    // text, undefined and null all lead to the second. A missing finished counts as unread, so c8
    // stays in the first. c9 is in another book and must not be counted.
    await onPhone(
      OPEN,
      READ,
      { ...READ, cycleFinish: '0' },
      { ...READ, cycleFinish: '1' },
      { ...SENT, cycleFinish: '2' },
      // What the server left out or sent as nothing.
      { ...READ, cycleFinish: undefined },
      { ...READ, cycleFinish: null },
      { ...OPEN, finished: undefined },
      { ...OPEN, sheetNo: '02' },
    )
    const { names, counts } = await opened(bookCustomers('01'))
    expect([names(0), names(1)]).toEqual(['c1 c3 c4 c8', 'c2 c5 c6 c7'])
    expect(names(2)).toBe('c1 c2 c3 c4 c5 c6 c7 c8')
    expect(counts.value).toEqual([4, 4, 8])
  })

  it('come from either end of the book', async () => {
    await onPhone(OPEN, OPEN, READ, READ)
    // The stored text is the one that sortDirection reads as descending. It turns the first two
    // tabs round, while the third keeps the order of the book.
    storage.set('sortdatalist', '倒序')
    const { names } = await opened(bookCustomers('01'))
    // Removed before the expectation, so that a failure there doesn't leave the order to later
    // tests.
    storage.remove('sortdatalist')
    expect([names(0), names(1), names(2)]).toEqual(['c2 c1', 'c4 c3', 'c1 c2 c3 c4'])
  })

  // The list doubles from 40 to 80 to 160, then takes the ten that remain. With exactly 40
  // customers the first part is full and yet known to be the last.
  it.each([
    [40, [40]],
    [170, [40, 80, 160, 170]],
  ])('arrive in growing parts until the last is there: %d', async (count, parts) => {
    await onPhone(...Array.from({ length: count }, () => OPEN))
    const { current, more } = await opened(bookCustomers('01'))
    const lengths = [current.value.rows?.length]
    while (!current.value.ended) {
      await more()
      lengths.push(current.value.rows?.length)
    }
    expect(lengths).toEqual(parts)
  })

  it('leave a search once they are read; then all others come back', async () => {
    await onPhone(OPEN, OPEN, OPEN)
    const { searchFor, show, names, typed } = await opened(bookCustomers('01'))
    await searchFor({ clientId: 'c2' })
    await show()
    expect(names()).toBe('c2')
    // c2 now leaves the first tab. The next show finds nobody for the search, so it drops the
    // typed text and reads the whole tab.
    await updateSql(`update tb_task set finished = 1 where clientId = 'c2'`)
    await show()
    expect([names(), typed.value]).toEqual(['c1 c3', {}])
  })
})

describe('a search', () => {
  // Near misses are built in: 12 is contained in 112 and 120, and an unescaped % or _ would match
  // c2 as well as c1. c7 has a matching number in another book and must not be found.
  const tasks = [
    { ...OPEN, copyNo: 12, clientName: '许%夏', meterNo: 'A_1' },
    { ...OPEN, copyNo: 112, clientName: '许知夏', meterNo: 'AB1' },
    { ...READ, copyNo: 12, cycleFinish: '1' },
    { ...READ, copyNo: 120 },
    { ...SENT, copyNo: 12 },
    { ...SENT, copyNo: 120 },
    { ...OPEN, copyNo: 12, sheetNo: '02' },
  ]

  // A search in bookCustomers goes by read or unread alone: c3's waiting check puts it in the
  // first tab, yet the search there misses it and the one on the second finds it. Results come by
  // copyNo, so c3 and c5 with 12 precede c4 and c6 with 120.
  it.each<[string, typeof bookCustomers, number, object, string]>([
    ['contains the text', bookCustomers, 0, { copyNo: '12' }, 'c1 c2'],
    ['finds read customers whose check waits', bookCustomers, 1, { copyNo: '12' }, 'c3 c5 c4 c6'],
    ['goes through the whole book', bookCustomers, 2, { copyNo: '112' }, 'c2'],
    ['takes signs as they are', bookCustomers, 0, { clientName: '许%' }, 'c1'],
    ['takes a line as a line', bookCustomers, 0, { meterNo: 'A_' }, 'c1'],
    ['wants the whole number', pagedCustomers, 0, { copyNo: '12' }, 'c1'],
    ['reaches the book from the third page', pagedCustomers, 2, { copyNo: '12' }, 'c1 c3 c5'],
    ['finds sent ones among the read', customersBySending, 1, { copyNo: '12' }, 'c3 c5'],
    ['contains the text in the last tab', customersBySending, 2, { copyNo: '12' }, 'c5 c6'],
  ])('%s', async (_what, list, tab, texts, found) => {
    await onPhone(...tasks)
    const { turnTo, searchFor, names } = await opened(list('01'))
    await turnTo(tab)
    await searchFor(texts)
    expect(names()).toBe(found)
  })

  it('takes one condition; without any it shows all or asks for one', async () => {
    await onPhone(OPEN, OPEN)
    const all = await opened(bookCustomers('01'))
    all.typed.value = { clientId: 'c1', clientName: '许' }
    expect(all.search()).toBe(false)
    expect(toast).toHaveBeenLastCalledWith('请输入单个查询条件')
    // A lone space counts as no condition. This list then shows its rows again, while
    // customersBySending below refuses.
    all.typed.value = { clientId: ' ' }
    expect(all.search()).toBe(true)

    const refusing = await opened(customersBySending('01'))
    expect(refusing.search()).toBe(false)
    expect(toast).toHaveBeenLastCalledWith('请输入查询条件')
  })

  it('leaves a tab without rows of its own empty again', async () => {
    await onPhone(OPEN)
    const { turnTo, searchFor, clearSearch, names } = await opened(pagedCustomers('01'))
    await turnTo(2)
    await searchFor({ clientId: 'c1' })
    expect(names()).toBe('c1')
    clearSearch()
    // clearSearch isn't awaited, so the wait is itself the check: it times out if the row stays.
    await vi.waitUntil(() => names() === '')
  })

  it('stays while the tabs change, where the list says so', async () => {
    await onPhone({ ...OPEN, clientName: '许' }, { ...SENT, clientName: '许' }, READ)
    const { searchFor, turnTo, names, clearSearch } = await opened(customersBySending('01'))
    await searchFor({ clientName: '许' })
    // The search typed on the first tab is applied to the second as well. It finds the sent c2,
    // which the tab doesn't show by itself: after clearing, c3 alone is left.
    await turnTo(1)
    expect(names()).toBe('c2')
    clearSearch()
    await vi.waitUntil(() => names() === 'c3')
  })
})

describe('a list in pages', () => {
  it('turns between the first page and the last', async () => {
    await onPhone(...Array.from({ length: 16 }, () => OPEN))
    const { more, tabs, names, show } = await opened(pagedCustomers('01'))
    await more(-1)
    expect(toast).toHaveBeenLastCalledWith('已在第一页')
    await more()
    expect(names()).toBe('c16')
    await more()
    expect(toast).toHaveBeenLastCalledWith('已在最后一页')

    // The last customer of the last page was read: there is one page left.
    await updateSql(`update tb_task set finished = 1 where clientId = 'c16'`)
    // A page holds 15, so page two would now be empty and the list has to step back to page one.
    await show()
    expect([tabs[0].page, tabs[0].rows?.length]).toEqual([1, 15])
  })
})

// flagState names the column to look in, and the text comes from the query's entry of that name.
// The last case would match both customers if it were run as SQL, but finds nobody. c2 stands in
// book 02, so the search isn't bound to one book.
test.each([
  [{ flagState: 'clientName', clientName: '许' }, 'c1'],
  [{ flagState: 'address', address: '9号' }, 'c2'],
  [{ flagState: 'waterState', waterState: '2:估抄' }, 'c2'],
  [{ flagState: 'copyUser or 1=1' }, ''],
])('customers of all books are found by %j', async (query, found) => {
  await onPhone(
    { ...OPEN, clientName: '许知夏', waterState: '1:正常' },
    { ...OPEN, sheetNo: '02', address: '青石巷9号', waterState: '2:估抄' },
  )
  const { names } = await opened(foundCustomers(query))
  expect(names()).toBe(found)
})

test("a colleague's customer leads to no book where readers are kept apart", async () => {
  await onPhone({ ...OPEN, copyUser: '1001' }, { ...OPEN, copyUser: '1002' })
  storage.set('userno', '1001')
  const found = async (clientId: string) =>
    (await books().load({ tab: 0, page: 1, size: Infinity, searched: { clientId } })).rows?.length
  expect([await found('c1'), await found('c2')]).toEqual([1, 1])
  // From here on a task's copyUser must be the stored userno, so c2 of reader 1002 leads to no
  // book.
  thisArea.judgeCopyUser = true
  expect([await found('c1'), await found('c2')]).toEqual([1, 0])
  thisArea.judgeCopyUser = false
})

test('books are counted over their rows, whatever single rows lack', async () => {
  await onPhone(
    { ...OPEN, sheetNo: '02', sheetName: 'undefined', xysl: 'undefined' },
    { ...READ, sheetNo: '02', sheetName: '二册', xysl: '121.48,31.23', byyl: 16 },
    { ...SENT, sheetNo: '02', sheetName: '二册', xysl: '普通表', byyl: 4 },
    { ...SENT, sheetNo: '01', sheetName: '一册', xysl: '普通表', byyl: 'undefined' },
  )
  const { rows } = await books().load({ tab: 0, page: 1, size: Infinity })
  const [first, second] = rows!
  // The usage is 16 + 4. Name and point are taken from rows that have them: the text 'undefined'
  // is no name, and 普通表 is no pair of coordinates. The first task isn't read yet and so isn't
  // unsent either.
  expect(second).toEqual({
    key: '02',
    name: '二册',
    count: 3,
    open: 1,
    usage: 20,
    unsent: 1,
    point: '121.48,31.23',
  })
  expect(first).toMatchObject({ key: '01', open: 0, usage: 0, point: null })
})

describe('meters nearby', () => {
  const here = { longitude: 121, latitude: 31 }
  // 0.0009 degrees of latitude are some 100.08 m.
  const HUNDRED = { gpspoint: '121,31.0009' }

  it('count whole metres, but a search for one customer does not', async () => {
    // The 100.08 m are cut to 100, which lies within 100 but not within 99. With a clientId the
    // exact distance counts and is too far. A reach that is no number finds nothing, as comparing
    // with NaN gives false.
    await onPhone(
      { ...OPEN, ...HUNDRED },
      { ...OPEN, gpspoint: 'undefined' },
      { ...READ, ...HUNDRED },
    )
    const names = (rows: { clientId?: unknown }[]) => rows.map(({ clientId }) => clientId)
    expect(names(await metersNear(here, 0))).toEqual(['c1'])
    expect(names(await metersNear(here, 1))).toEqual(['c3'])
    expect(names(await metersNear(here, 0, { reach: '100' }))).toEqual(['c1'])
    expect(await metersNear(here, 0, { reach: '100', clientId: 'c1' })).toEqual([])
    expect(await metersNear(here, 0, { reach: '99' })).toEqual([])
    expect(await metersNear(here, 0, { reach: '一百' })).toEqual([])
  })

  it('are found where they are said to be, until a reading has told better', async () => {
    // c1 has no gpspoint, so its basicgpspoint puts it at 0 m. c2 has one a tenth of a degree
    // further east, which outweighs its basicgpspoint and takes it out of reach.
    await onPhone(
      { ...OPEN, gpspoint: null, basicgpspoint: '121,31' },
      { ...OPEN, gpspoint: '121.1,31', basicgpspoint: '121,31' },
    )
    expect(await metersNear(here, 0, { reach: '1' })).toMatchObject([{ clientId: 'c1', metres: 0 }])
  })

  it('measures all open tasks, also those far down the book', async () => {
    // The first and the 51st task are near, so a query that stopped at 50 rows would miss one.
    const near = [0, 50]
    await onPhone(
      ...Array.from({ length: 51 }, (_, i) => (near.includes(i) ? { ...OPEN, ...HUNDRED } : OPEN)),
    )
    expect(await metersNear(here, 0)).toHaveLength(2)
    expect(await metersNear(here, 0, { reach: '100' })).toHaveLength(2)
  })
})

test('the areas count their customers; one without a name leads to its own books only', async () => {
  // The key of an area comes from cbnf, its name from cbyf. c4 has null as its key and is counted
  // in no area, unlike c3 with its empty text.
  await onPhone(
    { ...OPEN, cbnf: '0102', cbyf: '河东片区' },
    { ...READ, cbnf: '0102', cbyf: '河东片区', sheetNo: '02' },
    { ...OPEN, cbnf: '', sheetNo: '03' },
    { ...OPEN, cbnf: null },
  )
  const list = areasOnPhone()
  const { rows } = await list.load({ tab: 0, page: 1, size: Infinity })
  expect(rows).toMatchObject([
    { key: '', count: 1, open: 1 },
    { key: '0102', name: '河东片区', count: 2, open: 1 },
  ])
  expect(list.opens!(rows![0], 0)?.query).toEqual({ areaCode: '' })
  const inArea = await books('').load({ tab: 0, page: 1, size: Infinity })
  expect(inArea.rows).toMatchObject([{ key: '03' }])
})

describe('readings that the office wants to see again', () => {
  const at = { ...READ, preTo: 100, thisCopyDate: '2026-03-01 08:00:00', waterState: '01:正常' }

  async function customersAgain(kind: typeof reviews, ...tasks: Task[]) {
    await createTable(createStatement(kind.table))
    await deleteSql(kind.table, '1 = 1')
    const rows = tasks.map((task, i) => ({ clientId: `c${i + 1}`, sheetNo: '01', ...task }))
    // Inserted one by one, so that a row names only the columns it has; onPhone gives its rows a
    // common set instead.
    for (const row of rows) await insertSql(kind.table, Object.keys(row).join(), [row])
    const { state, menu } = useCustomersAgain(kind, '01')
    await state.show()
    // run isn't awaited, so a new array of rows tells that the choice has taken effect.
    const choose = async (text: string) => {
      const before = state.current.value.rows
      menu.find((entry) => entry.text === text)!.run()
      await vi.waitUntil(() => state.current.value.rows !== before)
    }
    const names = () => state.current.value.rows!.map(({ clientId }) => clientId).join(' ')
    return { state, choose, names }
  }

  it.each([
    ['显示全部', 'c4 c1 c2 c3 c5 c6', 6],
    ['只显示量高', 'c1', 1],
    ['只显示量低', 'c3', 1],
    ['只显示非正常抄表', 'c4', 1],
  ])('are narrowed: %s', async (text, found, count) => {
    // Against the previous 100, 131 is high and 130 isn't, 69 is low and 70 isn't. c5 has a
    // previous figure of 0 and counts as neither. c4 comes first as the latest reading. c7 isn't
    // read, so it is missing on the second tab.
    const { state, choose, names } = await customersAgain(
      rereads,
      { ...at, thisTO: 131 },
      { ...at, thisTO: 130 },
      { ...at, thisTO: 69 },
      { ...at, thisTO: 70, waterState: '02:估抄', thisCopyDate: '2026-03-02 08:00:00' },
      { ...at, thisTO: 500, preTo: 0 },
      { ...at, thisTO: 100 },
      { ...OPEN, preTo: 100 },
    )
    await state.turnTo(1)
    await choose(text)
    expect(names()).toBe(found)
    await vi.waitUntil(() => state.counts.value[1] === count)
  })

  it('are reviewed by number or by the previous date', async () => {
    // Number and date run against each other, so the two orders can't be confused: by number c2
    // leads, by date c1.
    const { choose, names } = await customersAgain(
      reviews,
      { ...OPEN, copyNo: 2, preCopyDate: '2026-01-01' },
      { ...OPEN, copyNo: 1, preCopyDate: '2026-02-01' },
    )
    expect(names()).toBe('c2 c1')
    await choose('上期抄表排序')
    expect(names()).toBe('c1 c2')
    await choose('抄表顺序排序')
    expect(names()).toBe('c2 c1')
  })
})
