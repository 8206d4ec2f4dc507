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

export interface DeskDeps extends OpinionDeps, TaskActionDeps, Pick<FieldNoteDeps, 'send'> {}

function createDesk(id: number, deps: DeskDeps) {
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
export type Desk = ReturnType<typeof createDesk>

export function createDesks(deps: DeskDeps) {
  const desks = shallowReactive(new Map<number, Desk>())

  return Object.freeze({
    of(id: number): Desk {
      const desk = desks.get(id) ?? createDesk(id, deps)
      desks.set(id, desk)
      return desk
    },
    /** The task is looked at no longer. */
    leave(id: number) {
      if (desks.get(id)?.tidy() === false) desks.delete(id)
    },
    hasWords: () => [...desks.values()].some((desk) => desk.hasWords()),
    clear: () => desks.clear(),
  })
}
export type Desks = ReturnType<typeof createDesks>
