/** Sends feedback on whether the rule behind a row is useful. */
import { shallowReactive } from 'vue'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import { textByStatus } from '../../../../base/requests/status_text'
import { writeFailureText } from '../../../../base/requests/write_failure'
import { samePerson } from '../../../../base/same_person'
import type { TodoWorkbenchApi } from '../../shared/workbench_api'

const failureText = textByStatus({}, '反馈没记上', true)

export function createUsefulness({
  workbench,
  who,
}: Pick<ScreenDeps, 'who'> & { readonly workbench: Pick<TodoWorkbenchApi, 'feedback'> }) {
  // `sending` holds the choice while its request runs and doubles as the lock: `choose` returns
  // early as long as it is filled.
  const state = shallowReactive({ chosen: '', sending: '', notice: '' })

  async function choose(todo: number, choice: string) {
    if (state.sending) return
    // The check is created before the request and asked after it. If the person has changed by
    // then, the reply still frees `sending`, but neither `chosen` nor `notice` is touched, so one
    // person's answer doesn't show up for another.
    const isSame = samePerson(who)
    state.sending = choice
    const response = await workbench.feedback({ todo_id: todo, scope: 'rule', choice })
    state.sending = ''
    if (!isSame()) return
    if (response.ok) Object.assign(state, { chosen: choice, notice: '已记到规则版本头上' })
    else state.notice = writeFailureText(response, failureText(response))
  }

  return Object.freeze({ state, choose })
}
