// A value such as an address is one line, though its field shows it on several.

/** A text that is pasted may have more. */
export const oneLine = (typed: string) => typed.replaceAll('\n', '')

/** A word that is being composed goes on. */
export const confirmOnEnter = (confirm: () => Promise<void>) => (event: KeyboardEvent) => {
  if (event.isComposing) return
  event.preventDefault()
  void confirm()
}
