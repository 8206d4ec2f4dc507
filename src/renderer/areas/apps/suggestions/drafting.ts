/*
 * Holds a conversation with an assistant and turns its answers into drafts for a form that it
 * reaches only through `words` and `take`. A question joins the turns, the latest turns go out
 * with the page, and the answer yields a reply and perhaps a draft. The draft is taken at once or
 * after a confirmation, depending on what was typed meanwhile. Answers that arrive after the scope
 * has ended, or for another person, are dropped.
 */
import { computed, onScopeDispose, reactive, shallowReactive } from 'vue'
import { filled, obj, oneOf } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'

/** What the assistant may write; the form asks for less, and says so. */
const TITLE_KEPT = 50
const DESCRIPTION_KEPT = 2000

const TURNS_SENT = 12
const TURN_MAX = 2400
const PAGE_MAX = 40

/**
 * Spreading splits by code point, so the cut never leaves half a surrogate pair: '𠮷𠮷' cut to 1 is
 * one whole '𠮷'.
 */
const cut = (text: string, max: number) => [...text].slice(0, max).join('')
const isKind = oneOf(['bug', 'suggestion'] as const)

const draftOf = shape({
  kind: (value) => (isKind(value) ? value : null),
  title: (value) => {
    const title = filled(value)
    // Whitespace is collapsed before the cut, so a line break plus a space counts as one of the 50
    // characters.
    return title && cut(title.replace(/\s+/g, ' ').trim(), TITLE_KEPT)
  },
  description: (value) => {
    const description = filled(value)
    return description && cut(description.trim(), DESCRIPTION_KEPT)
  },
})
export type Draft = Accepted<typeof draftOf>

export interface Turn {
  readonly role: 'user' | 'assistant'
  readonly text: string
}

const REPLACING: Question = Object.freeze({
  title: '换成 AI 整理的内容？',
  text: '提问以后你又改过标题或意见，换掉以后这些不会保留。',
  yes: '换掉',
  no: '保留我写的',
  // It comes while they type: the next key must not cost them their words.
  danger: true,
})

export interface DraftingDeps extends Pick<ScreenMeans, 'who'> {
  readonly ask: (body: object) => Promise<ApiResult>
  /** The page that the suggestion is about. */
  readonly page: () => string
  /** What stands in the form; empty while nothing does. */
  readonly words: () => string
  readonly take: (draft: Draft) => void
  readonly confirm: (question: Question) => Promise<boolean>
}

/** The assistant asks what somebody means, and fills in the form. */
export function createDrafting({ ask, page, words, take, who, confirm }: DraftingDeps) {
  const state = shallowReactive({
    turns: [] as readonly Turn[],
    input: '',
    busy: false,
    problem: '',
  })
  let isClosed = false
  onScopeDispose(() => (isClosed = true))
  // The state is shallow: only assigning a new array notifies the view, a push into the old one
  // would not.
  const add = (turn: Turn) => void (state.turns = [...state.turns, turn])

  async function say(text: string) {
    if (state.busy || text.trim() === '') return
    const isSame = samePerson(who)
    const before = words()
    add({ role: 'user', text: text.trim() })
    Object.assign(state, { busy: true, problem: '' })
    // Read after `add`, so the new question is the last of the 12 messages.
    const messages = state.turns
      .slice(-TURNS_SENT)
      .map((turn) => ({ role: turn.role, content: turn.text.slice(0, TURN_MAX) }))
    const answer = await ask({ messages, page: page().slice(0, PAGE_MAX) })
    state.busy = false
    // `busy` is cleared before this check; otherwise a dropped answer would block further
    // questions.
    if (isClosed || !isSame()) return
    const data = answer.ok ? obj(answer.data) : null
    const reply = filled(data?.reply)
    if (reply === null) {
      state.problem = 'AI 这会儿没接上，自己填写也可以'
      return
    }
    add({ role: 'assistant', text: reply.trim() })
    const draft = draftOf(data?.draft)
    // A reply without a usable draft is normal, such as when the assistant asks back.
    if (draft === null) return
    // What was typed since the question is in no draft.
    if (['', before].includes(words()) || (await confirm(REPLACING))) take(draft)
  }

  return reactive({
    state,
    canSend: computed(() => !state.busy && state.input.trim() !== ''),
    send() {
      const { input } = state
      if (state.busy) return
      state.input = ''
      return say(input)
    },
    again: () => say('请按上面的内容重新整理成一条建议。'),
  })
}
