/** The conversation that is open in the thread, stored or new. */
import { computed, reactive, shallowReactive } from 'vue'
import { expertFromTitle, expertOf } from '../../../../core/ai_experts'
import type { V2Expert } from '../../../../core/ai_experts'
import { obj } from '../../../../core/tools/readers'
import { createTurn } from '../../../../core/tools/turn'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { Failure } from '../../../base/requests/status_text'
import { isReadOnly } from '../../../base/roles'
import type { V2Answer } from '../answer/ai_answer'
import type { AiV2Api } from '../records/ai_v2_api'
import { conversationFailure } from '../records/ai_v2_api'
import type { ConversationSummary } from '../records/conversation_records'
import { isAnswer, isQuestion, itemsOfConversation } from './chat_items'
import type { ChatItem } from './chat_items'

const NEW_TITLE = '新对话'
const TITLE_LENGTH = 20
const EXPERTS_TITLE_LENGTH = 16

export interface ConversationDeps extends Pick<ScreenDeps, 'person' | 'now' | 'toast'> {
  readonly assistant: Pick<AiV2Api, 'conversation'>
  /** The expert who answers; null for general questions. */
  readonly expert: { key: string | null }
}

const titleOf = (question: string, expert: V2Expert | null) =>
  expert
    ? `${expert.title} · ${question.slice(0, EXPERTS_TITLE_LENGTH)}`
    : question.slice(0, TITLE_LENGTH)

const isPending = ({ messageId, stateNote, background }: V2Answer) =>
  messageId !== null && (stateNote !== null || background !== null)

export function createConversation({ assistant, person, now, toast, expert }: ConversationDeps) {
  const state = shallowReactive({
    /** Null for a new conversation until its ID is known. */
    id: null as number | null,
    /** Set when the service has refused a question because the conversation was deleted. */
    isGone: false,
    title: NEW_TITLE,
    items: [] as readonly ChatItem[],
    /** The conversation that is loading: the ID that the user chose, or 'newest' at the start. */
    opening: null as number | 'newest' | null,
    /** Key of the answer that is being written. */
    live: null as number | null,
  })
  const turn = createTurn()
  /** Set while the ID of a new conversation is being looked up. */
  let idSearch: Promise<void> | null = null
  const readOnly = computed(() => isReadOnly(person()))

  /** Ignores the conversation that is still loading, as the user has moved on. */
  function cancelOpening() {
    turn.next()
    state.opening = null
  }

  function show(id: number | null, title: string, items: readonly ChatItem[]) {
    cancelOpening()
    idSearch = null
    Object.assign(state, { id, isGone: false, title: title || NEW_TITLE, items })
  }

  /** Loads and shows a conversation. Returns whether that succeeded. */
  async function open(id: number, title = '', as: typeof state.opening = id): Promise<boolean> {
    if (state.live !== null) {
      toast.info('正在回答中，等这一问结束再打开')
      return false
    }
    const mine = turn.next()
    state.opening = as
    const found = readResponse(await assistant.conversation(id), obj, conversationFailure)
    if (!turn.isCurrent(mine)) return false
    state.opening = null
    if (found.data === null) {
      toast.error(found.text)
      return false
    }
    const loaded = itemsOfConversation(found.data, now())
    show(id, loaded.title || title, loaded.items)
    expert.key = expertFromTitle(state.title)?.key ?? null
    return true
  }

  /** Updates answers that the service has finished in the background. */
  async function catchUp() {
    const waiting = state.items.filter(isAnswer).filter(({ answer }) => isPending(answer))
    if (state.id === null || state.live !== null || waiting.length === 0) return
    const mine = turn.now()
    const { ok, data } = await assistant.conversation(state.id)
    if (!ok || !turn.isCurrent(mine)) return
    for (const { answer } of itemsOfConversation(data, now()).items.filter(isAnswer)) {
      const known = waiting.find((item) => item.answer.messageId === answer.messageId)
      if (known && !isPending(answer)) known.answer = answer
    }
  }

  /**
   * Opens the first conversation in the list: the newest one, or a pinned one. If there is none, the
   * new conversation stays open.
   */
  async function openNewest(newest: Promise<ConversationSummary | undefined>): Promise<boolean> {
    const mine = turn.next()
    state.opening = 'newest'
    const found = await newest
    if (!turn.isCurrent(mine)) return false
    state.opening = null
    return found !== undefined && open(found.id, found.title, 'newest')
  }

  /**
   * Begins a new conversation. Returns false while an answer is running, or while the user views
   * the client as somebody else.
   */
  function begin(): boolean {
    if (state.live !== null || readOnly.value) return false
    show(null, NEW_TITLE, [])
    return true
  }

  /** Takes over the ID that `search` finds, unless another conversation is shown by then. */
  function takeIdFrom(search: Promise<number | null>) {
    const mine = search.then((id) => {
      if (idSearch !== mine) return
      idSearch = null
      state.id ??= id
    })
    idSearch = mine
  }

  function append(...items: readonly ChatItem[]) {
    cancelOpening()
    const [first] = items
    const isNew = state.items.length === 0 || state.title === NEW_TITLE
    if (isNew && first && isQuestion(first)) state.title = titleOf(first.text, expertOf(expert.key))
    state.items = [...state.items, ...items]
  }

  return reactive({
    state,
    readOnly,
    cancelOpening,
    /** ID of the conversation that the user chose, while it is loading. */
    chosen: computed(() => (typeof state.opening === 'number' ? state.opening : null)),
    lastAnswer: computed(() => state.items.findLast(isAnswer) ?? null),
    lastQuestion: computed(() => state.items.findLast(isQuestion) ?? null),
    open,
    openNewest,
    catchUp,
    begin,
    append,
    takeIdFrom,
    idSearch: () => idSearch,
    itemOf: (answer: V2Answer) =>
      state.items.filter(isAnswer).find((item) => item.answer === answer) ?? null,
    /** Explains why a question was refused. A 404 means that the conversation was deleted. */
    failure(refusal: Failure) {
      state.isGone = refusal.status === 404
      return conversationFailure(refusal)
    },
    /** Removes this item and everything below it. */
    cutFrom(key: number) {
      const at = state.items.findIndex((item) => item.key === key)
      if (at >= 0) state.items = state.items.slice(0, at)
    },
  })
}
export type Conversation = ReturnType<typeof createConversation>
