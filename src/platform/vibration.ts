/** A short buzz; phones without it stay still. */
export function vibrate(ms = 15): void {
  navigator.vibrate?.(ms)
}
