/**
 * The first press into a field selects what stands there, as Tab does, so that typing replaces it; the
 * next one sets the caret. It begins anew when the keys leave the field, or its value is another.
 */
export function createFirstPress(input: () => HTMLInputElement | null | undefined) {
  let presses = 0

  return Object.freeze({
    note({ detail }: MouseEvent) {
      // The second half of a double click is no press of its own.
      const isAgain = detail > 1
      if (!isAgain) presses += 1
      const field = input()
      const isDragged = field?.selectionStart !== field?.selectionEnd
      if (presses === 1 && (isAgain || !isDragged)) field?.select()
    },
    reset: () => void (presses = 0),
  })
}
