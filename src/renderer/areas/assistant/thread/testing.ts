/*
 * Builds an assistant thread for tests out of the real conversation, subject, asking and acting
 * models on top of a fake service. Tests replace members of the service to change its replies, and
 * read the logs of requests and writes to see what was sent. Answers don't arrive by themselves: a
 * test delivers their events through the receiving helper, which addresses the latest request by
 * default.
 */
import type { AiV2EventName } from '../../../../core/ai_events'
import { createTurn } from '../../../../core/tools/turn'
import type { AiAskReply, AiV2AskInput } from '../../../../shared/ai_question'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createAsking } from '../asking/asking'
import { createConversation } from '../asking/conversation'
import { createSubject } from '../asking/subject'
import { createActing } from './acting'

const SHOPS = {
  items: [{ shop_code: 'A1', shop_name: 'A店' }, { shop_code: 'B2' }],
  companies: [
    { company_id: 'SH03', company_name: '素岩' },
    { company_id: 'SH01', company_name: '橙溪' },
  ],
}
export const BEGUN: AiAskReply = { ok: true, status: 200, error: null, data: null }

export const stored = (title: string, question: string) =>
  okResponse({
    title,
    messages: [
      { role: 'system', content: 'x' },
      { role: 'user', content: question, created_at: '2026-03-01T09:00:00+08:00' },
      { role: 'assistant', id: 5, content: `${question}的回答` },
    ],
  })

export function openThread(role = 'boss', more = {}) {
  const { deps, recorded, world } = createTestDeps(personOf(role, more))
  const requests: AiV2AskInput[] = []
  const writes: unknown[][] = []
  // The fake API looks these members up at each call, so a test can replace one in the middle of a
  // thread.
  const service = {
    reply: () => Promise.resolve(BEGUN),
    conversation: (id: number) => Promise.resolve(stored(`第 ${id} 段`, `问题 ${id}`) as ApiResult),
    shops: () => okResponse(SHOPS) as ApiResult,
    /** Null if the list of schedules fails to load. */
    schedules: [] as object[] | null,
    newConversation: null as number | null,
    write: () => okResponse() as ApiResult,
  }
  const write = (...call: unknown[]) => {
    writes.push(call)
    return Promise.resolve(service.write())
  }
  const assistant = {
    conversation: (id: number) => service.conversation(id),
    ask(question: AiV2AskInput) {
      requests.push(question)
      return service.reply()
    },
    // The push returns the new length, which is above zero, so a stop resolves to true.
    stop: (id: string) => Promise.resolve(writes.push(['stop', id]) > 0),
    shops: () => Promise.resolve(service.shops()),
    // ID 7 is a readable task, 9 stands for a failing service, and other IDs for a task that is
    // not found.
    get: (id: string | number) =>
      Promise.resolve(
        id === 7
          ? okResponse({ id, title: '补货', detail: '', status: 'open', actions: [] })
          : errorResponse(id === 9 ? 502 : 404),
      ),
    feedback: (...call: unknown[]) => write('feedback', ...call),
    addMemory: (text: string) => write('memory', text),
    addSchedule: (schedule: object) => {
      // The schedule is added before the write is answered, so a list loaded afterwards contains
      // it.
      service.schedules?.push({ id: 1, ...schedule })
      return write('schedule', schedule)
    },
    schedules: () =>
      Promise.resolve(
        service.schedules ? okResponse({ items: [...service.schedules] }) : errorResponse(502),
      ),
    removeSchedule(id: number) {
      service.schedules = []
      return write('unschedule', id)
    },
  }
  const searches = createTurn()
  /**
   * Finds the new conversation by the last question that was sent. As in the client, a search is
   * ignored if another one begins.
   */
  async function findNewConversation(question: string | null) {
    // The turn is taken before waiting, so a later search makes this one stale and it resolves to
    // null.
    const mine = searches.next()
    await settled()
    const isFound = searches.isCurrent(mine) && question === requests.at(-1)?.text
    return isFound ? service.newConversation : null
  }
  const expert = { key: null as string | null }
  const conversation = createConversation({ ...deps, assistant, expert })
  const subject = createSubject({ ...deps, assistant, todos: assistant })
  const asking = createAsking({
    ...deps,
    assistant,
    conversation,
    expert,
    subject,
    scope: () => '素岩',
    rememberConversations: () => findNewConversation,
    // The ID is one above the number of logged requests, so after the first question is logged as
    // request-1, a log length of 1 addresses it.
    newRequestId: () => `request-${requests.length + 1}`,
  })
  const acting = createActing({ ...deps, assistant, conversation })
  const atEnd = { conversation_id: 12 }
  const receive = (event: AiV2EventName, data: unknown = atEnd, request = requests.length) =>
    asking.receive({ requestId: `request-${request}`, event, data })
  const texts = () =>
    conversation.state.items.map((item) => (item.kind === 'user' ? item.text : item.answer.text))
  return {
    deps,
    subject,
    expert,
    conversation,
    asking,
    acting,
    service,
    requests,
    writes,
    recorded,
    world,
    receive,
    texts,
  }
}
/**
 * A timer runs after the promise callbacks that are already queued, so chains of resolved promises
 * finish first.
 */
export const settled = () => new Promise((resolve) => setTimeout(resolve))
