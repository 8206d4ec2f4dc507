export interface Timeouts {
  /** Total time limit in milliseconds; without it only `idleMs` limits the work. */
  readonly totalMs?: number
  /** Idle timeout in milliseconds. The work restarts it by calling `alive`. */
  readonly idleMs?: number
}

type Work<T> = (stop: AbortSignal, alive: () => void) => Promise<T>

/**
 * Runs `work` with a time limit. On timeout it aborts `stop` and waits until `work` has ended, so
 * that whatever it used is released. `work` has to honour the signal.
 */
export async function withTimeout<T>({ totalMs, idleMs }: Timeouts, work: Work<T>): Promise<T> {
  const end = new AbortController()
  const timerOf = (ms?: number) => (ms === undefined ? null : setTimeout(() => end.abort(), ms))
  const totalTimer = timerOf(totalMs)
  const idleTimer = timerOf(idleMs)
  const alive = () => void idleTimer?.refresh()

  try {
    return await work(end.signal, alive)
  } finally {
    clearTimeout(totalTimer ?? undefined)
    clearTimeout(idleTimer ?? undefined)
  }
}

/**
 * Like `withTimeout`, for work that may ignore the signal: resolves to null on timeout, without
 * waiting for the work to end.
 */
export const nullOnTimeout = <T>(limits: Timeouts, work: Work<T>): Promise<T | null> =>
  withTimeout(limits, (stop, alive) => {
    const timedOut = new Promise<null>((resolve) => {
      stop.addEventListener('abort', () => resolve(null))
    })
    return Promise.race([work(stop, alive), timedOut])
  })
