/** A pointer that moves at least this far while pressed selects text instead of clicking. */
const DRAG_PX = 5

/**
 * Selects a field's value on the first click, as Tab does, so that typing replaces it. The next
 * click places the caret. Call `reset` when the field loses the focus or gets another value: the
 * next click then counts as the first.
 */
export function createSelectOnClick(input: () => HTMLInputElement | null | undefined) {
  let clicks = 0
  let start = { x: 0, y: 0 }

  return Object.freeze({
    onPointerDown: ({ x, y }: MouseEvent) => void (start = { x, y }),
    onClick({ detail, x, y }: MouseEvent) {
      const isSecondClick = detail > 1
      if (!isSecondClick) clicks += 1
      const field = input()
      const isDragged =
        field?.selectionStart !== field?.selectionEnd &&
        Math.hypot(x - start.x, y - start.y) >= DRAG_PX
      if (clicks === 1 && (isSecondClick || !isDragged)) field?.select()
    },
    reset: () => void (clicks = 0),
  })
}
