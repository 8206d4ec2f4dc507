/**
 * What a person has begun to say and to do about a task. It belongs to the task, and waits there
 * through rereads, other tasks and other screens, until it is sent or the person changes.
 */
import { shallowReactive, shallowRef } from 'vue'
import type { TaskActionDeps } from '../../action/task_action'
import { createTaskActions } from '../../action/task_actions'
import { createFieldNote } from '../../opinions/field_note'
import type { FieldNoteDeps } from '../../opinions/field_note'
import { taskNumber } from '../../shared/task'
import type { Task } from '../../shared/task'
import { createOpinion } from './opinion'
import type { OpinionDeps } from './opinion'

export interface DraftDeps extends OpinionDeps, TaskActionDeps, Pick<FieldNoteDeps, 'send'> {}

function createDesk(id: number, deps: DraftDeps) {
  /** As it was read last. */
  const task = shallowRef<Task | null>(null)
  const opinion = createOpinion(id, deps)
  const fieldNote = createFieldNote({
    ...deps,
    company: () => task.value?.companyId ?? '',
    // Nothing else ties the words to the task, so its title stands whole.
    prefix: () => `关于「${task.value?.title ?? ''}」：`,
    sent: `已提交现场反馈，自动关联 ${taskNumber({ id })}`,
  })
  const actions = createTaskActions(deps)

  return Object.freeze({
    task,
    opinion,
    fieldNote,
    actions,
    /** Whether words stand in it that nobody has sent. */
    hasWords(): boolean {
      const form = actions.state.action?.form
      const isFormWritten = form?.state.open === true && form.isUnsaved()
      return isFormWritten || fieldNote.state.text.trim() !== '' || opinion.hasWords()
    },
    /** Closes a dialog in which nothing stands yet; answers whether anything is worth keeping. */
    tidy(): boolean {
      const form = actions.state.action?.form
      if (form && !form.isUnsaved()) form.close()
      const { choice, verdict, reason } = opinion.state
      return (
        form?.state.open === true || [choice, verdict, reason, fieldNote.state.text].some(Boolean)
      )
    },
  })
}
export type TaskDrafts = ReturnType<typeof createDesk>

export function createDraftStore(deps: DraftDeps) {
  const draftStore = shallowReactive(new Map<number, TaskDrafts>())

  return Object.freeze({
    of(id: number): TaskDrafts {
      const drafts = draftStore.get(id) ?? createDesk(id, deps)
      draftStore.set(id, drafts)
      return drafts
    },
    /** The task is looked at no longer. */
    leave(id: number) {
      if (draftStore.get(id)?.tidy() === false) draftStore.delete(id)
    },
    hasWords: () => [...draftStore.values()].some((drafts) => drafts.hasWords()),
    clear: () => draftStore.clear(),
  })
}
export type DraftStore = ReturnType<typeof createDraftStore>
