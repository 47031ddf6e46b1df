// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { toast } from '@/platform/dialogs'
import { canListen, listen, speak } from '@/platform/speech'
import { storage } from '@/platform/storage'
import QzrKeyboard from './QzrKeyboard.vue'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/speech')

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

function keypad() {
  const wrapper = mount(QzrKeyboard)
  const key = (text: string) =>
    wrapper
      .findAll('button')
      .find((button) => button.text() === text || button.attributes('aria-label') === text)!
  const touch = (text: string, type: 'pointerdown' | 'pointerup', isPrimary = true) =>
    key(text).element.dispatchEvent(new PointerEvent(type, { isPrimary, bubbles: true }))
  return {
    touch,
    press: async (...keys: string[]) => {
      for (const text of keys) await key(text).trigger('click')
    },
    hold(text: string, ms: number) {
      touch(text, 'pointerdown')
      vi.advanceTimersByTime(ms)
      touch(text, 'pointerup')
      key(text).element.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true }))
    },
    confirm: () => wrapper.find('.confirm').trigger('click'),
    clear: () => wrapper.vm.clear(),
    turnTo: (clientId: string) =>
      wrapper.setProps({
        phone: { item: { clientId }, thisTO: '', usedWater: '', thisCopyDate: '' },
      }),
    last: (event: string) => wrapper.emitted(event)?.at(-1)?.[0],
    times: (event: string) => wrapper.emitted(event)?.length ?? 0,
  }
}

it('tells every key, and takes the last character back', async () => {
  const { press, last, times } = keypad()
  await press('1', '2', '0', '删除')
  expect([last('update:money'), last('blur')]).toEqual(['12', '12'])
  expect(times('blur')).toBe(4)
  expect(speak).not.toHaveBeenCalled()

  storage.set('guanbi', true)
  await press('7')
  expect(speak).toHaveBeenCalledWith('7')
})

it('presses a key whose finger is still down as the next one comes, but none that was left alone', () => {
  const { touch, last } = keypad()
  touch('4', 'pointerdown')
  touch('6', 'pointerdown', false)
  expect(last('update:money')).toBe('4')
  touch('4', 'pointerup')
  expect(last('update:money')).toBe('46')

  touch('7', 'pointerdown') // its key is locked before the finger is up
  touch('5', 'pointerdown')
  touch('5', 'pointerup')
  expect(last('update:money')).toBe('465')

  touch('删除', 'pointerdown')
  touch('8', 'pointerdown', false)
  vi.advanceTimersByTime(300)
  touch('删除', 'pointerup')
  expect(last('update:money')).toBe('468')
})

it.each([
  [190, '1234'],
  [450, '123'],
  [3000, ''],
])('deletes on while the key is held: %d ms', async (ms, left) => {
  const { press, hold, last } = keypad()
  await press('1', '2', '3', '4', '5')
  hold('删除', ms)
  expect(last('update:money')).toBe(left)
})

it('refuses an empty or zero reading and keeps it', async () => {
  const { press, confirm, last, times } = keypad()
  await confirm()
  await press('0', '0')
  await confirm()
  expect(toast).toHaveBeenCalledTimes(2)
  expect(times('confirmEvent')).toBe(0)
  await press('5')
  await confirm()
  expect(last('confirmEvent')).toBe('005')
})

it('types what was said, but never for the next customer', async () => {
  vi.mocked(canListen).mockReturnValue(true)
  vi.mocked(listen).mockImplementation(() => new Promise((said) => setTimeout(said, 100, '0.5。')))
  const { press, clear, turnTo, confirm, last } = keypad()
  await press('语音')
  await vi.runAllTimersAsync()
  await confirm()
  expect(last('confirmEvent')).toBe('0.5')

  for (const goOn of [clear, () => turnTo('2')]) {
    clear()
    await press('语音')
    await goOn()
    await vi.advanceTimersByTimeAsync(60)
    await press('语音')
    await vi.advanceTimersByTimeAsync(60)
    expect(last('update:money')).toBe('')
    await vi.runAllTimersAsync()
    expect(last('update:money')).toBe('0.5')
  }
})
