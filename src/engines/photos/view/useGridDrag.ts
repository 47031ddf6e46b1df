import { computed, ref } from 'vue'

const COLUMNS = 4
/** A finger that rests so long on a picture means to carry it; before that it may scroll the page. */
const HOLD = 250
/** A finger that rests still trembles. */
const STEADY = 8

export interface Grid {
  left: number
  top: number
  /** From one cell's left edge to the next one's. */
  cell: number
}

interface Point {
  x: number
  y: number
}

const isSteady = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y) <= STEADY

/** The place in the list that lies under a point; beyond either end it is the first or the last. */
export function gridPlaceAt(point: Point, grid: Grid, length: number): number {
  const column = Math.min(COLUMNS - 1, Math.max(0, Math.floor((point.x - grid.left) / grid.cell)))
  const row = Math.floor((point.y - grid.top) / grid.cell)
  return Math.min(length - 1, Math.max(0, COLUMNS * row + column))
}

/** Lets a finger carry a picture of the grid to another one's place. */
export function useGridDrag(grid: () => Grid, dropped: (from: number, to: number) => void) {
  const touched = ref<{ index: number; from: Point; to: Point; held: boolean }>()
  let hold: ReturnType<typeof setTimeout> | undefined
  /** After a drag the browser still reports a tap. */
  let justDragged = false

  function letGo() {
    clearTimeout(hold)
    touched.value = undefined
  }

  return {
    /** The picture that is carried, and how far. */
    carried: computed(() => {
      if (!touched.value?.held) return undefined
      const { index, from, to } = touched.value
      return { index, x: to.x - from.x, y: to.y - from.y }
    }),
    wasDrag: () => justDragged,
    start({ clientX: x, clientY: y }: PointerEvent, index: number) {
      letGo()
      justDragged = false
      const touch = { index, from: { x, y }, to: { x, y }, held: false }
      touched.value = touch
      hold = setTimeout(() => touched.value && (touched.value.held = true), HOLD)
    },
    move(event: PointerEvent) {
      if (!touched.value) return
      const { from, held } = touched.value
      const to = { x: event.clientX, y: event.clientY }
      if (held) {
        ;(event.currentTarget as Element).setPointerCapture(event.pointerId)
        touched.value.to = to
      } else if (!isSteady(from, to)) letGo()
    },
    end(length: number) {
      const drag = touched.value
      letGo()
      if (!drag?.held || isSteady(drag.from, drag.to)) return
      justDragged = true
      const place = gridPlaceAt(drag.to, grid(), length)
      if (place !== drag.index) dropped(drag.index, place)
    },
    cancel: letGo,
  }
}
