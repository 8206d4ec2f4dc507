/**
 * The next question as far as it is written, with all that belongs to it: the conversation that it
 * stands in, and what was chosen for it. It outlasts the screen.
 */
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
  /** Null for a new one, and where nothing can be asked any more. */
  readonly conversation: number | null
  /** The question that is being answered above it, which may have begun a conversation. */
  readonly asked: string | null
  /** As it was written in another conversation, if it has only come along from there. */
  readonly origin: QuestionDraft | null
}

const kept = shallowReactive({ now: null as QuestionDraft | null })
/** Left behind in a conversation, until one is back there. A new one begins with an empty box. */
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
  // What is written on, or asked, belongs where that happens.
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

  /** Something else takes the box. Answers what waits now; words for a new conversation can't. */
  function leave(written: QuestionDraft): QuestionDraft | null {
    const words = wordsOf(written)
    if (!hasText(words) || words.conversation === null) return null
    // Those from before still wait when the conversation was chosen, and never opened.
    const before = waiting.get(words.conversation)
    const all = before ? { ...words, text: `${before.text}\n${words.text}` } : words
    waiting.set(words.conversation, all)
    return all
  }

  /** The words in the box go to another conversation, and belong to theirs as long as nobody writes on. */
  function bringAlong(written: QuestionDraft) {
    if (written.conversation !== null && asking.state.content === written.text)
      origin.value = written.origin ?? written
  }

  return {
    /** What the screen was left with; null when that was nothing. */
    before:
      before && (hasText(before) || before.asked !== null || isAbout(before.chosen))
        ? before
        : null,
    read,
    putBack,
    leave,
    bringAlong,
    /** Whether nothing in the box would be lost if something else took it. */
    canWait: () => !hasText(read()) || wordsOf(read()).conversation !== null,
    /** Something else takes the box unasked: words that can't wait stay in it. */
    giveWay(written: QuestionDraft) {
      if (!leave(written)) asking.state.content = written.text
    },
    /** Another conversation is open. Its own words are back; without any, those in the box come along. */
    arrive(left: QuestionDraft) {
      const { content } = asking.state
      // What was typed while it opened is for this one.
      const words = content === left.text ? leave(left) : null
      const place = conversation.state.id
      const found = waiting.get(place) ?? words
      if (!found) return
      waiting.delete(found.conversation)
      if (found.conversation !== place) {
        asking.state.content = found.text
        return bringAlong(found)
      }
      // A link that came meanwhile is what one asks about now.
      const chosen = subject.state.link === left.chosen.link ? found.chosen : { ...subject.state }
      const text = words ? found.text : [found.text, content].filter(Boolean).join('\n')
      putBack({ ...found, chosen, text })
    },
    /** The words in a deleted conversation go with it; null for all. */
    forget(place: number | null) {
      if (place === null) waiting.clear()
      else waiting.delete(place)
    },
  }
}
