/** Drafts of unsent questions, each with its conversation and subject. They outlive the screen. */
import { shallowReactive, shallowRef, watch } from 'vue'
import type { AiV2Tier } from '../../../../core/ai_events'
import { registerUnsentText } from '../../../base/leave_guards'
import { registerReset } from '../../../base/resets'
import type { Asking } from '../asking/asking'
import type { Conversation } from '../asking/conversation'
import { isAbout } from '../asking/subject'
import type { Chosen, Subject } from '../asking/subject'

export interface QuestionDraft {
  readonly text: string
  readonly tier: AiV2Tier
  readonly chosen: Chosen
  /** Null for a new conversation, and for one that was deleted. */
  readonly conversation: number | null
  /** The question that is being answered. It may have begun a new conversation. */
  readonly asked: string | null
  /** The original draft, if the text was carried over from another conversation. */
  readonly origin: QuestionDraft | null
}

const kept = shallowReactive({ now: null as QuestionDraft | null })
/** Drafts by conversation, restored when the conversation is opened again. */
const waiting = shallowReactive(new Map<QuestionDraft['conversation'], QuestionDraft>())

const hasText = ({ text }: QuestionDraft) => text.trim() !== ''
registerUnsentText(
  '智能助手里没问完的问题',
  () => waiting.size > 0 || (kept.now !== null && hasText(kept.now)),
)
registerReset(() => {
  kept.now = null
  waiting.clear()
})

export interface QuestionDraftDeps {
  readonly conversation: Conversation
  readonly asking: Asking
  readonly subject: Subject
}

export function useQuestionDraft({ conversation, asking, subject }: QuestionDraftDeps) {
  const before = kept.now
  const origin = shallowRef<QuestionDraft | null>(null)
  const read = (): QuestionDraft => ({
    text: asking.state.content,
    tier: asking.state.tier,
    chosen: { ...subject.state },
    conversation: conversation.chosen ?? (conversation.state.isGone ? null : conversation.state.id),
    asked: conversation.state.live === null ? null : (conversation.lastQuestion?.text ?? null),
    origin: origin.value,
  })
  watch(read, (written) => void (kept.now = written), { flush: 'sync' })
  // Text that is edited or sent belongs to the open conversation.
  watch(
    () => asking.state.content,
    () => void (origin.value = null),
    { flush: 'sync' },
  )

  function putBack(written: QuestionDraft) {
    Object.assign(asking.state, { content: written.text, tier: written.tier })
    subject.restore(written.chosen)
    origin.value = written.origin
  }

  const wordsOf = (written: QuestionDraft) => written.origin ?? written

  /**
   * Stores a draft with its conversation. Returns what is stored, or null if the draft has no text
   * or belongs to a new conversation.
   */
  function leave(written: QuestionDraft): QuestionDraft | null {
    const words = wordsOf(written)
    if (!hasText(words) || words.conversation === null) return null
    // An earlier draft is still stored if its conversation was clicked but never finished loading.
    const before = waiting.get(words.conversation)
    const all = before ? { ...words, text: `${before.text}\n${words.text}` } : words
    waiting.set(words.conversation, all)
    return all
  }

  /** Marks the composer's text as carried over. It belongs to its old conversation until edited. */
  function bringAlong(written: QuestionDraft) {
    if (written.conversation !== null && asking.state.content === written.text)
      origin.value = written.origin ?? written
  }

  return {
    /** The draft from the last visit; null if it was empty. */
    before:
      before && (hasText(before) || before.asked !== null || isAbout(before.chosen))
        ? before
        : null,
    read,
    putBack,
    leave,
    bringAlong,
    /** Whether no text would be lost if the composer were cleared now. */
    canWait: () => !hasText(read()) || wordsOf(read()).conversation !== null,
    /** Stores a draft, or puts its text back into the composer if it can't be stored. */
    giveWay(written: QuestionDraft) {
      if (!leave(written)) asking.state.content = written.text
    },
    /** Restores the draft of the conversation that has opened, or else keeps the current text. */
    arrive(left: QuestionDraft) {
      const { content } = asking.state
      // Text that was typed while the conversation was loading belongs to it.
      const words = content === left.text ? leave(left) : null
      const place = conversation.state.id
      const found = waiting.get(place) ?? words
      if (!found) return
      waiting.delete(found.conversation)
      if (found.conversation !== place) {
        asking.state.content = found.text
        return bringAlong(found)
      }
      // The target of a link that has arrived since replaces the stored subject.
      const chosen = subject.state.link === left.chosen.link ? found.chosen : { ...subject.state }
      const text = words ? found.text : [found.text, content].filter(Boolean).join('\n')
      putBack({ ...found, chosen, text })
    },
    /** Discards the draft of a deleted conversation; null stands for all of them. */
    forget(place: number | null) {
      if (place === null) waiting.clear()
      else waiting.delete(place)
    },
  }
}
