/**
 * The user's drafts for each task: feedback, field note and the open action dialog. Drafts survive
 * reloads and opening other tasks or screens, but are deleted when the user logs out or views the
 * client as somebody else.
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

function createTaskDrafts(id: number, deps: DraftDeps) {
  /** The task as it was last loaded. */
  const task = shallowRef<Task | null>(null)
  const opinion = createOpinion(id, deps)
  const fieldNote = createFieldNote({
    ...deps,
    company: () => task.value?.companyId ?? '',
    // The service links the note to the task only by this title, so the title isn't shortened.
    prefix: () => `关于「${task.value?.title ?? ''}」：`,
    sent: `已提交现场反馈，自动关联 ${taskNumber({ id })}`,
  })
  const actions = createTaskActions(deps)

  return Object.freeze({
    task,
    opinion,
    fieldNote,
    actions,
    hasUnsentText(): boolean {
      const form = actions.state.action?.form
      const isFormWritten = form?.state.open === true && form.isUnsaved()
      return isFormWritten || fieldNote.state.text.trim() !== '' || opinion.hasUnsentText()
    },
    /** Closes the action dialog if nothing was entered. Returns whether any draft remains. */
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
export type TaskDrafts = ReturnType<typeof createTaskDrafts>

export function createDraftStore(deps: DraftDeps) {
  const draftStore = shallowReactive(new Map<number, TaskDrafts>())

  return Object.freeze({
    of(id: number): TaskDrafts {
      const drafts = draftStore.get(id) ?? createTaskDrafts(id, deps)
      draftStore.set(id, drafts)
      return drafts
    },
    /** Removes the task's drafts if they are empty. Call it when the task is closed. */
    leave(id: number) {
      if (draftStore.get(id)?.tidy() === false) draftStore.delete(id)
    },
    hasUnsentText: () => [...draftStore.values()].some((drafts) => drafts.hasUnsentText()),
    clear: () => draftStore.clear(),
  })
}
export type DraftStore = ReturnType<typeof createDraftStore>
