/** The assistant's questions and answers, between the chat windows and the service. */
import { isAiV2EventName } from '../../core/ai_events'
import type { AiV2Event, AiV2EventName } from '../../core/ai_events'
import type { Rec } from '../../core/tools/readers'
import type { AiAskReply, AiV2AskInput } from '../../shared/ai_question'
import { refused } from '../service/api_client'
import { createAnswerStreams } from './answer_streams'
import type { AnswerStreamsDeps } from './answer_streams'

/**
 * Also covers input that couldn't be parsed, which arrives here as null.
 */
const BAD_QUESTION = '提问参数不对，请刷新页面后重试'

/** The fields that have a value. */
const set = (fields: Rec): Rec =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null))

/** A question as the service wants it. */
export const buildAiV2Body = ({ companies, context, ...question }: AiV2AskInput): Rec =>
  set({
    conversation_id: question.conversationId,
    text: question.text,
    tier: question.tier,
    scope: companies?.length ? { companies } : null,
    expert: question.expert,
    task_id: question.taskId,
    evidence: question.evidence,
    context:
      context &&
      set({
        company: context.company,
        object: context.object,
        object_type: context.objectType,
        object_key: context.objectKey,
        date: context.date,
        evidence_id: context.evidenceId,
      }),
  })

/**
 * `open` is passed in along with `send`, so this module depends on neither a particular connection
 * nor a particular window.
 */
export interface QuestionsDeps extends Pick<AnswerStreamsDeps<never>, 'open'> {
  readonly send: (event: AiV2Event) => void
}

export function createQuestions(deps: QuestionsDeps) {
  // The path and the event filter come after the spread, so they win over fields of the same name
  // in `deps`.
  const streams = createAnswerStreams<AiV2EventName>({
    ...deps,
    path: '/api/ai/v2/chat',
    isEventName: isAiV2EventName,
  })
  // Frozen, so callers share these functions but can't replace them.
  return Object.freeze({
    // A null question is refused with status 0 before a body is built. That reply is returned
    // directly and not as a promise, so callers should use `await` rather than `then`.
    ask: (question: AiV2AskInput | null): AiAskReply | Promise<AiAskReply> =>
      question === null
        ? refused(0, BAD_QUESTION)
        : streams.ask(question.requestId, buildAiV2Body(question)),
    // Without an id there is nothing to look up, so the result is false and running answers go on.
    stop: (requestId: string | null) => requestId !== null && streams.stop(requestId),
    stopAll: streams.stopAll,
  })
}

/**
 * Derived from the function, so the type follows when a method is added or changed.
 */
export type Questions = ReturnType<typeof createQuestions>
