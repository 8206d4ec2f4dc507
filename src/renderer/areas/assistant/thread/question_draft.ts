/** Drafts of unsent questions, with their conversation and subject. Kept when the screen closes. */
import { shallowReactive, shallowRef, watch } from 'vue'
import type { AiV2Tier } from '../../../../core/ai_events'
import { registerUnsentText } from '../../../base/leave_guards'
import { registerReset } from '../../../base/resets'
import type { Asking } from '../asking/asking'
import type { Conversation } from '../asking/conversation'
import { hasSubject } from '../asking/subject'
import type { Chosen, Subject } from '../asking/subject'

export interface QuestionDraft {
  readonly text: string
  readonly tier: AiV2Tier
  readonly chosen: Chosen
  /** Null for a new conversation, and for one that was deleted. */
  readonly conversation: number | null
  /**
   * The question that is being answered; null if there is none. If it began a new conversation,
   * that conversation is found again by this text.
   */
  readonly asked: string | null
  /** The original draft, if the text was carried over from another conversation. */
  readonly origin: QuestionDraft | null
}

const latest = shallowReactive({ draft: null as QuestionDraft | null })
/** Drafts by conversation, restored when the conversation is opened again. */
const stored = shallowReactive(new Map<QuestionDraft['conversation'], QuestionDraft>())

const hasText = ({ text }: QuestionDraft) => text.trim() !== ''
registerUnsentText(
  '智能助手里没问完的问题',
  () => stored.size > 0 || (latest.draft !== null && hasText(latest.draft)),
)
registerReset(() => {
  latest.draft = null
  stored.clear()
})

export interface QuestionDraftDeps {
  readonly conversation: Conversation
  readonly asking: Asking
  readonly subject: Subject
}

export function useQuestionDraft({ conversation, asking, subject }: QuestionDraftDeps) {
  const before = latest.draft
  const origin = shallowRef<QuestionDraft | null>(null)
  const read = (): QuestionDraft => ({
    text: asking.state.content,
    tier: asking.state.tier,
    chosen: { ...subject.state },
    conversation: conversation.chosen ?? (conversation.state.isGone ? null : conversation.state.id),
    asked: conversation.state.live === null ? null : (conversation.lastQuestion?.text ?? null),
    origin: origin.value,
  })
  watch(read, (written) => void (latest.draft = written), { flush: 'sync' })
  // Text that is edited or sent belongs to the open conversation.
  watch(
    () => asking.state.content,
    () => void (origin.value = null),
    { flush: 'sync' },
  )

  function restore(draft: QuestionDraft) {
    Object.assign(asking.state, { content: draft.text, tier: draft.tier })
    subject.restore(draft.chosen)
    origin.value = draft.origin
  }

  const originalOf = (draft: QuestionDraft) => draft.origin ?? draft

  /**
   * Stores a draft with its conversation. Returns what is stored, or null if the draft has no text
   * or its conversation is new or deleted.
   */
  function store(draft: QuestionDraft): QuestionDraft | null {
    const original = originalOf(draft)
    if (!hasText(original) || original.conversation === null) return null
    // An earlier draft is still stored if its conversation was clicked but never finished loading.
    const earlier = stored.get(original.conversation)
    const merged = earlier ? { ...original, text: `${earlier.text}\n${original.text}` } : original
    stored.set(original.conversation, merged)
    return merged
  }

  /** Marks the composer's text as belonging to its old conversation until the text is edited. */
  function carryOver(draft: QuestionDraft) {
    if (draft.conversation !== null && asking.state.content === draft.text)
      origin.value = draft.origin ?? draft
  }

  return {
    /** The draft from the last visit; null if there is nothing to restore. */
    before:
      before && (hasText(before) || before.asked !== null || hasSubject(before.chosen))
        ? before
        : null,
    read,
    restore,
    store,
    carryOver,
    /** Whether the composer can be cleared without losing text. */
    canStore: () => !hasText(read()) || originalOf(read()).conversation !== null,
    /** Stores a draft, or puts its text back into the composer if it can't be stored. */
    storeOrKeep(draft: QuestionDraft) {
      if (!store(draft)) asking.state.content = draft.text
    },
    /** Restores the draft of the conversation that has opened, or else keeps the current text. */
    afterOpening(previous: QuestionDraft) {
      const { content } = asking.state
      // Text that was typed while the conversation was loading belongs to that conversation.
      const carried = content === previous.text ? store(previous) : null
      const id = conversation.state.id
      const found = stored.get(id) ?? carried
      if (!found) return
      stored.delete(found.conversation)
      if (found.conversation !== id) {
        asking.state.content = found.text
        return carryOver(found)
      }
      // If a link has arrived since, its target replaces the stored subject.
      const chosen =
        subject.state.link === previous.chosen.link ? found.chosen : { ...subject.state }
      const text = carried ? found.text : [found.text, content].filter(Boolean).join('\n')
      restore({ ...found, chosen, text })
    },
    /** Discards the draft of a deleted conversation; null stands for all of them. */
    forget(id: number | null) {
      if (id === null) stored.clear()
      else stored.delete(id)
    },
  }
}
