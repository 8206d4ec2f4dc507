/** Sends one question at a time and receives its answer. */
import { computed, reactive, shallowReactive } from 'vue'
import { AI_V2_DEFAULT_TIER } from '../../../../core/ai_events'
import type { AiV2Event, AiV2Tier } from '../../../../core/ai_events'
import { expertOf } from '../../../../core/ai_experts'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { endV2Answer, newV2Answer } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'
import { reduceV2Answer } from '../answer/answer_events'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'
import { answerItem, questionItem } from './chat_items'
import type { AnswerItem } from './chat_items'
import type { Conversation } from './conversation'
import type { AskedAbout, Subject } from './subject'

/** A question with its original subject and scope, so that it can be asked again. */
type Asked = Pick<AnswerItem, 'question' | 'about' | 'scope'>

const askedFor = ({ question, about, scope }: AnswerItem): Asked => ({ question, about, scope })

const NOTHING: AskedAbout = { companies: null, context: null, taskId: null, evidence: null }

type FindNewConversation = (question: string | null) => Promise<number | null>

interface Live {
  readonly requestId: string
  readonly item: AnswerItem
  readonly findNewConversation: FindNewConversation
}

export interface AskingDeps extends Pick<ScreenDeps, 'now'> {
  readonly assistant: Pick<AiV2Api, 'ask' | 'stop'>
  readonly conversation: Conversation
  readonly expert: { key: string | null }
  readonly subject: Pick<Subject, 'withPrefix' | 'input' | 'clear'>
  /** Describes the data that the next answer covers. */
  readonly scope: () => string
  /**
   * Remembers which conversations exist. The returned function reloads them and returns the ID of
   * a new conversation whose last question is the given one.
   */
  readonly rememberConversations: () => FindNewConversation
  readonly newRequestId?: () => string
}

export function createAsking(deps: AskingDeps) {
  const {
    assistant,
    conversation,
    expert,
    subject,
    scope,
    rememberConversations,
    now,
    newRequestId = () => crypto.randomUUID(),
  } = deps
  const state = shallowReactive({
    content: '',
    tier: AI_V2_DEFAULT_TIER as AiV2Tier,
    /** Key of the question that is being edited. Sending replaces it and all items below it. */
    editing: null as number | null,
    /** Counts texts put into the composer, which takes the keyboard focus each time. */
    insertions: 0,
  })
  let live: Live | null = null

  const canAsk = computed(() => !conversation.readOnly && conversation.state.live === null)
  const canSend = computed(
    () => canAsk.value && conversation.chosen === null && state.content.trim() !== '',
  )

  function finish(answer: V2Answer, isRefused = false) {
    if (!live) return
    const { item, findNewConversation } = live
    item.answer = answer
    live = null
    conversation.state.live = null
    // The `done` event has the ID of a new conversation. After a stop or an error, look it up.
    const lacksId = conversation.state.id === null && !isRefused
    const search = findNewConversation(lacksId ? item.question : null)
    if (lacksId) conversation.takeIdFrom(search)
  }
  const fail = (error: string) =>
    finish(Object.freeze({ ...newV2Answer(now()), status: 'failed', error }), true)

  /** Sends the question and adds its answer to the conversation. */
  async function run(asked: Asked) {
    const { question, about = NOTHING } = asked
    const item = answerItem({
      ...asked,
      answer: newV2Answer(now()),
      at: new Date(now()).toISOString(),
    })
    const mine = { requestId: newRequestId(), item, findNewConversation: rememberConversations() }
    live = mine
    conversation.append(item)
    conversation.state.live = item.key

    const search = conversation.idSearch()
    if (search) await search
    if (live !== mine) return
    const { id } = conversation.state
    const reply = await assistant
      .ask({
        requestId: mine.requestId,
        conversationId: id,
        text: question,
        tier: state.tier,
        expert: expertOf(expert.key)?.key ?? null,
        ...about,
      })
      .catch(() => null)
    if (live !== mine) return
    if (reply === null) fail('本机没有连接到提问通道，请稍后再试')
    else if (!reply.ok) fail(id === null ? serviceFailure(reply) : conversation.failure(reply))
  }

  function ask(asked: Asked) {
    state.editing = null
    conversation.append(questionItem(asked.question, new Date(now()).toISOString()))
    void run(asked)
  }

  /** Returns whether the question was accepted. */
  function send(typed: string): boolean {
    if (typed.trim() === '' || !canAsk.value) return false
    ask({ question: subject.withPrefix(typed.trim()), about: subject.input(), scope: scope() })
    return true
  }

  function receive({ requestId, event, data }: AiV2Event) {
    if (live?.requestId !== requestId) return
    const answer = reduceV2Answer(live.item.answer, event, data)
    if (answer.conversationId !== null) conversation.state.id = answer.conversationId
    if (event === 'done' || event === 'error') finish(answer)
    else live.item.answer = answer
  }

  /** Stops the stream. The service may still finish and store the answer. */
  const leave = () => void (live && assistant.stop(live.requestId).catch(() => false))

  /** Stops the answer and keeps the text that has arrived. */
  function stop() {
    leave()
    if (live) finish(endV2Answer(live.item.answer))
  }

  let inserted = { typed: '', content: '' }
  /**
   * Puts a text into the composer, below what the user has typed. The text of an earlier call is
   * replaced, unless the user has edited the composer since.
   */
  function putIntoComposer(text: string) {
    const typed = state.content === inserted.content ? inserted.typed : state.content.trim()
    state.content = [typed, text].filter(Boolean).join('\n')
    inserted = { typed, content: state.content }
    state.insertions += 1
  }

  /** Begins a new conversation with an empty composer. Returns false if that isn't possible now. */
  function beginAnew(): boolean {
    if (!conversation.begin()) return false
    Object.assign(state, { content: '', editing: null })
    subject.clear()
    return true
  }

  return reactive({
    state,
    canAsk,
    canSend,
    send,
    /** Sends the text in the composer. Replaces the question that is being edited, if any. */
    sendInput() {
      if (!canSend.value) return
      if (state.editing !== null) conversation.cutFrom(state.editing)
      if (send(state.content)) state.content = ''
    },
    receive,
    stop,
    leave,
    reask() {
      const last = conversation.state.items.at(-1)
      if (!canAsk.value || last?.kind !== 'answer' || last.question === '') return
      conversation.cutFrom(last.key)
      void run(askedFor(last))
    },
    /**
     * Asks the question of a failed answer again, at the end of the conversation. If that was
     * deleted, begins a new one.
     */
    retry(answer: V2Answer) {
      const failed = conversation.itemOf(answer)
      if (!canAsk.value || !failed) return
      if (conversation.state.isGone) conversation.begin()
      ask(askedFor(failed))
    },
    editLast() {
      const question = conversation.lastQuestion
      if (!canAsk.value || !question) return
      state.editing = question.key
      putIntoComposer(question.text)
    },
    beginAnew,
    /**
     * Begins a new conversation. If the old one was deleted, the question that failed there is put
     * into the composer, unless something else has been typed.
     */
    begin(): boolean {
      if (!conversation.state.isGone) return beginAnew()
      const refused = conversation.lastQuestion?.text ?? ''
      if (!conversation.begin()) return false
      if (state.content.trim() === '') putIntoComposer(refused)
      return true
    },
    useQuick: ({ question }: { question: string }) =>
      void (canAsk.value && putIntoComposer(question)),
    /** Chooses an expert, which begins a new conversation. The text in the composer is kept. */
    choose(key: string) {
      if (!canAsk.value) return
      const { content } = state
      expert.key = key || null
      beginAnew()
      state.content = content
    },
  })
}
export type Asking = ReturnType<typeof createAsking>
