/*
 * Keeps the entries of one task's feedback form and sends them to the service. `submit` checks the
 * switches and the rating first, then turns the response into a notice. The entries stay after a
 * success, and `hasUnsentText` compares the typed reason with the one saved last.
 */
import { reactive } from 'vue'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import { samePerson } from '../../../../base/same_person'
import { feedbackFailureText } from '../../evidence/recheck'
import type { FeedbackSwitches } from '../../shared/feedback_switches'
import type { TaskFeedback, TodoWorkbenchApi } from '../../shared/workbench_api'

export const AI_VERDICTS = [
  { value: 'right', label: '说对了' },
  { value: 'wrong', label: '不对' },
  { value: 'unreviewed', label: '说不准' },
] as const
export const OPINION_MAX = 200

export interface OpinionDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly workbench: Pick<TodoWorkbenchApi, 'feedback'>
}

/**
 * Feedback on a task: whether the reminder was useful, and whether the AI's diagnosis was right.
 */
export function createOpinion(todo: number, { workbench, toast, who }: OpinionDeps) {
  const state = reactive({
    choice: '',
    verdict: '' as '' | NonNullable<TaskFeedback['ai_verdict']>,
    reason: '',
    /** The reason that was saved last. */
    sent: '',
    busy: false,
    notice: '',
    /** Whether `notice` is an error. */
    refused: false,
  })

  async function submit({
    disabledReason,
    aiDisabledReason,
  }: Pick<FeedbackSwitches, 'disabledReason' | 'aiDisabledReason'>) {
    // Drops a second call while a request is under way.
    if (state.busy) return
    const { choice, verdict } = state
    const reason = state.reason.trim()
    // The first text that applies wins: the switch for all feedback, then the one for the AI
    // verdict, then the missing rating.
    state.notice =
      disabledReason ||
      (verdict && aiDisabledReason) ||
      (choice === '' ? '先点「这条提醒」有没有用' : '')
    state.refused = state.notice !== ''
    if (state.refused) return

    // Taken before the wait, so that a response for a previous user is dropped without a notice or
    // toast.
    const isSame = samePerson(who)
    state.busy = true
    // Spreading an empty string adds no key, so an unset verdict or an empty reason is left out of
    // the body.
    const response = await workbench.feedback({
      todo_id: todo,
      scope: 'todo',
      choice,
      ...(verdict && { ai_verdict: verdict }),
      ...(reason && { reason }),
    })
    state.busy = false
    if (!isSame()) return
    state.refused = !response.ok
    state.notice = response.ok ? '已记下这条反馈。' : feedbackFailureText(response)
    if (!response.ok) return
    // Saves the reason that was sent, not the current text, so anything typed during the request
    // still counts as unsent.
    state.sent = reason
    toast.success('已记下反馈')
  }

  return Object.freeze({
    state,
    submit,
    // An emptied field has no unsent text, even if a reason was saved before.
    hasUnsentText: () => !['', state.sent].includes(state.reason.trim()),
  })
}
export type Opinion = ReturnType<typeof createOpinion>
