import { onBeforeUnmount, onMounted, ref } from 'vue'

/**
 * Knows whether a field of the record is written in: the phone's keyboard needs the room of the keypad then. The
 * record takes the `listeners`.
 */
export function useWriting() {
  const writes = ref(false)
  let ending: ReturnType<typeof setTimeout> | undefined
  let fullHeight = 0
  let keyboardIsOpen = false
  /** The tap that ends the writing still has to reach what is under the finger, before the keypad lies there. */
  const end = () => (ending = setTimeout(() => (writes.value = false)))
  const listeners = {
    focusin({ target }: FocusEvent) {
      clearTimeout(ending)
      if (!(target as Element).matches('input:read-write, textarea:read-write')) return end()
      if (!writes.value) fullHeight = innerHeight
      writes.value = true
    },
    focusout: end,
  }

  /** The back key closes the phone's keyboard, but leaves the cursor in the field: the keypad would stay away. */
  function resized() {
    const wasOpen = keyboardIsOpen
    keyboardIsOpen = writes.value && innerHeight < fullHeight
    if (wasOpen && writes.value && !keyboardIsOpen) (document.activeElement as HTMLElement).blur()
  }
  onMounted(() => addEventListener('resize', resized))
  onBeforeUnmount(() => removeEventListener('resize', resized))

  return { writes, listeners }
}
