import { readonly, shallowReactive } from 'vue'
import { notificationIdentity } from '../../../core/view_as'
import type { ApiResult } from '../../../shared/records'
import { store } from './store'

export interface RunResult<Item> {
  readonly done: readonly Item[]
  readonly failed: readonly { readonly item: Item; readonly result: ApiResult }[]
}

const signedIn = () => notificationIdentity(store.auth.me)

/**
 * Sends one request for each item, one after another, and goes on after a failure. When
 * somebody else signs in meanwhile it stops, so that nothing is done in their name.
 */
export function createRequestRunner(who: () => unknown = signedIn) {
  const progress = shallowReactive({ busy: false, sent: 0, total: 0 })

  /** What came of it; null when a run is under way already or was cut short. */
  async function run<Item>(
    items: readonly Item[],
    send: (item: Item) => Promise<ApiResult>,
  ): Promise<RunResult<Item> | null> {
    if (progress.busy) return null
    const person = who()
    const done: Item[] = []
    const failed: { item: Item; result: ApiResult }[] = []
    Object.assign(progress, { busy: true, sent: 0, total: items.length })
    try {
      for (const item of items) {
        const result = await send(item)
        if (who() !== person) return null
        if (result.ok) done.push(item)
        else failed.push({ item, result })
        progress.sent += 1
      }
      return { done, failed }
    } finally {
      progress.busy = false
    }
  }

  return Object.freeze({ progress: readonly(progress), run })
}
