/** Erases a person's data, after the service has listed what will be deleted. */
import { shallowReactive } from 'vue'
import { nonBlank, obj } from '../../../../core/tools/readers'
import { createTurn } from '../../../../core/tools/turn'
import type { ApiResult } from '../../../../shared/records'
import { writeFailureText } from '../../../base/requests/write_failure'

/** The check that precedes erasing. Its token is valid only for the data that were checked. */
type Check =
  | { readonly kind: 'checking' | 'refused'; readonly text: string }
  | { readonly kind: 'checked'; readonly text: string; readonly token: string }

export interface ErasingDeps {
  readonly check: () => Promise<ApiResult>
  readonly erase: (token: string) => Promise<ApiResult>
  /** Called once the data are erased, even if the dialog was closed before. */
  readonly done: () => void
  /** Reports a failure after the dialog was closed. */
  readonly showError: (text: string) => void
  readonly isSame: () => boolean
}

const CHECKING: Check = { kind: 'checking', text: '正在核对将删除的数据…' }

export function createErasing({ check, erase, done, showError, isSame }: ErasingDeps) {
  const state = shallowReactive({ open: true, busy: false, problem: '', check: CHECKING })
  const turn = createTurn()

  async function begin() {
    const mine = turn.next()
    Object.assign(state, { check: CHECKING, problem: '' })
    const { ok, data, error } = await check()
    if (!turn.isCurrent(mine)) return
    const [text, token] = [nonBlank(obj(data)?.preview), nonBlank(obj(data)?.confirm_token)]
    state.check =
      ok && text && token
        ? { kind: 'checked', text, token }
        : { kind: 'refused', text: nonBlank(error) ?? text ?? '删除前的核对没有取到' }
  }
  void begin()

  return Object.freeze({
    state,
    checkAgain: begin,
    close() {
      turn.next()
      state.open = false
    },
    async confirm() {
      const known = state.check
      if (known.kind !== 'checked' || state.busy) return
      Object.assign(state, { busy: true, problem: '' })
      const response = await erase(known.token)
      state.busy = false
      if (!isSame()) return
      if (response.ok) {
        state.open = false
        return done()
      }
      const problem = writeFailureText(response, nonBlank(response.error) ?? '删除没有成功')
      if (!state.open) showError(problem)
      // 409: the data have changed since the check.
      else if (response.status === 409) state.check = { kind: 'refused', text: problem }
      else state.problem = problem
    },
  })
}

export type Erasing = ReturnType<typeof createErasing>
