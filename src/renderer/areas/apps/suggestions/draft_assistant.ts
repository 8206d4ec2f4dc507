import { computed, reactive, shallowReactive } from 'vue'
import { nonBlank, obj, isOneOf } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import { createTurn } from '../../../../core/tools/turn'
import type { ApiResult } from '../../../../shared/records'
import type { SuggestionDraft } from './suggestion_draft'

/**
 * Longer titles of drafts are truncated. The form's limit is lower, so that users shorten the title
 * themselves.
 */
const DRAFT_TITLE_MAX = 50
/** Longer descriptions are truncated, too. */
const DRAFT_DESCRIPTION_MAX = 2000

const TURNS_SENT = 12
const TURN_MAX = 2400
const PAGE_MAX = 40

const cut = (text: string, max: number) => [...text].slice(0, max).join('')
const isKind = isOneOf(['bug', 'suggestion'] as const)

const draftOf = shape({
  kind: (value) => (isKind(value) ? value : null),
  title: (value) => {
    const title = nonBlank(value)
    return title && cut(title.replace(/\s+/g, ' ').trim(), DRAFT_TITLE_MAX)
  },
  description: (value) => {
    const description = nonBlank(value)
    return description && cut(description.trim(), DRAFT_DESCRIPTION_MAX)
  },
})

interface Turn {
  readonly role: 'user' | 'assistant'
  readonly text: string
}

export interface DraftAssistantDeps {
  readonly ask: (body: object) => Promise<ApiResult>
  readonly suggestionDraft: Pick<SuggestionDraft, 'fields' | 'state' | 'applyDraft'>
}

const NOTHING = {
  /** Whether the conversation is shown beside the form. */
  shown: false,
  turns: [] as readonly Turn[],
  input: '',
  busy: false,
  problem: '',
}

/**
 * A conversation with the AI assistant, which asks questions and fills in the suggestion form. The
 * conversation continues while the user looks at another screen.
 */
export function createDraftAssistant({ ask, suggestionDraft }: DraftAssistantDeps) {
  const state = shallowReactive({ ...NOTHING })
  const question = createTurn()
  const add = (turn: Turn) => void (state.turns = [...state.turns, turn])

  async function sendMessage(text: string) {
    if (state.busy || text.trim() === '') return
    const mine = question.next()
    suggestionDraft.state.doneText = ''
    add({ role: 'user', text: text.trim() })
    Object.assign(state, { busy: true, problem: '' })
    const messages = state.turns
      .slice(-TURNS_SENT)
      .map((turn) => ({ role: turn.role, content: turn.text.slice(0, TURN_MAX) }))
    const response = await ask({ messages, page: suggestionDraft.fields.page.slice(0, PAGE_MAX) })
    if (!question.isCurrent(mine)) return
    state.busy = false
    const data = response.ok ? obj(response.data) : null
    const reply = nonBlank(data?.reply)
    if (reply === null) {
      state.problem = 'AI 这会儿没接上，自己填写也可以'
      return
    }
    add({ role: 'assistant', text: reply.trim() })
    const draft = draftOf(data?.draft)
    if (draft !== null) suggestionDraft.applyDraft(draft)
  }

  /** Deletes the conversation. The response of a running request is ignored. */
  function reset() {
    question.next()
    Object.assign(state, NOTHING)
  }

  return reactive({
    state,
    isBegun: computed(() => state.turns.length > 0 || state.input !== ''),
    canSend: computed(() => !state.busy && state.input.trim() !== ''),
    send() {
      const { input } = state
      if (state.busy) return
      state.input = ''
      return sendMessage(input)
    },
    again: () => sendMessage('请按上面的内容重新整理成一条建议。'),
    /** Deletes the conversation after its suggestion was sent, unless there is unsent input. */
    end() {
      if (state.input === '') reset()
    },
    reset,
  })
}
export type DraftAssistant = ReturnType<typeof createDraftAssistant>
