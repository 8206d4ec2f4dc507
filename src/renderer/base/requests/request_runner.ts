import { readonly, shallowReactive } from 'vue'
import type { ApiResult } from '../../../shared/records'
import { samePerson, signedIn } from '../same_person'

/** For whoever would begin another run, and for the button that would. */
export const STILL_RUNNING = '上一批还没办完，请稍候'

export interface RunResult<Item> {
  readonly done: readonly Item[]
  readonly failed: readonly { readonly item: Item; readonly result: ApiResult }[]
}

/**
 * Sends one request for each item, one after another, and goes on after a failure unless that is to
 * end it. When somebody else signs in meanwhile it stops, so that nothing is done in their name.
 */
export function createRequestRunner(who: () => unknown = signedIn) {
  const progress = shallowReactive({ busy: false, sent: 0, total: 0 })

  /** What came of it; null when a run is under way already or was cut short. */
  async function run<Item>(
    items: readonly Item[],
    send: (item: Item) => Promise<ApiResult>,
    { endsAtFailure = false } = {},
  ): Promise<RunResult<Item> | null> {
    if (progress.busy) return null
    const isSame = samePerson(who)
    const done: Item[] = []
    const failed: { item: Item; result: ApiResult }[] = []
    Object.assign(progress, { busy: true, sent: 0, total: items.length })
    try {
      for (const item of items) {
        const result = await send(item)
        if (!isSame()) return null
        if (result.ok) done.push(item)
        else failed.push({ item, result })
        progress.sent += 1
        if (endsAtFailure && !result.ok) break
      }
      return { done, failed }
    } finally {
      progress.busy = false
    }
  }

  return Object.freeze({ progress: readonly(progress), run })
}
export type RequestRunner = ReturnType<typeof createRequestRunner>
