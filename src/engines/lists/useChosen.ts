import { computed, shallowRef } from 'vue'

export interface Choice<Row> {
  /** By it a row is known when it is loaded again. */
  id(row: Row): unknown
  /** Only one at a time. */
  one?: boolean
}

/** The rows that the user has ticked. They stay ticked while more of them load. */
export function useChosen<Row>(shown: () => readonly Row[], { id, one }: Choice<Row>) {
  const ticked = shallowRef<ReadonlyMap<unknown, Row>>(new Map())
  const has = (row: Row) => ticked.value.has(id(row))
  const all = computed(() => shown().length > 0 && shown().every(has))

  return {
    rows: computed(() => [...ticked.value.values()]),
    all,
    has,

    turn(row: Row) {
      const next = new Map(one ? [] : ticked.value)
      if (has(row)) next.delete(id(row))
      else next.set(id(row), row)
      ticked.value = next
    },

    /** Ticks all rows that are shown, or none when all of them are ticked. */
    turnAll() {
      const rows = shown().map((row) => [id(row), row] as const)
      const others = [...ticked.value].filter(([name]) => !rows.some(([shown]) => shown === name))
      ticked.value = new Map(all.value ? others : [...others, ...rows])
    },

    clear: () => void (ticked.value = new Map()),
  }
}
