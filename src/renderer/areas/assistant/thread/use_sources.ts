/*
 * Turns one answer into rows of sources for display. The answer is the earlier one in `state`, or
 * else the conversation's last, and a new last answer clears the selection.
 */
import { computed, reactive, shallowReactive, watch } from 'vue'
import type { V2Answer } from '../answer/ai_answer'
import { createSourceReader } from '../answer_text/sources'
import type { AnswerItem } from '../asking/chat_items'
import type { Conversation } from '../asking/conversation'

const SHOWN = 3

/** The sources of the last answer, or of an earlier one that the user has selected. */
export function useSources(conversation: Conversation) {
  // Has the same keys as the state, so assigning it resets everything at once.
  const NOTHING = { picked: null, showsAll: false, earlier: null }
  const state = shallowReactive({
    ...NOTHING,
    picked: null as string | null,
    earlier: null as AnswerItem | null,
  })
  watch(
    () => conversation.lastAnswer?.key,
    () => Object.assign(state, NOTHING),
  )

  const item = computed(() => state.earlier ?? conversation.lastAnswer)
  // Reading `item.value` first makes this depend on the item, so each item gets a fresh reader
  // instead of sharing one.
  const reader = computed(() => (item.value, createSourceReader()))
  const rows = computed(() => (item.value ? reader.value(item.value.answer) : []))
  const first = computed(() => rows.value.slice(0, SHOWN))

  return reactive({
    state,
    rows,
    shown: computed(() => (state.showsAll ? rows.value : first.value)),
    hasMore: computed(() => rows.value.length > SHOWN),
    /** Shows the source of a figure; an empty `source` shows all sources of the answer. */
    show(source: string, answer: V2Answer) {
      const found = conversation.itemOf(answer)
      state.earlier = found === conversation.lastAnswer ? null : found
      state.picked = source || null
      // Runs after `earlier` is set, so `first` already belongs to the chosen answer. A source in
      // the fourth row opens the full list; one in the second leaves it as it was.
      state.showsAll ||= !first.value.some(({ ref }) => ref === source)
    },
    toggle: (source: string) => void (state.picked = state.picked === source ? null : source),
  })
}
export type Sources = ReturnType<typeof useSources>
