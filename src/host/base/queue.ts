/** Runs async steps one after another, in the order of the calls. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve()

  return function inTurn<T>(step: () => Promise<T>): Promise<T> {
    const done = last.then(step)
    last = done.catch(() => undefined)
    return done
  }
}
