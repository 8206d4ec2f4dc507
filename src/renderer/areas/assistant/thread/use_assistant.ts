/*
 * Wires the assistant's models together around one conversation, which the asking, acting and
 * draft models all receive. Service events enter through `asking.receive`, while reloads, inbox
 * polls and the end of a live answer refresh single parts. `useAssistant` must run synchronously
 * in a component's setup, because `onUnmounted` and the watchers attach to the current instance.
 */
import { computed, onUnmounted, watch, watchEffect } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { useReloads } from '../../../base/model_kit/reloads'
import { screenDeps } from '../../../base/model_kit/screen_deps'
import { whenShown } from '../../../base/shown'
import { store } from '../../../base/store'
import { confirm } from '../../../kit/dialogs/confirm'
import { confirmLeaving } from '../../../kit/dialogs/leave_form'
import { tdAssignFlow } from '../../../routes/routing'
import { canAskTaskAi } from '../../tasks/shared/ask_ai'
import { todoApi } from '../../tasks/shared/todo_api'
import { createAsking } from '../asking/asking'
import { createConversation } from '../asking/conversation'
import { createSubject } from '../asking/subject'
import { createConversationList } from '../conversations/conversation_list'
import { aiRoleOf, scopeLineOf } from '../records/ai_roles'
import { aiV2Api } from '../records/ai_v2_api'
import {
  offeredTo,
  quickFailure,
  quickPromptsOf,
  quickQuestionsOf,
} from '../records/quick_questions'
import { assistantBridge } from '../shared/assistant_bridge'
import { createActing } from './acting'
import { useArrivals } from './arrivals'
import { createRelatedTasks } from './related_tasks'
import { createTaskDraft } from './task_draft'

/** Creates the models of the assistant's screen and keeps them up to date while it is open. */
export function useAssistant() {
  const deps = { ...screenDeps, assistant: aiV2Api }
  const role = computed(() => aiRoleOf(store.auth.me))
  const scope = computed(() => scopeLineOf(role.value, store.auth.me))
  const isTaskLinkOn = computed(() => tdAssignFlow.enabled && canAskTaskAi(store.visibility))
  /** Kept in the store, so that the chosen expert is still set when the screen opens again. */
  const expert = {
    get key() {
      return store.aiExpert
    },
    set key(key) {
      store.aiExpert = key
    },
  }

  const conversation = createConversation({ ...deps, expert })
  const subject = createSubject({ ...deps, todos: todoApi })
  const asking = createAsking({
    ...deps,
    conversation,
    expert,
    subject,
    // Read anew at each call, so a changed subject counts at once. Without subject names the
    // result is the scope alone, with no separator.
    scope: () => [scope.value, ...subject.names].join(' · '),
    // Has to stay an arrow function: `list` is created further down, and reading it here directly
    // would throw before its initialization.
    rememberConversations: () => list.rememberAll(),
  })
  const acting = createActing({ ...deps, conversation })
  // Yields null while the task link is off or there is no answer yet, so no message id is handed
  // over then.
  const related = createRelatedTasks(todoApi, () =>
    isTaskLinkOn.value ? (conversation.lastAnswer?.answer.messageId ?? null) : null,
  )
  const drafts = createTaskDraft({ ...deps, conversation, created: related.load })
  // `forget` comes from `useArrivals` below, which itself needs `list`. The wrapper breaks this
  // circle, as long as nothing calls it before that line has run.
  const list = createConversationList({ ...deps, ask: confirm, forget: (id) => forget(id) })
  const quick = createLoad({
    scope: () => store.aiExpert,
    ask: async (key) => readResponse(await aiV2Api.quick(key), quickQuestionsOf, quickFailure),
  })

  // Subscribes right away; what `onEvent` returns is run on unmounting.
  onUnmounted(aiV2Api.onEvent(asking.receive))
  onUnmounted(asking.leave)
  const { open, begin, forget } = useArrivals({
    conversation,
    asking,
    subject,
    list,
    mayAskAboutTasks: () => isTaskLinkOn.value,
    mayDiscardDraft: () =>
      confirmLeaving({ text: '新对话从空白开始，还没问出去的这句话不会保留。' }),
  })
  // While a conversation is opening, the bridge keeps the previous title, so the title doesn't
  // change before the opening is over.
  watchEffect(() => {
    const { opening, title } = conversation.state
    if (opening === null) assistantBridge.title = title
  })
  useReloads([quick, related])
  useReloads(acting.schedules, { newerData: true })
  useReloads([list.rows, list.usage], { newDay: true })
  watch(
    () => store.inboxPolls,
    () => whenShown(conversation.catchUp),
  )
  // Runs on changes only, not at the start: the usage is loaded again when a live answer ends, not
  // when one begins.
  watch(
    () => conversation.state.live,
    (live) => void (live === null && list.usage.load()),
  )

  return {
    role,
    scope,
    isTaskLinkOn,
    conversation,
    subject,
    asking,
    acting,
    related,
    drafts,
    list,
    quick,
    /** Suggested questions; none while loading, so that no button changes under the pointer. */
    prompts: computed(() =>
      quick.state.kind === 'loading'
        ? []
        : quickPromptsOf(offeredTo(role.value, quick.state.data ?? [])),
    ),
    /** Opens a conversation from the list. */
    open,
    begin,
  }
}
