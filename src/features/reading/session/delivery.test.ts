import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { PacketAnswer } from '@/engines/outbox'
import { insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import {
  change,
  deferred,
  downloadBook,
  first,
  holdServer,
  open,
  stored,
  usual,
} from './openBook.fake'
import { phone } from '../phone/services.fake'
import { copyMeterDetail } from '../profiles/copyMeterDetail'
import { ulvasso } from '../profiles/ulvasso'

const auto = { isAutoCopyMeter: true, isUploadCopyMeter: true }

beforeEach(downloadBook)

describe('nothing is lost between the phone and the server', () => {
  const uploads = { isUploadCopyMeter: true }

  /** The reading of A1 is on its way, and its server silent. */
  async function underWay(hand = phone(uploads)) {
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
    return session
  }

  test.each([
    ['took it', [], { finished: 1, isupload: 1, thisTO: '105' }, '抄表数据已上传，不能取消'],
    ['refused it', ['A1'], { finished: 0, isupload: 0, thisTO: '' }, '取消抄表成功'],
  ])('a reading cancelled on its way waits for the server, which %s', async (...row) => {
    const [, refused, left, words] = row
    const hand = phone(uploads)
    const { resolve: answer, promise } = deferred<PacketAnswer>()
    hand.server.mockReturnValueOnce(promise)
    const session = await underWay(hand)
    const cancelled = session.saved.cancleCopyMeter()
    answer({ refused, message: '' })
    await cancelled
    await session.settled()
    expect(await stored('A1')).toMatchObject(left)
    expect(session.state.item).toMatchObject(left)
    expect(hand.said).toContain(words)
  })

  test('a reading without an answer is cancelled once the reader knows that it may count', async () => {
    const hand = phone(uploads)
    hand.server.mockRejectedValueOnce(new Error())
    const session = await underWay(hand)
    await session.settled()
    const confirm = vi.spyOn(hand.services.screen, 'confirm').mockResolvedValueOnce(false)
    await session.saved.cancleCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 1 })
    await session.saved.cancleCopyMeter()
    expect(confirm).toHaveBeenCalledWith(expect.stringContaining('没有收到服务器的答复'))
    expect(await stored('A1')).toMatchObject({ finished: 0 })
  })

  test('a reading waits for the upload where a server would ask for a login first', async () => {
    const hand = phone(uploads)
    hand.services.sendsByItself.mockReturnValue(false)
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await session.saved.printFun()
    await session.settled()
    expect(hand.services.notice).toHaveBeenCalledOnce()
    expect(hand.server).not.toHaveBeenCalled()
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  test('who cancels a reading while the server is silent can go on, and it stands', async () => {
    const hand = phone(uploads)
    const server = holdServer(hand)
    const session = await underWay(hand)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const cancelled = session.saved.cancleCopyMeter()
    await vi.advanceTimersByTimeAsync(300)
    await vi.advanceTimersByTimeAsync(10_000)
    await cancelled
    expect(hand.said.at(-1)).toContain('暂时不能取消抄表')
    hand.server.mockResolvedValue({ refused: 'all', message: '' })
    server.answer()
    await session.settled()
    expect(await stored('A1')).toMatchObject({ finished: 1, thisTO: '105' })
  })

  const changed = { userState: '04:换表', oldTo: '112', newTO: '0', changewater: '112' }
  const settled = { userState: '01:正常', oldTo: '', newTO: '', changewater: '' }

  test.each<[string, object, object, number, object]>([
    ['he has yet to read', {}, {}, 105, { preTo: '105', byyl: null }],
    ['he has read', {}, { finished: 1, thisTO: 118, byyl: 18 }, 105, { preTo: '105', byyl: 13 }],
    ['with the same new meter', changed, changed, 5, { preTo: '5', ...settled }],
    [
      'with a meter that was changed later',
      {},
      { ...changed, finished: 1, thisTO: 3, byyl: 15 },
      105,
      { preTo: '105', byyl: 10, ...changed },
    ],
  ])(
    "a colleague's late reading counts for the task %s",
    async (_which, his, own, read, counted) => {
      const late = { copyId: 7, scantime: '202603', copyUser: '1002', ...his }
      const columns = Object.entries(late).map(([column, value]) => `${column} = '${value}'`)
      await change('A1', columns.join())
      const next = { ...first, copyId: '8', scantime: '202604', copyUser: '1001', ...own }
      await insertSql('tb_task', Object.keys(next).join(), [next])
      const session = await open(usual, phone(uploads), { copyId: '7' })
      session.entry.checkNumber(String(read))
      await session.saveCopyMeter()
      await session.settled()
      const tasks = await selectSql(`select * from tb_task where clientId = 'A1' order by copyId`)
      expect(tasks).toMatchObject([
        { copyId: 7, preTo: '100', isupload: 1 },
        { copyId: 8, ...counted },
      ])
    },
  )

  test('a meter is saved in its own task when its customer has another one, too', async () => {
    await change('A1', 'copyId = 1')
    await insertSql('tb_task', `${Object.keys(first).join()},copyId`, [{ ...first, copyId: 2 }])
    const session = await open(usual, phone(), { copyId: '2' })
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    expect(await selectSql('select copyId from tb_task where finished = 1')).toEqual([
      { copyId: 2 },
    ])
  })

  test('a photo that joins the row while it is sent goes out at once, too', async () => {
    const hand = phone(uploads)
    const held = holdServer(hand)
    const session = await underWay(hand)
    await change('A1', `PhotoFile = 'late.jpg'`)
    held.answer()
    await session.settled()
    expect(hand.received.map(({ photoFile }) => photoFile)).toEqual(['', 'late.jpg'])
    expect(await stored('A1')).toMatchObject({ isupload: 1 })
  })

  test('what the server has is never overwritten: the reader sees what was sent', async () => {
    const session = await open(usual, phone())
    await change('A1', `finished = 1, isupload = 1, thisTO = '111'`)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: '111', isupload: 1 })
    expect(session.state.item).toMatchObject({ thisTO: '111', finished: 1 })
    await session.saved.cancleCopyMeter()
    expect((await stored('A1')).finished).toBe(1)
  })

  test('a row whose upload flag the server left out is sent later', async () => {
    await change('A1', `isupload = 'undefined'`)
    const session = await open(usual, phone())
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  test.each([
    ['refused', 'all' as const, '户号不存在'],
    ['refused by name', ['A1'], '户号不存在'],
    ['refused by name, without a word', ['A1'], ''],
  ])('%s: the reader is told whose it was', async (_how, refused, message) => {
    const hand = phone(uploads)
    hand.server.mockResolvedValue({ refused, message })
    const session = await underWay(hand)
    await session.settled()
    expect(hand.said).toEqual(['抄表成功', '上传抄表失败，户号：A1'])
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  test('a position belongs to the reading that it was taken for', async () => {
    const hand = phone()
    const { resolve: found, promise: point } = deferred<string>()
    hand.services.position.freshPoint.mockReturnValueOnce(point).mockResolvedValueOnce('')
    await change('A2', `basicgpspoint = '1,1'`)
    const session = await open(copyMeterDetail, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await session.walk.goRight()
    session.entry.checkNumber('106')
    await session.saveCopyMeter()
    found('7,7')
    await session.settled()
    expect(await stored('A1')).toMatchObject({ gpspoint: '7,7', basicgpspoint: '7,7' })
    expect(await stored('A2')).toMatchObject({ gpspoint: null, basicgpspoint: '1,1' })
  })

  test.each([
    ['without a fix', true, '9,9', copyMeterDetail],
    ['without a network', false, '110,25', copyMeterDetail],
    ['without a network for one who looks all the same', false, '9,9', ulvasso],
  ])("%s no meter gets another one's place for good", async (...row) => {
    const [, findable, gpspoint, profile] = row
    const hand = phone()
    hand.services.position.freshPoint.mockResolvedValue('')
    vi.spyOn(hand.services.position, 'findable').mockReturnValue(findable as true)
    await change('A1', `gpspoint = '9,9'`)
    const session = await open(profile, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await session.settled()
    expect(await stored('A1')).toMatchObject({ gpspoint, basicgpspoint: null })
  })

  test('a notice that is wanted at once sends the reading with its position', async () => {
    const hand = phone()
    const { resolve: found, promise: point } = deferred<string>()
    hand.services.position.freshPoint.mockReturnValueOnce(point)
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    const printed = session.saved.printFun()
    setTimeout(found, 50, '7,7')
    await printed
    await session.settled()
    expect(hand.received).toMatchObject([{ thisTo: '105', gpspoint: '7,7' }])
  })

  test('a position that comes too late sends no reading twice', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const hand = phone(uploads)
    hand.services.position.freshPoint.mockImplementation(
      (limit) => new Promise((found) => setTimeout(found, limit + 5, '7,7')),
    )
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await vi.advanceTimersByTimeAsync(11_000)
    await session.settled()
    expect(hand.received).toHaveLength(1)
    expect(await stored('A1')).toMatchObject({ isupload: 1 })
  })
})

test('a notice of the reading that was sent comes up though the next customer is there', async () => {
  const hand = phone(auto)
  const session = await open({ ...usual, after: { ...usual.after, notice: 'sent' } }, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.settled()
  expect(session.state.item?.clientId).toBe('A3')
  expect(hand.services.notice).toHaveBeenCalledWith(expect.objectContaining({ clientId: 'A1' }))
})
