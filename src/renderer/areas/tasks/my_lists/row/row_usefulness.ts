/** Whether the rule that has found a row is of any use. */
import { shallowReactive } from 'vue'
import type { ScreenMeans } from '../../../../base/models/screen_means'
import { notCreated } from '../../../../base/requests/not_created'
import { textByStatus } from '../../../../base/requests/status_text'
import { samePerson } from '../../../../base/same_person'
import type { TodoWorkbenchApi } from '../../shared/workbench_api'

const failureText = textByStatus({}, '反馈没记上', true)

export function createUsefulness({
  workbench,
  who,
}: Pick<ScreenMeans, 'who'> & { readonly workbench: Pick<TodoWorkbenchApi, 'feedback'> }) {
  const state = shallowReactive({ chosen: '', sending: '', notice: '' })

  async function choose(todo: number, choice: string) {
    if (state.sending) return
    const isSame = samePerson(who)
    state.sending = choice
    const answer = await workbench.feedback({ todo_id: todo, scope: 'rule', choice })
    state.sending = ''
    if (!isSame()) return
    if (answer.ok) Object.assign(state, { chosen: choice, notice: '已记到规则版本头上' })
    else state.notice = notCreated(answer, failureText(answer))
  }

  return Object.freeze({ state, choose })
}
