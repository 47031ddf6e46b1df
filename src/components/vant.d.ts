/** Vant's controls hand these on to their root, though their types don't say so. */
declare module 'vue' {
  interface ComponentCustomProps {
    onKeydown?: (event: KeyboardEvent) => void
    onScroll?: (event: Event) => void
    onTouchstart?: (event: TouchEvent) => void
  }
}

export {}
