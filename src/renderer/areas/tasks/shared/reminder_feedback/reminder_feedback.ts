/** Feedback on reminders: 要, 不要 or a suggestion, for a whole theme list or one of its rows. */
import { computed, reactive, shallowRef } from 'vue'
import { idOf, obj } from '../../../../../core/tools/readers'
import { text } from '../../../../../core/tools/shapes'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import { textByStatus } from '../../../../base/requests/status_text'
import type { Failure } from '../../../../base/requests/status_text'
import { writeFailureText } from '../../../../base/requests/write_failure'
import { samePerson } from '../../../../base/same_person'
import { createForm } from '../../../../kit/dialogs/form'
import type { RowAction } from '../../../../kit/table/row_action'
import { createFeedbackSwitches } from '../feedback_switches'
import { loadErrorText } from '../task_pages'
import type { TodoWorkbenchApi } from '../workbench_api'

const REMINDER_CHOICES = Object.freeze([
  { value: 'keep', label: '要' },
  { value: 'drop', label: '不要' },
  { value: 'suggest', label: '建议' },
] as const)
type ReminderChoice = (typeof REMINDER_CHOICES)[number]

/** The theme list that the feedback is about, or one of its rows. */
export interface ReminderTarget {
  readonly list: number
  readonly row?: number
  /** The name of the list or row. */
  readonly about: string
}

export const SUGGESTION_MAX = 200

const NOT_FOUND = /不存在|清单|主题行|待办/
const INVALID_FEEDBACK = '反馈内容不完整，请检查后重试'
const FORBIDDEN = '没有权限使用提醒反馈'
const failureText = textByStatus(
  {
    0: '网络连接失败，请检查网络后重试',
    400: INVALID_FEEDBACK,
    401: FORBIDDEN,
    403: FORBIDDEN,
    404: '提醒反馈功能还没开通',
    422: INVALID_FEEDBACK,
  },
  '提醒反馈服务出错，请稍后重试',
)
export const reminderFailure = (failure: Failure): string =>
  failure.status === 404 && NOT_FOUND.test(failure.error ?? '')
    ? '这份清单或这一行不可见，请刷新后重试'
    : failureText(failure)

const isTime = (value: unknown) => !Number.isNaN(Date.parse(text(value)))

const reminderBody = ({ list, row }: ReminderTarget, choice: string, reason: string) => ({
  theme_list_id: list,
  ...(row !== undefined && { theme_row_id: row }),
  scope: row === undefined ? 'category' : 'row',
  choice,
  reason: reason.trim(),
})

export interface ReminderFeedbackDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly workbench: Pick<TodoWorkbenchApi, 'features' | 'reminderFeedback'>
  /** Whether the shown lists are read-only, which disables feedback. */
  readonly readOnly: () => boolean
}

/**
 * Create one instance per screen, not one per row, so that reloading the rows doesn't discard a
 * half-written suggestion.
 */
export function createReminderFeedback(deps: ReminderFeedbackDeps) {
  const { workbench, readOnly, toast, who } = deps
  const switches = createFeedbackSwitches({ workbench, who, failureText: loadErrorText })
  const disabledReason = computed(() =>
    readOnly() ? '当前范围只读，不能提交反馈' : switches.disabledReason || null,
  )

  /** Returns why the feedback wasn't saved; null if it was saved or another user has signed in. */
  async function send(target: ReminderTarget, { value, label }: ReminderChoice, reason = '') {
    const isSame = samePerson(who)
    const response = await workbench.reminderFeedback(reminderBody(target, value, reason))
    if (!isSame()) return null
    if (!response.ok) return writeFailureText(response, reminderFailure(response))
    const saved = obj(response.data)
    if (idOf(saved?.id) === null || !isTime(saved?.created_at))
      return '后台未返回保存结果，请刷新核对'
    toast.success(`已记录：${label}`)
    return null
  }

  const suggestion = shallowRef<{
    readonly title: string
    readonly about: string
    readonly form: ReturnType<typeof createForm<{ reason: string }>>
  } | null>(null)

  function suggest(target: ReminderTarget, choice: ReminderChoice) {
    const form = createForm(
      { reason: '' },
      {
        who,
        toast,
        save: async ({ reason }) =>
          reason.trim() === ''
            ? { text: '请写一句建议', fields: ['reason'] }
            : send(target, choice, reason),
      },
    )
    const title = target.row === undefined ? '这一类提醒的建议' : '这一行提醒的建议'
    suggestion.value = { title, about: target.about, form }
  }

  async function choose(target: ReminderTarget, choice: ReminderChoice) {
    if (choice.value === 'suggest') return suggest(target, choice)
    const failure = await send(target, choice)
    if (failure) toast.error(failure)
  }

  return reactive({
    features: switches.features,
    missing: computed(() => switches.disabledReason),
    suggestion,
    /** The feedback button for a row or a heading, with its menu. */
    actionFor: (target: ReminderTarget, label = '反馈'): RowAction => ({
      key: 'feedback',
      label,
      disabledReason: disabledReason.value,
      choices: REMINDER_CHOICES.map((choice) => ({
        key: choice.value,
        label: choice.label,
        run: () => choose(target, choice),
      })),
    }),
  })
}
export type ReminderFeedback = ReturnType<typeof createReminderFeedback>
