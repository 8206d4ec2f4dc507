/**
 * Prevents race conditions: the late response of an old request is ignored. `next()` starts a turn
 * and ends the previous one; a response counts only while `isCurrent(turn)`. `now()` returns the
 * current turn without ending it, for requests that may run side by side.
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
