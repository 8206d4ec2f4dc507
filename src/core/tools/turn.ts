/**
 * Numbers requests, so that late responses of outdated ones can be ignored. `next()` returns a new
 * number and outdates all earlier ones; a response counts only if its number `isCurrent`. `now()`
 * returns the current number, for requests that may run side by side.
 */
export function createTurn() {
  let current = 0
  return Object.freeze({
    next: () => (current += 1),
    now: () => current,
    isCurrent: (turn: number) => turn === current,
  })
}

export type Turn = ReturnType<typeof createTurn>
