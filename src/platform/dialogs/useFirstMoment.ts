import { onScopeDispose, ref } from 'vue'

/** A question stands where the tap was that brought it up: a second tap would answer it unread. */
export function useFirstMoment() {
  const isFresh = ref(true)
  let clock: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(clock))
  return {
    isFresh,
    begin(): void {
      isFresh.value = true
      clearTimeout(clock)
      clock = setTimeout(() => (isFresh.value = false), 400)
    },
  }
}
