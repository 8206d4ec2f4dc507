/**
 * Prevents races between requests: a late response of an old request is ignored. Each load takes a
 * number with `next()`, and its response counts only while `isCurrent(number)`. A write takes the
 * current number with `now()`, which leaves the running load valid.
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
