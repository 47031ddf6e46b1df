import { computed, shallowRef, watch } from 'vue'

export interface Choice<Row> {
  /** By it a row is known when it is loaded again. */
  id(row: Row): unknown
  /** Only one at a time. */
  one?: boolean
  /** What is ticked stays so while the user searches for others. */
  lasts?: boolean
}

/** The rows that the user has ticked. They stay ticked while more of them load, and go with their rows. */
export function useChosen<Row>(shown: () => readonly Row[], { id, one, lasts }: Choice<Row>) {
  const ticked = shallowRef<ReadonlySet<unknown>>(new Set())
  const has = (row: Row) => ticked.value.has(id(row))
  const rows = computed(() => shown().filter(has))
  const all = computed(() => rows.value.length > 0 && rows.value.length === shown().length)

  // A row that comes back later isn't ticked behind the user's back.
  watch(
    rows,
    (left) => {
      if (!lasts && left.length < ticked.value.size) ticked.value = new Set(left.map(id))
    },
    { flush: 'sync' },
  )

  return {
    rows,
    /** In the order in which they were ticked, also of rows that aren't shown. */
    ids: computed(() => [...ticked.value]),
    all,
    has,

    turn(row: Row) {
      const next = new Set(one ? [] : ticked.value)
      if (has(row)) next.delete(id(row))
      else next.add(id(row))
      ticked.value = next
    },

    /** Ticks all rows that are shown, or none when all of them are ticked. */
    turnAll() {
      const these = new Set(shown().map(id))
      const others = [...ticked.value].filter((other) => !these.has(other))
      ticked.value = new Set([...others, ...(all.value ? [] : these)])
    },

    clear: () => void (ticked.value = new Set()),
  }
}
