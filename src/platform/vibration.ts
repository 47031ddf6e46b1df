/** A short buzz, or buzzes with pauses between them; phones without it stay still. */
export function vibrate(ms: number | number[] = 15): void {
  navigator.vibrate?.(ms)
}
