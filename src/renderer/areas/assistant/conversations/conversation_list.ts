/** Lists, searches and deletes the user's stored conversations. */
import { computed, reactive, shallowReactive } from 'vue'
import { isObj, num } from '../../../../core/tools/readers'
import { readStorage } from '../../../base/local_storage'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { readPages } from '../../../base/model_kit/pages'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import type { Question } from '../../../kit/dialogs/confirm'
import { isQuestion, itemsOfConversation } from '../asking/chat_items'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'
import { conversationPageOf } from '../records/conversation_records'
import type { ConversationPage, ConversationSummary } from '../records/conversation_records'
import { stampOf } from '../records/stamps'

const CLEAR_ALL_TEXT =
  '清空后，你在 AI经营助手里的所有对话记录会从这里消失，无法恢复。为核查纠纷，总部和平台管理员在保留期内仍可查阅' +
  '（查阅会留下记录），超过一年自动清理。确定要清空吗？'
const META_KEY = 'oa_ai:v2_conversation_meta'

/** Titles and pins that earlier versions of the client stored on this computer. */
function readMeta(): Readonly<Record<string, unknown>> {
  try {
    const meta: unknown = JSON.parse(readStorage(META_KEY) ?? '{}')
    return isObj(meta) ? meta : {}
  } catch {
    return {}
  }
}

const GROUPS = ['今天', '本周', '更早'] as const

/** Groups by dates in local time; a week begins on Monday. */
export function conversationGroup(updatedAt: string, now: number): (typeof GROUPS)[number] {
  const at = Date.parse(updatedAt)
  const today = new Date(now).setHours(0, 0, 0, 0)
  const monday = new Date(today)
  monday.setDate(monday.getDate() - ((monday.getDay() + 6) % 7))
  if (at >= today) return '今天'
  return at >= monday.getTime() ? '本周' : '更早'
}

export interface ConversationListDeps extends Pick<ScreenDeps, 'now' | 'toast'> {
  readonly assistant: Pick<
    AiV2Api,
    'conversations' | 'conversation' | 'removeConversation' | 'clearConversations' | 'usage'
  >
  readonly ask: (question: Question) => Promise<boolean>
  /** Called after a conversation was deleted; null stands for all of them. */
  readonly forget: (id: number | null) => void
}

export function createConversationList(deps: ConversationListDeps) {
  const { assistant, now, toast, ask, forget } = deps
  const state = shallowReactive({ keyword: '' })
  const meta = readMeta()
  const metaOf = (id: number) => {
    const own = meta[id]
    return isObj(own) ? own : {}
  }

  const rows = createLoad<ConversationPage>({
    ask: (_, reading) =>
      readPages<ConversationPage>({
        reading,
        // A search needs all pages, as the match may be on any of them.
        rest: state.keyword.trim() ? 'growing' : 'button',
        keepParts: true,
        failureText: serviceFailure,
        ask: (next) => assistant.conversations(next === null ? null : String(next)),
        read: conversationPageOf,
      }),
  })
  const usage = createLoad({
    ask: async () => readResponse(await assistant.usage(), (data) => (isObj(data) ? data : {})),
  })

  const all = computed(() => {
    const items = (rows.state.data?.items ?? []).map((row) => {
      const { title } = metaOf(row.id)
      return typeof title === 'string' ? { ...row, title } : row
    })
    const isPinned = ({ id }: ConversationSummary) => metaOf(id).pinned === true
    return [...items.filter(isPinned), ...items.filter((row) => !isPinned(row))]
  })

  /** The conversations that match the search, grouped by the time of their last change. */
  const shown = computed(() => {
    const found = all.value.filter(({ title }) => title.includes(state.keyword.trim()))
    return GROUPS.flatMap((group) =>
      found
        .filter(({ updatedAt }) => conversationGroup(updatedAt, now()) === group)
        .map(({ id, title, updatedAt }, at) => ({
          value: String(id),
          label: title,
          line: stampOf(updatedAt, now()) || '时间缺数',
          ...(at === 0 && { heading: group }),
        })),
    )
  })

  /** Reloads the list and returns the newest conversation, if its last question is `question`. */
  async function newestWith(question: string | null) {
    const isRead = await rows.load()
    const newest = rows.state.data?.items[0]
    if (!isRead || !newest || question === null) return undefined
    const { data } = await assistant.conversation(newest.id)
    const lastQuestion = itemsOfConversation(data, now()).items.findLast(isQuestion)
    return lastQuestion?.text === question ? newest : undefined
  }

  const usageText = computed(() => {
    const { asks, prompt_tokens, completion_tokens } = usage.state.data ?? {}
    const figures = [asks, prompt_tokens, completion_tokens].map(num)
    if (figures.includes(null)) return '本周用量暂未提供'
    const [times, input, output] = figures
    return `本周已问 ${times} 次，用量：输入 ${input} / 输出 ${output}（用量单位）`
  })

  return reactive({
    state,
    rows,
    usage,
    all,
    shown,
    usageText,
    newestWith,
    search(keyword: string) {
      state.keyword = keyword
      if (keyword.trim() && !rows.state.busy && rows.state.data?.next) void rows.more()
    },
    /** Reloads the list and returns its first conversation: a pinned one, or else the newest. */
    async newest() {
      await rows.load()
      return all.value[0]
    },
    /**
     * Remembers which conversations are listed. The returned function reloads the list and returns
     * the ID of the newest conversation, if it wasn't listed before and its last question is
     * `question`.
     */
    rememberAll() {
      const known = rows.state.data && new Set(all.value.map(({ id }) => id))
      return async (question: string | null) => {
        const found = await newestWith(question)
        return found && known && !known.has(found.id) ? found.id : null
      }
    },
    remove: (id: number) =>
      ask({
        title: '删除对话',
        text: '删除后这段对话无法恢复，确定要删除吗？',
        yes: '删除',
        danger: true,
        async run() {
          const response = await assistant.removeConversation(id)
          // A 404 means that it was already deleted, such as in another window.
          if (!response.ok && response.status !== 404)
            return writeFailureText(response, serviceFailure(response))
          rows.change((page) => ({ ...page, items: page.items.filter((row) => row.id !== id) }))
          forget(id)
          toast.success('已删除对话')
          return null
        },
      }),
    clear: () =>
      ask({
        title: '清空全部我的对话',
        text: CLEAR_ALL_TEXT,
        yes: '确定清空',
        danger: true,
        async run() {
          const response = await assistant.clearConversations()
          if (!response.ok) return writeFailureText(response, serviceFailure(response))
          rows.change(() => ({ items: [], next: null }))
          forget(null)
          toast.success('已清空')
          void usage.load()
          return null
        },
      }),
  })
}
export type ConversationList = ReturnType<typeof createConversationList>
