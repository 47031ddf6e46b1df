import { ref } from 'vue'

/**
 * Knows whether a field of the record is written in: the phone's keyboard needs the room of the keypad then. The
 * record takes the `listeners`.
 */
export function useWriting() {
  const writes = ref(false)
  let ending: ReturnType<typeof setTimeout> | undefined
  const listeners = {
    focusin({ target }: FocusEvent) {
      clearTimeout(ending)
      writes.value = (target as Element).matches('input:read-write, textarea:read-write')
    },
    focusout() {
      // The tap that ends the writing still has to reach what is under the finger, before the keypad lies there.
      ending = setTimeout(() => (writes.value = false))
    },
  }
  return { writes, listeners }
}
