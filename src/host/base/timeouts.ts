export interface Timeouts {
  /** Milliseconds for the whole; without it, work may go on for as long as it gives signs of life. */
  readonly totalMs?: number
  /** Milliseconds without a sign of life. */
  readonly idleMs?: number
}

type Work<T> = (stop: AbortSignal, alive: () => void) => Promise<T>

/**
 * Lets work know through `stop` that its time is over, and ends with it: whatever it used is free
 * again then. It has to listen.
 */
export async function withTimeout<T>({ totalMs, idleMs }: Timeouts, work: Work<T>): Promise<T> {
  const end = new AbortController()
  const timerOf = (ms?: number) => (ms === undefined ? null : setTimeout(() => end.abort(), ms))
  const lastTimer = timerOf(totalMs)
  const silenceTimer = timerOf(idleMs)
  const alive = () => void silenceTimer?.refresh()

  try {
    return await work(end.signal, alive)
  } finally {
    clearTimeout(lastTimer ?? undefined)
    clearTimeout(silenceTimer ?? undefined)
  }
}

/** The same for work that may not listen: null once it is given up, though it may still be ending. */
export const nullOnTimeout = <T>(limits: Timeouts, work: Work<T>): Promise<T | null> =>
  withTimeout(limits, (stop, alive) => {
    const givenUp = new Promise<null>((resolve) => {
      stop.addEventListener('abort', () => resolve(null))
    })
    return Promise.race([work(stop, alive), givenUp])
  })
