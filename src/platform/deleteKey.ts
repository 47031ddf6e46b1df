/** Listeners around a field: they tell when a key deletes, also where there is nothing in the field to delete. */
export function deleteKey(remove: () => void) {
  let bringsText = false
  return {
    keydown({ key }: KeyboardEvent) {
      bringsText = false
      if (key === 'Backspace' || key === 'Delete') remove()
    },
    input: () => void (bringsText = true),
    /** Many keyboards name none of their keys, and give each the code 229: the one that brings no text deletes. */
    keyup({ key, keyCode }: KeyboardEvent) {
      if (key === 'Unidentified' && keyCode === 229 && !bringsText) remove()
    },
  }
}
