/** Sends a question and receives its answer, for one question at a time. */
import type { AiV2Event, AiV2Tier } from '../../../../core/ai_events'
import { expertOf } from '../../../../core/ai_experts'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { endV2Answer, newV2Answer } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'
import { reduceV2Answer } from '../answer/answer_events'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'
import { answerItem } from './chat_items'
import type { AnswerItem } from './chat_items'
import type { Conversation } from './conversation'
import type { AskedAbout } from './subject'

/** A question with its original subject and scope, so that it can be asked again. */
export type Asked = Pick<AnswerItem, 'question' | 'about' | 'scope'>

const NOTHING: AskedAbout = { companies: null, context: null, taskId: null, evidence: null }

type FindNewConversation = (question: string | null) => Promise<number | null>

interface Live {
  readonly requestId: string
  readonly item: AnswerItem
  /** Null until the question is sent. */
  findNewConversation: FindNewConversation | null
}

export interface LiveAnswerDeps extends Pick<ScreenDeps, 'now'> {
  readonly assistant: Pick<AiV2Api, 'ask' | 'stop'>
  readonly conversation: Conversation
  readonly expert: { readonly key: string | null }
  /**
   * Remembers which conversations exist. The returned function reloads them and returns the ID of
   * a new conversation whose last question is the given one.
   */
  readonly rememberConversations: () => FindNewConversation
  readonly newRequestId?: () => string
}

export function createLiveAnswer({
  assistant,
  conversation,
  expert,
  rememberConversations,
  now,
  newRequestId = () => crypto.randomUUID(),
}: LiveAnswerDeps) {
  let live: Live | null = null

  function finish(answer: V2Answer, isRefused = false) {
    if (!live) return
    const { item, findNewConversation } = live
    item.answer = answer
    live = null
    conversation.state.live = null
    // A question that was never sent must not replace the search for the ID of the one before it.
    if (!findNewConversation) return
    // The `done` event has the ID of a new conversation. After a stop or an error, look it up.
    const lacksId = conversation.state.id === null && !isRefused
    const search = findNewConversation(lacksId ? item.question : null)
    if (lacksId) conversation.takeIdFrom(search)
  }
  const fail = (error: string) =>
    finish(Object.freeze({ ...newV2Answer(now()), status: 'failed', error }), true)

  /** Stops the stream. The service may still finish and store the answer. */
  const leave = () => void (live && assistant.stop(live.requestId).catch(() => false))

  return Object.freeze({
    /** Sends the question and adds its answer to the conversation. */
    async ask(asked: Asked, tier: AiV2Tier) {
      const { question, about = NOTHING } = asked
      const item = answerItem({
        ...asked,
        answer: newV2Answer(now()),
        at: new Date(now()).toISOString(),
      })
      const mine: Live = { requestId: newRequestId(), item, findNewConversation: null }
      live = mine
      conversation.append(item)
      conversation.state.live = item.key

      const search = conversation.idSearch()
      if (search) await search
      if (live !== mine) return
      mine.findNewConversation = rememberConversations()
      const { id } = conversation.state
      const reply = await assistant
        .ask({
          requestId: mine.requestId,
          conversationId: id,
          text: question,
          tier,
          expert: expertOf(expert.key)?.key ?? null,
          ...about,
        })
        .catch(() => null)
      if (live !== mine) return
      if (reply === null) fail('本机没有连接到提问通道，请稍后再试')
      else if (!reply.ok) fail(id === null ? serviceFailure(reply) : conversation.failure(reply))
    },

    receive({ requestId, event, data }: AiV2Event) {
      if (live?.requestId !== requestId) return
      const answer = reduceV2Answer(live.item.answer, event, data)
      if (answer.conversationId !== null) conversation.state.id = answer.conversationId
      if (event === 'done' || event === 'error') finish(answer)
      else live.item.answer = answer
    },

    leave,

    /** Stops the answer and keeps the text that has arrived. */
    stop() {
      leave()
      if (live) finish(endV2Answer(live.item.answer))
    },
  })
}
