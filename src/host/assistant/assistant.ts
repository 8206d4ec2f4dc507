/** Sends questions from the pages to the assistant, and the answers back to the pages. */
import { isAiEventName, isAiV2EventName } from '../../core/ai_events'
import { nonBlank } from '../../core/tools/readers'
import type { Rec } from '../../core/tools/readers'
import type { AiV2AskInput } from '../../shared/ai_question'
import type { AiAskInput } from '../../shared/ai_v1_question'
import { EVENTS } from '../../shared/channels'
import type { Windows } from '../windows/windows'
import { createAnswerStreams } from './answer_streams'
import type { OpenStream } from './answer_streams'

/**
 * Removes only nulls. Values such as false, 0 or an empty list are kept.
 */
const withoutNulls = (fields: Rec): Rec =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null))

/**
 * A null and an empty list of companies both leave out `scope`. A context whose fields are all
 * null is still sent, as an empty object.
 */
const bodyOf = ({ companies, context, ...question }: AiV2AskInput): Rec =>
  withoutNulls({
    conversation_id: question.conversationId,
    text: question.text,
    tier: question.tier,
    scope: companies?.length ? { companies } : null,
    expert: question.expert,
    task_id: question.taskId,
    evidence: question.evidence,
    context:
      context &&
      withoutNulls({
        company: context.company,
        object: context.object,
        object_type: context.objectType,
        object_key: context.objectKey,
        date: context.date,
        evidence_id: context.evidenceId,
      }),
  })

/**
 * Blocks and company are sent only with a shop code, since spreading false adds nothing. The mode
 * is sent only if it is "combine"; "results" is left out.
 */
const v1BodyOf = ({ shopCode, ...question }: AiAskInput): Rec =>
  withoutNulls({
    conversation_id: question.conversationId,
    content: question.content,
    template_id: question.templateId,
    ...(shopCode !== null && {
      shop_code: shopCode,
      blocks: question.blocks,
      company: question.company,
    }),
    window: question.window,
    mode: question.mode === 'combine' ? question.mode : null,
    model_tier: question.modelTier,
    model: question.model,
    todo_id: question.todoId,
  })

type ChatWindows = Pick<Windows, 'sendToMain' | 'sendToChatWindows' | 'onChatPageLost'>

/**
 * Each version has its own map of running questions, so ids only need to be unique within a
 * version, and stopping one version leaves the other alone.
 */
export function createAssistant(open: OpenStream, windows: ChatWindows) {
  const v2 = createAnswerStreams({
    path: '/api/ai/v2/chat',
    bodyOf,
    isEventName: isAiV2EventName,
    open,
    send: (event) => windows.sendToChatWindows(EVENTS.aiV2Event, event),
  })
  /** Version 1 of the assistant, which only the main window may use. */
  const v1 = createAnswerStreams({
    path: '/api/ai/chat/stream',
    bodyOf: v1BodyOf,
    // A template is enough without any text. Checked before the request is opened, so a refused
    // question never reaches the service.
    problemOf: ({ templateId, content }: AiAskInput) =>
      templateId === null && nonBlank(content) === null ? '请先写下想问的内容' : null,
    isEventName: isAiEventName,
    errorFields: { retry: 'no', unfinished: false },
    open,
    send: (event) => windows.sendToMain(EVENTS.aiEvent, event),
  })
  // Losing either window stops the version 2 answers, including those that the other window asked
  // for. Version 1 answers belong to the main window and outlive the loss of the assistant window.
  // Each stopped answer that had begun still sends its "error" event.
  windows.onChatPageLost((window) => {
    v2.stopAll()
    if (window === 'main') v1.stopAll()
  })
  return Object.freeze({ v1, v2 })
}

export type Assistant = ReturnType<typeof createAssistant>
