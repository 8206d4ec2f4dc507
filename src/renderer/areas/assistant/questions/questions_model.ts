/** The model of the screen with frequent and scheduled questions. */
import { computed, reactive } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { aiRoleOf } from '../records/ai_roles'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'
import { schedulesOf } from '../records/conversation_records'
import type { AiSchedule } from '../records/conversation_records'
import { offeredTo, quickFailure, quickQuestionsOf } from '../records/quick_questions'
import type { QuickQuestion } from '../records/quick_questions'
import { createSavedItems, NOT_SUPPLIED } from '../saved_items/saved_items'
import type { SavedItemsDeps } from '../saved_items/saved_items'
import { fullRhythmOf } from './schedules'

const LONGEST_QUOTE = 80

export interface QuestionsDeps extends SavedItemsDeps {
  readonly ai: Pick<AiV2Api, 'quick' | 'schedules' | 'removeSchedule'>
  /** Opens the assistant's screen and asks the question there. */
  readonly askAssistant: (question: string) => void
}

/**
 * Fills an export column for which the service has no data.
 */
const notSupplied = () => NOT_SUPPLIED
/**
 * Keeps the dialog short: 80 characters are quoted whole, while 81 become the first 80 and an
 * ellipsis.
 */
const quoted = (text: string) =>
  text.length > LONGEST_QUOTE ? `${text.slice(0, LONGEST_QUOTE)}…` : text

export function createQuestions(deps: QuestionsDeps) {
  const { ai, person, askAssistant } = deps

  const quick = createLoad({
    ask: async () => readResponse(await ai.quick(), quickQuestionsOf, quickFailure),
  })
  // Follows both the person's role and the loaded questions; it is empty until they are loaded.
  // Administrators have no role here, so null is passed for them.
  const offered = computed(() => offeredTo(aiRoleOf(person()), quick.state.data ?? []))

  // The same list model as for memories, given the parts specific to schedules. A failed deletion
  // keeps the row, and a successful one reloads the list.
  const schedules = createSavedItems<AiSchedule>(deps, {
    read: async () => readResponse(await ai.schedules(), schedulesOf, serviceFailure),
    matches: ({ question }, word) => question.includes(word),
    remove: ai.removeSchedule,
    // The question is shortened in the dialog only; the export has its full text.
    question: ({ question }) => ({
      title: '删除定时问题',
      text: `确认取消「${quoted(question)}」？取消后不再定时提问。`,
      yes: '删除',
    }),
    removed: '已取消这条定时问题',
    title: '定时问题',
    columns: [
      ['问题', ({ question }) => question],
      ['频率', fullRhythmOf],
      ['时间', ({ time }) => time],
      ['收件人', notSupplied],
      ['上次结果', notSupplied],
      ['下次时间', notSupplied],
      ['定时推送', notSupplied],
    ],
  })

  return reactive({
    quick,
    offered,
    schedules,
    // Asking is blocked for read-only users, and the schedules list is what knows that state.
    askNow({ question }: QuickQuestion) {
      if (!schedules.readOnly) askAssistant(question)
    },
  })
}
