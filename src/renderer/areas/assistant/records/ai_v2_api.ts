import { parseAiV2Event } from '../../../../core/ai_events'
import type { AiV2Event } from '../../../../core/ai_events'
import { fenxiCompanyOf } from '../../../../core/companies'
import { nonBlank, obj } from '../../../../core/tools/readers'
import type { AiAskReply, AiV2AskInput } from '../../../../shared/ai_question'
import { EVENTS } from '../../../../shared/channels'
import { api, pathsBelow } from '../../../base/requests/api'
import { plain } from '../../../base/requests/plain'
import { textByStatus } from '../../../base/requests/status_text'
import type { Failure } from '../../../base/requests/status_text'
import { nextPageQuery } from './conversation_records'

const path = pathsBelow('/api/ai/v2')

/** A question that the assistant answers daily, or weekly on `weekday`. */
export interface ScheduleBody {
  readonly question: string
  readonly freq: 'daily' | 'weekly'
  readonly weekday?: number
  readonly time: string
}

/** Messages for failed requests to the assistant. */
export const serviceFailure = textByStatus(
  {
    401: '登录已过期，请重新登录',
    403: '没有权限查看',
    404: '这项功能还没开通',
  },
  '数据服务暂时不可用，请稍后重试',
)

/** Messages for failed requests about a conversation. A 404 means a deleted conversation. */
export const conversationFailure = (failure: Failure) =>
  failure.status === 404 ? '这段对话已经删掉了，请新建对话' : serviceFailure(failure)

/** Messages for a list of shops that failed to load. Questions can be asked without a shop. */
export const shopFailure = textByStatus(
  { 403: '没有权限查看', 404: '这项功能还没开通' },
  '店铺清单暂时取不到，先按不关联店铺问；过一会儿重新打开 AI经营助手再试',
)

const NO_TIP = '先问一句今天最要紧的事，或者点下面的常用分析。'
const TIP_LINES = 2

/** A suggestion for the first question, in one or two lines. */
export const tipOf = (data: unknown): string =>
  (nonBlank(obj(data)?.text) ?? nonBlank(data) ?? NO_TIP)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .slice(0, TIP_LINES)
    .join('\n')

/** Converts company codes to those of the analysis site, which the assistant expects. */
const withSiteCodes = (question: AiV2AskInput): AiV2AskInput => ({
  ...question,
  companies: question.companies && question.companies.map(fenxiCompanyOf),
  context: question.context && {
    ...question.context,
    company: fenxiCompanyOf(question.context.company),
  },
})

/** Requests to the assistant's service. */
export const aiV2Api = Object.freeze({
  conversations: (behind: string | null = null) =>
    api.get(path('conversations'), { limit: 50, ...nextPageQuery(behind) }),
  conversation: (id: number) => api.get(path('conversations', id)),
  removeConversation: (id: number) => api.del(`/api/ai/conversations/${id}`),
  clearConversations: () => api.post('/api/ai/conversations/clear', {}),
  /** A suggestion for the first question; empty if the request fails. No screen uses it yet. */
  async tip(): Promise<string> {
    const { ok, data } = await api.get(path('tip'))
    return ok ? tipOf(data) : ''
  },
  shops: (company: string) => api.get('/api/ai/shops', company ? { company } : {}),
  taskOptions: () => api.get(path('tasks', 'options')),
  createTask: (draft: unknown) => api.post(path('tasks'), draft),
  usage: () => api.get('/api/ai/usage', { period: 'week' }),

  feedback: (messageId: number, rating: 'up' | 'down', note: string | null) =>
    api.post(path('feedback'), { message_id: messageId, rating, ...(note && { note }) }),
  quick: (expert: string | null = null) => api.get(path('quick'), expert ? { expert } : {}),
  memories: () => api.get(path('memory')),
  addMemory: (text: string) => api.post(path('memory'), { text }),
  removeMemory: (id: number) => api.del(path('memory', id)),
  schedules: () => api.get(path('schedule')),
  addSchedule: (schedule: ScheduleBody) => api.post(path('schedule'), schedule),
  removeSchedule: (id: number) => api.del(path('schedule', id)),

  /**
   * Resolves once the answer has begun or the question was refused. The events of the answer reach
   * `onEvent` with the same request ID.
   */
  ask: (question: AiV2AskInput): Promise<AiAskReply> => mv.aiV2Ask(plain(withSiteCodes(question))),
  stop: (requestId: string) => mv.aiV2Stop(requestId),
  onEvent: (listener: (event: AiV2Event) => void) =>
    mv.on(EVENTS.aiV2Event, (payload) => {
      const event = parseAiV2Event(payload)
      if (event) listener(event)
    }),
})
export type AiV2Api = typeof aiV2Api
