/** Which kinds of feedback on tasks and reminders the service has switched on. */
import { computed, reactive } from 'vue'
import { obj } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { FailureText } from '../../../base/requests/status_text'
import type { TodoWorkbenchApi } from './workbench_api'

/** The choices for rating a reminder. */
export const USEFULNESS = Object.freeze([
  { value: 'useful', label: '有用' },
  { value: 'not_useful', label: '没用' },
  { value: 'not_needed', label: '这类不需要' },
])

export interface FeedbackSwitchesDeps extends Pick<ScreenDeps, 'who'> {
  readonly workbench: Pick<TodoWorkbenchApi, 'features'>
  readonly failureText: FailureText
}

export function createFeedbackSwitches({ workbench, who, failureText }: FeedbackSwitchesDeps) {
  const features = createLoad({
    scope: who,
    ask: async () =>
      readResponse(await workbench.features(), (data) => obj(data) ?? {}, failureText),
  })
  const reasonFor = (name: string, otherwise: string) =>
    computed(() => {
      const { data, kind, text } = features.state
      if (data?.[name] === true) return ''
      return kind === 'loading' ? '正在读取反馈开关' : text || otherwise
    })
  return reactive({
    features,
    /** Why feedback is disabled; empty if it is enabled. */
    disabledReason: reasonFor('feedback_enabled', '反馈暂未开通'),
    /** Why feedback on the AI's diagnosis is disabled; empty if it is enabled. */
    aiDisabledReason: reasonFor('ai_review_enabled', 'AI 判断暂未开通'),
  })
}
export type FeedbackSwitches = ReturnType<typeof createFeedbackSwitches>
