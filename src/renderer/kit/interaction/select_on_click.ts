/** A hand that only presses slips a little. */
const DRAG_PX = 5

/**
 * The first press into a field selects what stands there, as Tab does, so that typing replaces it; the
 * next one sets the caret. It begins anew when the keys leave the field, or its value is another.
 */
export function createSelectOnClick(input: () => HTMLInputElement | null | undefined) {
  let presses = 0
  let start = { x: 0, y: 0 }

  return Object.freeze({
    begin: ({ x, y }: MouseEvent) => void (start = { x, y }),
    note({ detail, x, y }: MouseEvent) {
      // The second half of a double click is no press of its own.
      const isAgain = detail > 1
      if (!isAgain) presses += 1
      const field = input()
      const isDragged =
        field?.selectionStart !== field?.selectionEnd &&
        Math.hypot(x - start.x, y - start.y) >= DRAG_PX
      if (presses === 1 && (isAgain || !isDragged)) field?.select()
    },
    reset: () => void (presses = 0),
  })
}
