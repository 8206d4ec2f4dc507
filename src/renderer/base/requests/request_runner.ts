import { readonly, shallowReactive } from 'vue'
import type { ApiResult } from '../../../shared/records'
import { samePerson, signedIn } from '../same_person'

/** The reason why a second batch can't be started while one is running. */
export const STILL_RUNNING = '上一批还没办完，请稍候'

export interface RunResult<Item> {
  readonly done: readonly Item[]
  readonly failed: readonly { readonly item: Item; readonly result: ApiResult }[]
}

/**
 * Sends a batch of requests, one at a time. Continues after a failure, unless `endsAtFailure` is
 * set. Stops when the person, or whom they view the client as, changes: nothing may be done in
 * somebody else's name.
 */
export function createRequestRunner(who: () => unknown = signedIn) {
  const progress = shallowReactive({ busy: false, sent: 0, total: 0 })

  /** Resolves to null if another batch is running, or if the person or their view has changed. */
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
