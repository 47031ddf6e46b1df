import { beforeEach, expect, it, vi } from 'vitest'
import { getCopyUserList, installUser } from '@/api/positionCheck'
import { storage } from '@/platform/storage'
import { useReaderSwitches } from './useReaderSwitches'

vi.mock('@/api/positionCheck')
vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  withLoading: (_text: string, work: () => Promise<unknown>) => work(),
}))
vi.mock('@/platform/navigation', () => ({ onPageShow: (run: () => void) => run() }))

const reader = (userno: string) => ({
  userno,
  username: `抄表员${userno}`,
  loginname: `a${userno}`,
})

async function switches() {
  const state = useReaderSwitches()
  await vi.waitUntil(() => state.readers.value.length)
  /** What the server is told of each reader: 0 is on, 1 is off. */
  const sent = async () => {
    await state.submit()
    const [told] = vi.mocked(installUser).mock.lastCall!
    return told.map(({ userNo, insState }) => `${userNo}:${insState}`).join(' ')
  }
  return { ...state, sent }
}

beforeEach(() => {
  storage.set('userNumber', 'boss')
  vi.mocked(getCopyUserList).mockResolvedValue({ code: 200, data: ['1', '2', '3'].map(reader) })
  vi.mocked(installUser).mockResolvedValue({ code: 200, msg: '设置成功' })
})

it('sends the reader who was touched last, on or off', async () => {
  const { readers, flip, sent } = await switches()
  expect(await sent()).toBe('')
  flip(readers.value[0])
  flip(readers.value[1])
  expect(await sent()).toBe('2:0')
  expect(installUser).toHaveBeenLastCalledWith([
    expect.objectContaining({ ...reader('2'), operator: 'boss', checked: 'true', show: 1 }),
  ])
  flip(readers.value[1])
  expect(await sent()).toBe('2:1')
})

it('switches all readers, also those that the search hides', async () => {
  const { readers, sought, shown, allOn, flip, flipAll, sent } = await switches()
  flip(readers.value[0])
  expect(allOn.value).toBe(false)
  sought.value = 'a3'
  expect(shown.value).toHaveLength(1)
  flipAll()
  expect(await sent()).toBe('1:0 2:0 3:0')
  expect(allOn.value).toBe(true)
  flipAll()
  expect(await sent()).toBe('1:1 2:1 3:1')
})
