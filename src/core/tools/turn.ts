/**
 * Keeps late answers out. Every load takes the next turn; an answer counts only while
 * its turn is still the current one. A write remembers `now()` without taking a turn.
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
