import { ref } from 'vue'

/**
 * Knows whether a field of the record is written in: the phone's keyboard needs the room of the keypad then. The
 * record takes the `listeners`.
 */
export function useWriting() {
  const writes = ref(false)
  const listeners = {
    focusin({ target }: FocusEvent) {
      writes.value = (target as Element).matches('input:read-write, textarea:read-write')
    },
    focusout() {
      writes.value = false
    },
  }
  return { writes, listeners }
}
