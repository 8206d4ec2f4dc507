/** Actions on many rows: batches of ticked rows, and confirming a whole list. */
import { shallowReactive } from 'vue'
import { createRequestRunner, STILL_RUNNING } from '../../../base/requests/request_runner'
import { textByStatus } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import { createBatch } from './batch'
import type { Batch, BatchDeps, BatchMode } from './batch'
import type { ThemeApi } from './theme_lists/theme_api'
import type { ThemeList } from './theme_lists/theme_list'

const SERVICE_DOWN = '数据服务暂时不可用'
const confirmFailure = textByStatus(
  { 0: SERVICE_DOWN, '5xx': SERVICE_DOWN },
  '整批确认没成功',
  true,
)

export interface HandlingDeps extends Omit<BatchDeps, 'runner'> {
  readonly themes: BatchDeps['themes'] & Pick<ThemeApi, 'confirm'>
  readonly chosen: () => ThemeList | null
}

export function createHandling(deps: HandlingDeps) {
  const { themes, inView, toast, who, changed } = deps
  // All batches share this runner, so a batch that is still running blocks a new one even after
  // its dialog was closed.
  const runner = createRequestRunner(who)
  const state = shallowReactive({ batch: null as Batch | null, isConfirming: false })

  async function confirmList() {
    const chosen = deps.chosen()
    // The flag is set before the request goes out, so a second click during the wait does nothing.
    if (!chosen || state.isConfirming) return
    const isSame = samePerson(who)
    state.isConfirming = true
    const response = await themes.confirm(chosen.id, inView())
    // Cleared before the check of the user. Otherwise a change of user during the request would
    // leave the flag set and block every later confirmation. The response itself is then dropped,
    // without a reload or a toast.
    state.isConfirming = false
    if (!isSame()) return
    // Reloads after a refusal, too: a colleague may have confirmed the list already.
    changed()
    if (response.ok) toast.success('已整批确认')
    else toast.error(writeFailureText(response, confirmFailure(response)))
  }

  return Object.freeze({
    state,
    /** Why no batch can be started now, or null. */
    batchDisabledReason: () => (runner.progress.busy ? STILL_RUNNING : null),
    // Each call replaces the batch in `state`, but a form obtained earlier still works and keeps
    // its own rows.
    openBatch: (mode: BatchMode) => void (state.batch = createBatch(mode, { ...deps, runner })),
    confirmList,
  })
}
