import { computed, reactive, shallowReactive } from 'vue'
import { nonBlank, obj, isOneOf } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { createTurn } from '../../../../core/tools/turn'
import type { ApiResult } from '../../../../shared/records'
import type { Question } from '../../../kit/dialogs/confirm'
import type { SuggestionDraft } from './suggestion_draft'

/** What the assistant may write; the form asks for less, and says so. */
const TITLE_KEPT = 50
const DESCRIPTION_KEPT = 2000

const TURNS_SENT = 12
const TURN_MAX = 2400
const PAGE_MAX = 40

const cut = (text: string, max: number) => [...text].slice(0, max).join('')
const isKind = isOneOf(['bug', 'suggestion'] as const)

const draftOf = shape({
  kind: (value) => (isKind(value) ? value : null),
  title: (value) => {
    const title = nonBlank(value)
    return title && cut(title.replace(/\s+/g, ' ').trim(), TITLE_KEPT)
  },
  description: (value) => {
    const description = nonBlank(value)
    return description && cut(description.trim(), DESCRIPTION_KEPT)
  },
})
type Draft = Accepted<typeof draftOf>

interface Turn {
  readonly role: 'user' | 'assistant'
  readonly text: string
}

const REPLACING: Question = Object.freeze({
  title: '换成 AI 整理的内容？',
  text: '提问以后你又改过标题或意见，换掉以后这些不会保留。',
  yes: '换掉',
  no: '保留我写的',
  // The next key must not cost them their words.
  danger: true,
})

export interface DraftAssistantDeps {
  readonly ask: (body: object) => Promise<ApiResult>
  readonly suggestionDraft: Pick<SuggestionDraft, 'fields' | 'state' | 'words' | 'take'>
}

const NOTHING = {
  /** Whether the talk stands beside the form. */
  shown: false,
  turns: [] as readonly Turn[],
  input: '',
  busy: false,
  problem: '',
  /** It would take the place of what was typed since the question, which is in no draft. */
  offer: null as Draft | null,
}

/**
 * The assistant asks what somebody means, and fills in the form. Like the form it outlives the
 * screen: who looks at another one finds the talk as it was, with what was answered meanwhile.
 */
export function createDraftAssistant({ ask, suggestionDraft }: DraftAssistantDeps) {
  const state = shallowReactive({ ...NOTHING })
  const question = createTurn()
  /** What stood in the form when the assistant was asked, or came from there: it may go unasked. */
  let free = ''
  function take(draft: Draft) {
    suggestionDraft.take(draft)
    free = suggestionDraft.words()
  }
  const isFree = () => ['', free].includes(suggestionDraft.words())
  const add = (turn: Turn) => void (state.turns = [...state.turns, turn])

  async function say(text: string) {
    if (state.busy || text.trim() === '') return
    const mine = question.next()
    // While an offer waits, what stands there has still to be asked about.
    if (state.offer === null) free = suggestionDraft.words()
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
    if (draft === null) return
    state.offer = isFree() ? null : draft
    if (isFree()) take(draft)
  }

  let settling: Promise<boolean> | null = null
  async function settle(confirm: (question: Question) => Promise<boolean>) {
    const { offer } = state
    if (offer === null) return true
    state.offer = null
    let isOpen = false
    const isReplaced = isFree() || (await confirm({ ...REPLACING, escaped: () => (isOpen = true) }))
    if (isReplaced) take(offer)
    return !isReplaced && !isOpen
  }

  /** Nothing is left of the talk. */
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
      return say(input)
    },
    again: () => say('请按上面的内容重新整理成一条建议。'),
    /** For whoever shows the form: asks whether what stands there may go, and answers whether it is to stay. */
    settleOffer: (confirm: (question: Question) => Promise<boolean>) =>
      (settling ??= settle(confirm).finally(() => (settling = null))),
    /** The suggestion was sent, so the talk about it is over. */
    end() {
      if (state.input === '') reset()
    },
    reset,
  })
}
export type DraftAssistant = ReturnType<typeof createDraftAssistant>
