/** Lists, searches, exports and deletes what the assistant remembers about the user. */
import { computed, reactive, shallowReactive } from 'vue'
import { DASH } from '../../../../core/tools/numbers'
import { allEntries, nonBlank, idOf, obj } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { readResponse } from '../../../base/model_kit/load_result'
import { withMalformedText } from '../../../base/requests/status_text'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'
import { dayOf } from '../records/stamps'
import { createSavedItems, NOT_SUPPLIED } from '../saved_items/saved_items'
import type { SavedItemsDeps } from '../saved_items/saved_items'

/**
 * The ID and a text that isn't blank are required; createdAt may be missing.
 */
const memoryOf = shape({ id: idOf, text: nonBlank }, { createdAt: text })
export type Memory = Accepted<typeof memoryOf>

/** Null if any entry is invalid: an incomplete list would look complete. */
const memoriesOf = (data: unknown) => allEntries(obj(data)?.items, memoryOf)
/**
 * Replaces just the text for malformed data; other failures keep the wording of serviceFailure.
 */
const memoryFailure = withMalformedText(serviceFailure, '数据服务暂时不可用，记住的内容不完整')

export const KINDS = ['偏好', '口径', '称呼', '禁区'] as const

export interface MemoriesDeps extends SavedItemsDeps {
  readonly ai: Pick<AiV2Api, 'memories' | 'removeMemory'>
}

export function createMemories(deps: MemoriesDeps) {
  const { ai } = deps
  /** The service doesn't report a memory's kind, so once a kind is chosen nothing matches. */
  const filter = shallowReactive({ kind: '' })

  // Loading, searching, exporting and deleting are left to createSavedItems, which gets the parts
  // that are specific to memories. The columns without data stay in the export and say so.
  const savedItems = createSavedItems<Memory>(deps, {
    read: async () => readResponse(await ai.memories(), memoriesOf, memoryFailure),
    // Reads the reactive filter, so choosing a kind empties the rows without a reload, and
    // clearing it brings them back.
    matches: (memory, word) => filter.kind === '' && memory.text.includes(word),
    remove: ai.removeMemory,
    question: (memory) => ({
      title: '删掉这一条',
      text: `要删的是：${memory.text}`,
      note: '删掉以后不再按这一条回答，原来的对话还在。',
      yes: '删掉',
    }),
    removed: '已删除这一条',
    title: '记住的内容',
    columns: [
      ['类型', () => NOT_SUPPLIED],
      ['记住的内容', (memory) => memory.text],
      ['来源（哪次对话）', () => NOT_SUPPLIED],
      ['记下时间', ({ createdAt }) => dayOf(createdAt) || NOT_SUPPLIED],
    ],
  })

  // Counts the loaded memories, not those that match the search. Without data, such as after a
  // failed first load, a dash takes the place of the number, so that it doesn't read as zero.
  const summary = computed(() => {
    const { data, kind } = savedItems.list.state
    if (kind === 'loading') return '正在读取记住的内容'
    return `共 ${data?.length ?? DASH} 条；分类数量暂未提供 · 数据截至时间暂未提供`
  })
  // The kind is checked first, because a chosen kind empties the list whatever the word is. A word
  // of nothing but spaces counts as no search.
  const emptyText = computed(() => {
    if (filter.kind) return '暂时没有这项数据：每条内容的类型，暂时无法按类型筛选'
    return savedItems.state.word.trim()
      ? '没有符合这个词的内容；来源对话暂未提供，只能搜索已保存的文字'
      : '没有记住的内容，在对话里点「记住」后会出现在这里'
  })

  return reactive({ savedItems, filter, summary, emptyText })
}
