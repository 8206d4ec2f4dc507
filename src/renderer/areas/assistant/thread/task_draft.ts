/** Creates a task from an answer: a prefilled form that the user completes and confirms. */
import { reactive, shallowReactive, shallowRef } from 'vue'
import { idOf, validEntries, num, obj, str } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { V2Answer } from '../answer/ai_answer'
import { withoutMarkup } from '../answer_text/plain_text'
import type { Conversation } from '../asking/conversation'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'

export const TITLE_MAX = 200
export const DETAIL_MAX = 1000

/**
 * The field names double as request keys, because saving spreads the draft into the request.
 */
interface Draft {
  title: string
  object: string
  detail: string
  owner_id: number | null
  due_date: string
}

/**
 * A person whose ID or name can't be read is mapped to null instead of getting a made-up label.
 */
const ownersOf = (data: unknown) => ({
  self: num(obj(data)?.self_id),
  people: validEntries(obj(data)?.items, (raw) => {
    const [value, label] = [num(obj(raw)?.id), str(obj(raw)?.name)]
    return value === null || label === null ? null : { value, label }
  }),
})

export interface TaskDraftDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly assistant: Pick<AiV2Api, 'taskOptions' | 'createTask'>
  readonly conversation: Conversation
  /** Called with the answer's message ID once its task has been created. */
  readonly created: (messageId: number) => void
}

export function createTaskDraft({ assistant, conversation, toast, who, created }: TaskDraftDeps) {
  /** IDs of the created tasks, by the message ID of their answer. */
  const tasks = shallowReactive(new Map<number, number>())

  // Returns null if the answer has no message ID, no conversation is known or the conversation is
  // read-only. The IDs are captured here, so the form keeps its source when another conversation
  // is opened.
  function openDraft({ messageId, conversationId, text }: V2Answer, question: string) {
    const sourceConversation = conversationId ?? conversation.state.id
    if (messageId === null || sourceConversation === null || conversation.readOnly) return null
    const subject = question.slice(0, TITLE_MAX)

    // Resolves to null on success, or to the problem to show. The result for missing input also
    // names the fields concerned. The due date is optional, and an empty one is sent as null.
    async function save(draft: Draft) {
      const texts = ['title', 'object', 'detail'] as const
      const missing = [
        ...texts.filter((field) => draft[field].trim() === ''),
        ...(draft.owner_id === null ? (['owner_id'] as const) : []),
      ]
      if (missing.length > 0) return { text: '请填标题、对象、说明和负责人', fields: missing }
      const response = await assistant.createTask({
        ...draft,
        due_date: draft.due_date || null,
        source_conversation_id: sourceConversation,
        source_message_id: messageId,
      })
      if (!response.ok) return writeFailureText(response, serviceFailure(response))
      const task = idOf(obj(response.data)?.id)
      if (task === null) return '任务已提交，但没有收到任务编号'
      tasks.set(Number(messageId), task)
      return null
    }
    const form = createForm<Draft>(
      {
        title: subject,
        object: subject,
        detail: (withoutMarkup(text) || question).slice(0, DETAIL_MAX),
        owner_id: null,
        due_date: '',
      },
      {
        save,
        who,
        toast,
        done() {
          toast.success('已创建任务')
          created(messageId)
        },
      },
    )
    const owners = createLoad({
      async ask() {
        const found = readResponse(await assistant.taskOptions(), ownersOf, serviceFailure)
        // A failed load leaves both values null, so no owner is preset.
        const { self, people } = found.data ?? { self: null, people: null }
        // The user becomes the default owner only if nobody has been chosen yet and the user is in
        // the list.
        if (form.fields.owner_id === null && people?.some(({ value }) => value === self)) {
          // This must be read before the assignment, which itself changes the form. An untouched
          // form is settled again, so the preset doesn't count as an unsaved edit, while earlier
          // edits by the user still do.
          const isTouched = form.isUnsaved()
          form.fields.owner_id = self
          if (!isTouched) form.settle()
        }
        return { ...found, data: people }
      },
    })
    return { form, owners }
  }
  // A shallow ref holds the form and its owners as they are, and the reactive object below unwraps
  // it, so readers get the draft or null directly.
  const draft = shallowRef<ReturnType<typeof openDraft>>(null)

  return reactive({
    tasks,
    draft,
    // Opening another answer replaces the current draft, and an answer that can't become a task
    // sets it to null.
    open: (answer: V2Answer, question: string) => void (draft.value = openDraft(answer, question)),
  })
}
export type TaskDraft = NonNullable<ReturnType<typeof createTaskDraft>['draft']>
