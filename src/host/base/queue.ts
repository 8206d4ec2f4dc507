/** Takes steps one after another, in the order in which they were asked for. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve()

  return function inTurn<T>(step: () => Promise<T>): Promise<T> {
    const done = last.then(step)
    last = done.catch(() => undefined)
    return done
  }
}
