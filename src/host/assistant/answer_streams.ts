/** Forwards the assistant's answers to the pages as events, each with the id of its request. */
import type { AnswerEvent } from '../../core/ai_events'
import { obj, str } from '../../core/tools/readers'
import type { Rec } from '../../core/tools/readers'
import type { AiAskReply } from '../../shared/ai_question'
import { refused } from '../service/api_client'
import type { OpenedStream, StreamRequest } from '../service/api_client'
import { createSseParser } from './sse_parser'
import type { SseFrame } from './sse_parser'

/** Idle timeout. While the assistant is thinking, the service sends comments as keep-alives. */
const AI_IDLE_MS = 30_000

/** Maximum number of characters in an answer. Valid answers have fewer. */
const MAX_TEXT = 120_000
/** Maximum number of events without text in an answer. Valid answers have fewer. */
const MAX_EVENTS = 500
/** Text is throttled to this interval, as the page renders the whole answer again each time. */
const TEXT_INTERVAL_MS = 100

const LATER = '回答可能在后台补全，稍后刷新可见'
/** Why an answer ended early, with the message for the user. */
const ENDED_TEXTS = Object.freeze({
  stopped: `已停止，${LATER}`,
  timeout: `超过 30 秒没有收到新内容，已断开；${LATER}`,
  interrupted: `连接断了，${LATER}`,
  overflow: '回答内容异常，已断开；稍后刷新可见',
})
type Ended = keyof typeof ENDED_TEXTS

const BAD_QUESTION = '提问参数不对，请刷新页面后重试'
const ALREADY_ASKED = '这次提问已经在进行中'

const replyOf = ({ ok, status, error, data }: AiAskReply): AiAskReply =>
  Object.freeze({ ok, status, error, data })

function createTextBuffer(send: (text: string) => void) {
  let text = ''
  let timer: NodeJS.Timeout | undefined

  function flush() {
    clearTimeout(timer)
    timer = undefined
    const buffered = text
    text = ''
    if (buffered !== '') send(buffered)
  }

  return Object.freeze({
    add(piece: string) {
      text += piece
      timer ??= setTimeout(flush, TEXT_INTERVAL_MS)
    },
    flush,
  })
}

export type OpenStream = (request: StreamRequest) => Promise<OpenedStream>

/** The endpoint, request format and events of one version of the assistant. */
export interface AnswerStreamsDeps<Question, Name> {
  readonly path: string
  readonly bodyOf: (question: Question) => unknown
  /** Returns a message for the user if the question is incomplete, else null. */
  readonly problemOf?: (question: Question) => string | null
  /** Accepts the events that pages can handle; others are dropped. */
  readonly isEventName: (name: unknown) => name is Name
  /** Extra fields of the error event that is sent when an answer ends early. */
  readonly errorFields?: Rec
  readonly open: OpenStream
  readonly send: (event: AnswerEvent<Name | 'delta' | 'error'>) => void
}

export function createAnswerStreams<Question extends { readonly requestId: string }, Name>({
  problemOf = () => null,
  ...deps
}: AnswerStreamsDeps<Question, Name>) {
  /** One controller for each running question, by request id. Aborting it ends the request. */
  const controllers = new Map<string, AbortController>()

  const end = (controller: AbortController, reason: Ended) => controller.abort(reason)

  /** Forwards an answer until it ends. The last event is always "done" or "error". */
  async function pump(requestId: string, controller: AbortController, chunks: ReadableStream) {
    const { signal } = controller
    const reader = chunks.getReader() as ReadableStreamDefaultReader<Uint8Array>
    /**
     * Delayed, because Electron's response body still passes on its buffered data after an abort,
     * and throws if the reader has already been cancelled.
     */
    const cancelReader = () => void setImmediate(() => reader.cancel().catch(() => null))
    signal.addEventListener('abort', cancelReader)
    const parser = createSseParser()
    const decoder = new TextDecoder()
    const textBuffer = createTextBuffer((text) =>
      deps.send({ requestId, event: 'delta', data: { text } }),
    )
    let finished = false
    let length = 0
    let events = 0

    function forward(frames: readonly SseFrame[]) {
      for (const { name, data } of frames) {
        if (finished || signal.aborted) return
        if (!deps.isEventName(name)) continue
        const text = name === 'delta' ? str(obj(data)?.text) : null
        if (text === null) {
          finished = name === 'done' || name === 'error'
          events += 1
          textBuffer.flush()
          deps.send({ requestId, event: name, data })
        } else {
          textBuffer.add(text.slice(0, MAX_TEXT - length))
          length += text.length
        }
        if (length > MAX_TEXT || events > MAX_EVENTS) end(controller, 'overflow')
      }
    }

    /** Forwards the next chunk. Returns false once the answer has ended. */
    async function readChunk(): Promise<boolean> {
      const idle = setTimeout(() => end(controller, 'timeout'), AI_IDLE_MS)
      const { done, value } = await reader.read().finally(() => clearTimeout(idle))
      if (signal.aborted) return false
      const { frames, overflow } = parser.push(decoder.decode(value, { stream: !done }))
      forward(frames)
      if (overflow) end(controller, 'overflow')
      if (done) forward(parser.flush())
      return !done && !finished && !signal.aborted
    }

    try {
      while (await readChunk());
    } catch {
      // The connection broke, which is reported below.
    }
    const ended = signal.aborted ? (signal.reason as Ended) : 'interrupted'
    // Closes the request, which would otherwise keep its connection open.
    controller.abort()
    controllers.delete(requestId)
    if (finished) return
    textBuffer.flush()
    const data = { ...deps.errorFields, detail: ENDED_TEXTS[ended], ended }
    deps.send({ requestId, event: 'error', data })
  }

  return Object.freeze({
    /** Resolves as soon as the answer begins or the question has failed. */
    async ask(question: Question | null): Promise<AiAskReply> {
      if (question === null) return replyOf(refused(0, BAD_QUESTION))
      const { requestId } = question
      const problem = controllers.has(requestId) ? ALREADY_ASKED : problemOf(question)
      if (problem !== null) return replyOf(refused(0, problem))
      const controller = new AbortController()
      controllers.set(requestId, controller)
      const body = deps.bodyOf(question)
      const opened = await deps.open({ path: deps.path, body, stop: controller.signal })
      if (opened.ok) {
        void pump(requestId, controller, opened.chunks)
        return replyOf({ ...opened, error: null, data: null })
      }
      controllers.delete(requestId)
      const wasStopped = controller.signal.aborted && opened.status === 0
      return replyOf(wasStopped ? refused(0, ENDED_TEXTS.stopped) : opened)
    },

    stop(requestId: string | null): boolean {
      const controller = controllers.get(requestId ?? '')
      if (controller) end(controller, 'stopped')
      return controller !== undefined
    },

    stopAll: () => controllers.forEach((controller) => end(controller, 'stopped')),
  })
}
