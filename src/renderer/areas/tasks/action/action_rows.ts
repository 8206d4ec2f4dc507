import { computed, shallowReactive, shallowRef } from 'vue'
import { rowIdentity } from '../shared/card_rows'
import type { Task } from '../shared/task'
import type { ActionSubject } from './action_fields'

export const ALL_HANDLED = '选中的行刚被办过了'

/** The rows of the action dialog. Rows that have been handled meanwhile are removed. */
export function createActionRows(initial: ActionSubject) {
  const subject = shallowReactive({ ...initial })
  const handledCount = shallowRef(0)
  const left = computed(() => initial.rows.length - handledCount.value)

  return {
    subject,
    /**
     * True once all rows have been handled meanwhile. `subject` keeps its last rows even then,
     * because an empty list would stand for the whole task.
     */
    isOver: computed(() => handledCount.value > 0 && left.value === 0),
    notice: computed(() => {
      if (handledCount.value === 0) return ''
      return left.value === 0
        ? ALL_HANDLED
        : `有 ${handledCount.value} 行刚被办过，已去掉；确认后只办其余 ${left.value} 行`
    }),
    /** Updates the rows after the task was reloaded. Returns whether `subject.rows` has changed. */
    renew(task: Task): boolean {
      if (task.id !== initial.task.id || initial.rows.length === 0) return false
      const open = new Set(
        task.rows.filter(({ actions }) => actions.includes(initial.kind)).map(rowIdentity),
      )
      const rows = initial.rows.filter((row) => open.has(rowIdentity(row)))
      handledCount.value = initial.rows.length - rows.length
      if (rows.length === 0 || rows.length === subject.rows.length) return false
      subject.rows = rows
      return true
    },
  }
}
