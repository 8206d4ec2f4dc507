/** The conversation that is open: one that the service keeps, or a new one. */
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
  /** Who answers; nobody in particular without one. */
  readonly expert: { key: string | null }
}

const titleOf = (question: string, expert: V2Expert | null) =>
  expert
    ? `${expert.title} · ${question.slice(0, EXPERTS_TITLE_LENGTH)}`
    : question.slice(0, TITLE_LENGTH)

const goesOnElsewhere = ({ messageId, stateNote, background }: V2Answer) =>
  messageId !== null && (stateNote !== null || background !== null)

export function createConversation({ assistant, person, now, toast, expert }: ConversationDeps) {
  const state = shallowReactive({
    /** Null until the service has kept something of it. */
    id: null as number | null,
    /** It was deleted meanwhile: nothing more can be asked in it. */
    isGone: false,
    title: NEW_TITLE,
    items: [] as readonly ChatItem[],
    /** The one that is on its way: chosen by the person, or the newest as long as they do nothing. */
    opening: null as number | 'newest' | null,
    /** The answer that is being written, by its item. */
    live: null as number | null,
  })
  const turn = createTurn()
  /** Under way while the service has kept a new one without having told its number. */
  let naming: Promise<void> | null = null
  const readOnly = computed(() => isReadOnly(person()))

  /** Drops what is still on its way: the person has gone on to something else. */
  function goOn() {
    turn.next()
    state.opening = null
  }

  function show(id: number | null, title: string, items: readonly ChatItem[]) {
    goOn()
    naming = null
    Object.assign(state, { id, isGone: false, title: title || NEW_TITLE, items })
  }

  /** Answers whether it is open. */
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

  /** Takes over answers that the service has finished meanwhile, with nobody waiting for them. */
  async function catchUp() {
    const waiting = state.items.filter(isAnswer).filter(({ answer }) => goesOnElsewhere(answer))
    if (state.id === null || state.live !== null || waiting.length === 0) return
    const mine = turn.now()
    const { ok, data } = await assistant.conversation(state.id)
    if (!ok || !turn.isCurrent(mine)) return
    for (const { answer } of itemsOfConversation(data, now()).items.filter(isAnswer)) {
      const known = waiting.find((item) => item.answer.messageId === answer.messageId)
      if (known && !goesOnElsewhere(answer)) known.answer = answer
    }
  }

  /** The one that the person left last; without any, a new one stays open. */
  async function openNewest(newest: Promise<ConversationSummary | undefined>): Promise<boolean> {
    const mine = turn.next()
    state.opening = 'newest'
    const found = await newest
    if (!turn.isCurrent(mine)) return false
    state.opening = null
    return found !== undefined && open(found.id, found.title, 'newest')
  }

  /** Answers whether a new one has begun. */
  function begin(): boolean {
    if (state.live !== null || readOnly.value) return false
    show(null, NEW_TITLE, [])
    return true
  }

  /** Takes the number that is looked for, unless another one is open by then. */
  function nameBy(search: Promise<number | null>) {
    const mine = search.then((id) => {
      if (naming !== mine) return
      naming = null
      state.id ??= id
    })
    naming = mine
  }

  function append(...items: readonly ChatItem[]) {
    goOn()
    const [first] = items
    const isNew = state.items.length === 0 || state.title === NEW_TITLE
    if (isNew && first && isQuestion(first)) state.title = titleOf(first.text, expertOf(expert.key))
    state.items = [...state.items, ...items]
  }

  return reactive({
    state,
    readOnly,
    goOn,
    /** What is typed meanwhile is for the chosen one. */
    chosen: computed(() => (typeof state.opening === 'number' ? state.opening : null)),
    lastAnswer: computed(() => state.items.findLast(isAnswer) ?? null),
    lastQuestion: computed(() => state.items.findLast(isQuestion) ?? null),
    open,
    openNewest,
    catchUp,
    begin,
    append,
    nameBy,
    naming: () => naming,
    itemOf: (answer: V2Answer) =>
      state.items.filter(isAnswer).find((item) => item.answer === answer) ?? null,
    /** Why nothing could be asked in it. */
    failure(refusal: Failure) {
      state.isGone = refusal.status === 404
      return conversationFailure(refusal)
    },
    /** Everything from this item on goes. */
    cutFrom(key: number) {
      const at = state.items.findIndex((item) => item.key === key)
      if (at >= 0) state.items = state.items.slice(0, at)
    },
  })
}
export type Conversation = ReturnType<typeof createConversation>
