import { onScopeDispose, watch, watchEffect } from 'vue'
import { store } from '../../../base/store'
import { takeAiTask } from '../../tasks/shared/ask_ai'
import type { Asking } from '../asking/asking'
import type { Conversation } from '../asking/conversation'
import type { Subject } from '../asking/subject'
import type { ConversationList } from '../conversations/conversation_list'
import { assistantBridge } from '../shared/assistant_bridge'
import { useQuestionDraft } from './question_draft'
import type { QuestionDraft } from './question_draft'

export interface ArrivalDeps {
  readonly conversation: Conversation
  readonly asking: Asking
  readonly subject: Subject
  readonly list: Pick<ConversationList, 'all' | 'newest' | 'newestWith'> & {
    readonly rows: Pick<ConversationList['rows'], 'load'>
  }
  /** Whether the user may ask about tasks. */
  readonly mayAskAboutTasks: () => boolean
  /** Asks the user whether a draft that can't be stored may be lost. */
  readonly mayDiscardDraft: () => Promise<boolean>
}

/**
 * Opens the conversation, question or task that another screen or a link has passed to the
 * assistant. Without any of them, restores the last draft, or else opens the first conversation
 * in the list. The company or object named in a link becomes the subject of the next question.
 */
export function useArrivals(deps: ArrivalDeps) {
  const { conversation, asking, subject, list, mayAskAboutTasks, mayDiscardDraft } = deps
  const drafts = useQuestionDraft(deps)

  async function open(id: number) {
    const draft = drafts.read()
    drafts.carryOver(draft)
    const listed = list.all.find((row) => row.id === id)
    // The conversation may have been deleted elsewhere, so reload the list.
    if (!(await conversation.open(id, listed?.title))) return void list.rows.load()
    subject.setShop()
    subject.clearTask()
    drafts.afterOpening(draft)
  }

  /**
   * Begins a new conversation. The draft is stored with the old conversation. If that isn't
   * possible, the user is asked before the draft is discarded.
   */
  async function begin() {
    if (!conversation.state.isGone && !drafts.canStore() && !(await mayDiscardDraft())) return
    const draft = drafts.read()
    if (asking.begin()) drafts.store(draft)
  }

  /** Called after a conversation was deleted; null stands for all of them. */
  function forget(id: number | null) {
    const draft = drafts.read()
    if (asking.beginAnew()) drafts.storeOrKeep(draft)
    drafts.forget(id)
  }

  async function openNewest(newest: ReturnType<typeof list.newest>) {
    const draft = drafts.read()
    if (await conversation.openNewest(newest)) drafts.afterOpening(draft)
  }

  function takeConversation(): boolean {
    const id = store.aiConversationId
    store.aiConversationId = null
    if (id !== null) void open(id)
    return id !== null
  }
  function takeQuestion(): boolean {
    const question = assistantBridge.pendingQuestion
    assistantBridge.pendingQuestion = null
    return question !== null && asking.send(question)
  }
  function takeTask(): boolean {
    const task = takeAiTask()
    if (task === null || !mayAskAboutTasks()) return false
    const draft = drafts.read()
    if (asking.beginAnew()) drafts.storeOrKeep(draft)
    void subject.takeTask(task)
    return true
  }
  /** Makes the target of a link the subject, once the user's permissions have loaded. */
  function takeLink() {
    const { aiLink, visibility } = store
    if (aiLink === null || visibility === null) return
    store.aiLink = null
    if (visibility.aiContext) subject.takeLink(aiLink)
  }

  /** Restores the last draft and its conversation; a waiting link replaces the draft's subject. */
  async function restoreDraft(before: QuestionDraft) {
    const { conversation: previousId, asked } = before
    drafts.restore(store.aiLink ? { ...before, chosen: { ...subject.state } } : before)
    // The question that was being answered may have begun a new conversation.
    if (previousId === null && asked !== null) await openNewest(list.newestWith(asked))
    else void list.rows.load()
    if (previousId !== null && !(await conversation.open(previousId))) drafts.carryOver(before)
    // If the question isn't in the conversation, it may not have been stored: offer it again.
    const { id, opening } = conversation.state
    const isHere = opening === null && (id === null || id === previousId)
    if (asked !== null && isHere && conversation.lastQuestion?.text !== asked)
      asking.useQuick({ question: asked })
  }

  const { before } = drafts
  if (takeTask() || takeConversation() || takeQuestion()) {
    if (before) drafts.storeOrKeep(before)
    void list.rows.load()
  } else if (before) void restoreDraft(before)
  else void openNewest(list.newest())
  // A conversation that loads after the screen has closed would use up the stored draft.
  onScopeDispose(conversation.cancelOpening)
  watchEffect(takeLink)
  watch(() => store.aiConversationId, takeConversation)
  watch(() => store.aiTask, takeTask)

  return { open, begin, forget }
}
