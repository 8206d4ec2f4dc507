import { getCurrentScope, onScopeDispose, shallowReactive } from 'vue'
import { createTurn } from '../../../core/tools/turn'
import { failed } from './load_result'
import type { LoadResult } from './load_result'

/**
 * - `loading`: nothing is there yet
 * - `failed`: nothing is there, and `text` says why
 * - `ready`: all is there
 * - `partial`: what is there isn't whole, or is older than it should be. `text` stands above it and
 *   says why; while it is empty, the rest is on its way. What needs a whole list, such as an export,
 *   is off.
 */
export type LoadState<T> = {
  /** A request is under way, whatever is there meanwhile. */
  readonly busy: boolean
  /** The status of the failure; 200 while there is none. */
  readonly status: number
} & (
  | { readonly kind: 'loading'; readonly data: null; readonly text: '' }
  | { readonly kind: 'failed'; readonly data: null; readonly text: string }
  | { readonly kind: 'ready'; readonly data: T; readonly text: '' }
  | { readonly kind: 'partial'; readonly data: T; readonly text: string }
)

/** What a list that comes in pages has to know of its load; `readPages` takes it as it is. */
export interface LoadContext {
  /** What the load has brought before; null when nothing of this scope is there. */
  readonly held: unknown
  /** Whether to go on from there, or to read anew. */
  readonly more: boolean
  /** False once nobody waits for this load. */
  readonly isCurrent: () => boolean
  /** Shows a part while the rest is on its way, where nothing better is there. */
  readonly show: (part: unknown) => void
}

export interface LoadOptions<T, Scope> {
  readonly ask: (scope: Scope, reading: LoadContext) => Promise<LoadResult<T>>
  /** What the data belong to, such as a company: those of another scope go at once. */
  readonly scope?: () => Scope
}

/** Why there is nothing to work with: it is on its way, or failed, or there is `none`. */
export const emptyReason = (
  { data, text }: Pick<LoadState<unknown>, 'data' | 'text'>,
  none: string,
) => (data === null ? text || '正在读取，请稍候' : none)

const BROKEN = '数据服务暂时不可用'

const NOTHING = { kind: 'loading', data: null, text: '', status: 200 } as const

/**
 * One load, with all that can become of it. A newer load, or closing the screen, drops the answer
 * that is under way. A failed reread keeps what is there.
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
  let heldScope: string | null = null
  /** What writes have changed since the load under way began. */
  let edits: ((data: T) => T)[] = []

  const edited = (data: T) => edits.reduce((now, edit) => edit(now), data)

  function take({ data, text, status }: LoadResult<T>) {
    const now = data === null ? state.data : edited(data)
    const kind = now === null ? 'failed' : data === null || text ? 'partial' : 'ready'
    set({ kind, data: now, text, status, busy: false } as LoadState<T>)
  }

  async function run(more: boolean): Promise<boolean> {
    const mine = turn.next()
    const isCurrent = () => turn.isCurrent(mine)
    const asked = scopeNow()
    if (asked !== heldScope) set(NOTHING)
    heldScope = asked
    edits = []
    set({ busy: true })

    const held = state.data
    const reading: LoadContext = {
      held,
      more: more && held !== null,
      isCurrent,
      show(part) {
        if (isCurrent() && (more || held === null))
          set({ kind: 'partial', data: edited(part as T), text: '' })
      },
    }
    try {
      const now = await ask(scope?.() as Scope, reading)
      if (!isCurrent()) return false
      take(now)
      return now.data !== null
    } catch (error) {
      // A reader that trips over an answer is a fault of ours; the screen must not wait for ever.
      if (isCurrent()) take(failed(BROKEN))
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
    /** Answers whether it has brought anything that counts. */
    load: () => run(false),
    /** Changes when other data are wanted; `useReloads` then reads them. */
    scope: scopeNow,
    /** Whether the data wanted now are on their way. */
    isAsked: () => state.busy && scopeNow() === heldScope,
    /** Reads the next page of a list that comes in pages. */
    more: () => run(true),
    /**
     * Takes over what a write has changed. An answer under way may be older than the write and is
     * changed in the same way, so an edit has to bear being made twice.
     */
    change(edit: (data: T) => T) {
      if (state.data !== null) set({ data: edit(state.data) } as LoadState<T>)
      if (state.busy) edits.push(edit)
    },
    /** Forgets everything, for the next person. */
    reset() {
      cancel()
      heldScope = null
      set(NOTHING)
    },
  })
}

export type Load<T> = ReturnType<typeof createLoad<T>>
