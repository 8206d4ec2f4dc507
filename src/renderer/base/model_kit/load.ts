import { getCurrentScope, onScopeDispose, shallowReactive } from 'vue'
import { createTurn } from '../../../core/tools/turn'
import { failed } from './load_result'
import type { LoadResult } from './load_result'

/**
 * - `loading`: no data yet
 * - `failed`: no data, and `text` has the reason
 * - `ready`: the data are complete
 * - `partial`: the data are incomplete or out of date, and `text` has the reason, which is shown
 *   above the data. `text` is empty while the rest is loading.
 */
export type LoadState<T> = {
  /** Whether a request is running. There may be older data at the same time. */
  readonly busy: boolean
  /** The HTTP status of the last finished load; 200 if it succeeded or if there is none yet. */
  readonly status: number
} & (
  | { readonly kind: 'loading'; readonly data: null; readonly text: '' }
  | { readonly kind: 'failed'; readonly data: null; readonly text: string }
  | { readonly kind: 'ready'; readonly data: T; readonly text: '' }
  | { readonly kind: 'partial'; readonly data: T; readonly text: string }
)

/** The running load, as passed to `ask`. A paginated list passes it on to `readPages`. */
export interface LoadContext {
  /** The data loaded so far; null if there are none for this scope. */
  readonly previous: unknown
  /** True to load the next page, false to load from the start. */
  readonly more: boolean
  /** False once the response of this load would be ignored. */
  readonly isCurrent: () => boolean
  /** Shows a partial result while the rest is loading. A reload shows the older data instead. */
  readonly show: (part: unknown) => void
}

export interface LoadOptions<T, Scope> {
  readonly ask: (scope: Scope, reading: LoadContext) => Promise<LoadResult<T>>
  /**
   * The parameters of the request, such as the company. When they have changed, the next load
   * removes the old data at once.
   */
  readonly scope?: () => Scope
}

/**
 * The message for a button such as 导出 when there are no rows: why they failed to load, that they
 * are still loading, or `none` for an empty list.
 */
export const emptyReason = (
  { data, text }: Pick<LoadState<unknown>, 'data' | 'text'>,
  none: string,
) => (data === null ? text || '正在读取，请稍候' : none)

const UNAVAILABLE = '数据服务暂时不可用'

const NOTHING = { kind: 'loading', data: null, text: '', status: 200 } as const

/**
 * Loads data and keeps their state for a screen. The response of an old request is ignored after a
 * newer load, and when the screen is closed. If a reload fails, the old data stay.
 *
 *     const devices = createLoad({
 *       scope: () => ({ company: view.company }),
 *       ask: async (scope) => readResponse(await api.get('/api/devices', scope), parseDevices),
 *     })
 *
 *     <load_failed :load="devices" />
 */
export function createLoad<T, Scope = undefined>({ ask, scope }: LoadOptions<T, Scope>) {
  const state = shallowReactive({ ...NOTHING, busy: false }) as LoadState<T>
  const set = (change: Partial<LoadState<T>>) => void Object.assign(state, change)
  const turn = createTurn()
  const scopeNow = () => String(JSON.stringify(scope?.()))
  let loadedScope: string | null = null
  /** The changes that writes have made since the running load started. */
  let edits: ((data: T) => T)[] = []

  const withEdits = (data: T) => edits.reduce((now, edit) => edit(now), data)

  function applyResult({ data, text, status }: LoadResult<T>) {
    const now = data === null ? state.data : withEdits(data)
    const kind = now === null ? 'failed' : data === null || text ? 'partial' : 'ready'
    set({ kind, data: now, text, status, busy: false } as LoadState<T>)
  }

  async function run(more: boolean): Promise<boolean> {
    const mine = turn.next()
    const isCurrent = () => turn.isCurrent(mine)
    const requestedScope = scopeNow()
    if (requestedScope !== loadedScope) set(NOTHING)
    loadedScope = requestedScope
    edits = []
    set({ busy: true })

    const previous = state.data
    const reading: LoadContext = {
      previous,
      more: more && previous !== null,
      isCurrent,
      show(part) {
        if (isCurrent() && (more || previous === null))
          set({ kind: 'partial', data: withEdits(part as T), text: '' })
      },
    }
    try {
      const now = await ask(scope?.() as Scope, reading)
      if (!isCurrent()) return false
      applyResult(now)
      return now.data !== null
    } catch (error) {
      // `ask` threw, which is a bug in the client. Without a result the screen would load forever.
      if (isCurrent()) applyResult(failed(UNAVAILABLE))
      throw error
    }
  }

  function cancel() {
    turn.next()
    set({ busy: false })
  }
  if (getCurrentScope()) onScopeDispose(cancel)

  return Object.freeze({
    state,
    /**
     * Resolves to whether new data were loaded: false after a failure and for an ignored response.
     */
    load: () => run(false),
    /** The current scope as a string. `useReloads` reloads when it changes. */
    scope: scopeNow,
    /** Whether the data of the current scope are being loaded. */
    isLoading: () => state.busy && scopeNow() === loadedScope,
    /** Continues a paginated list after the last page that has loaded. */
    more: () => run(true),
    /**
     * Applies a change that a write has made. The response of a running load may be older than the
     * write, so `edit` is applied to that response, too. `edit` must be idempotent.
     */
    change(edit: (data: T) => T) {
      if (state.data !== null) set({ data: edit(state.data) } as LoadState<T>)
      if (state.busy) edits.push(edit)
    },
    /** Removes the data and ignores the response of a running load. */
    reset() {
      cancel()
      loadedScope = null
      set(NOTHING)
    },
  })
}

export type Load<T> = ReturnType<typeof createLoad<T>>
