export interface Limits {
  /** Milliseconds for the whole. */
  readonly whole: number
  /** Milliseconds without a sign of life. */
  readonly silence?: number
}

/** Waits for work, but not for ever: null when it was given up, and told so through `stop`. */
export async function within<T>(
  { whole, silence = whole }: Limits,
  work: (stop: AbortSignal, alive: () => void) => Promise<T>,
): Promise<T | null> {
  const end = new AbortController()
  const giveUp = () => end.abort()
  const givenUp = new Promise<null>((resolve) => {
    end.signal.addEventListener('abort', () => resolve(null))
  })
  const lastTimer = setTimeout(giveUp, whole)
  const silenceTimer = setTimeout(giveUp, silence)
  const alive = () => void silenceTimer.refresh()

  try {
    return await Promise.race([work(end.signal, alive), givenUp])
  } finally {
    clearTimeout(lastTimer)
    clearTimeout(silenceTimer)
  }
}
