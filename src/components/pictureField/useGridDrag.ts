import { computed, ref } from 'vue'

const COLUMNS = 4
/** A finger that moves less than this only taps. */
const STEADY = 8

export interface Grid {
  left: number
  top: number
  /** From one cell's left edge to the next one's. */
  cell: number
}

/** The place in the list that lies under a point; beyond either end it is the first or the last. */
export function placeAt(point: { x: number; y: number }, grid: Grid, length: number): number {
  const column = Math.min(COLUMNS - 1, Math.max(0, Math.floor((point.x - grid.left) / grid.cell)))
  const row = Math.floor((point.y - grid.top) / grid.cell)
  return Math.min(length - 1, Math.max(0, COLUMNS * row + column))
}

/** Lets a finger carry a picture of the grid to another one's place. */
export function useGridDrag(grid: () => Grid, dropped: (from: number, to: number) => void) {
  const touched = ref<{ index: number; x: number; y: number }>()
  const finger = ref<{ x: number; y: number }>()
  /** After a drag the browser still reports a tap. */
  let justDragged = false

  const moved = computed(() =>
    touched.value && finger.value
      ? { x: finger.value.x - touched.value.x, y: finger.value.y - touched.value.y }
      : undefined,
  )

  return {
    /** The picture that is carried, and how far. */
    carried: computed(() => moved.value && { index: touched.value!.index, ...moved.value }),
    wasDrag: () => justDragged,
    start(event: PointerEvent, index: number) {
      justDragged = false
      touched.value = { index, x: event.clientX, y: event.clientY }
    },
    move(event: PointerEvent) {
      if (!touched.value) return
      const { x, y } = touched.value
      if (!finger.value && Math.hypot(event.clientX - x, event.clientY - y) < STEADY) return
      if (!finger.value) (event.currentTarget as Element).setPointerCapture(event.pointerId)
      finger.value = { x: event.clientX, y: event.clientY }
    },
    end(length: number) {
      if (touched.value && finger.value) {
        justDragged = true
        const to = placeAt(finger.value, grid(), length)
        if (to !== touched.value.index) dropped(touched.value.index, to)
      }
      touched.value = finger.value = undefined
    },
    cancel() {
      touched.value = finger.value = undefined
    },
  }
}
