import { shallowReactive } from 'vue'
import { addDays, mondayOf, shanghaiDate } from '../../../../core/tools/days'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import { writeErrorText } from '../shared/task_pages'
import type { NewTodo, TodoApi } from '../shared/todo_api'

export interface TaskCreationDeps extends Pick<ScreenDeps, 'now' | 'toast' | 'who'> {
  readonly todos: Pick<TodoApi, 'create'>
  /** Called when a task was created, so that the lists reload. */
  readonly done: () => void
}

export const TITLE_MAX = 200
export const URGENCIES = [
  { value: 'normal', label: '普通' },
  { value: 'urgent', label: '紧急' },
]

const failureText = writeErrorText('任务没建成，请稍后重试')

const emptyFields = () => ({ title: '', urgency: 'normal' as NewTodo['urgency'], dueDate: '' })
type Fields = ReturnType<typeof emptyFields>

/** The due dates that are offered as buttons. */
const quickDays = (today: string) => [
  { label: '今天', day: today },
  { label: '明天', day: addDays(today, 1) },
  { label: '下周一', day: mondayOf(addDays(today, 7)) },
]

function createNewTask({ todos, now, toast, who, done }: TaskCreationDeps) {
  async function save({ title, urgency, dueDate }: Fields) {
    if (title.trim() === '') return { text: '请填写任务标题', fields: ['title'] as const }
    const response = await todos.create({
      title: title.trim(),
      urgency,
      ...(dueDate && { due_date: dueDate }),
    })
    return response.ok ? null : writeFailureText(response, failureText(response))
  }

  const form = createForm(emptyFields(), {
    save,
    done() {
      toast.success('已新建任务')
      done()
    },
    toast,
    who,
  })

  return Object.freeze({
    form,
    quickDays: quickDays(shanghaiDate(0, now())),
    clear() {
      Object.assign(form.fields, emptyFields())
      form.state.problem = ''
    },
  })
}

/**
 * Opens the dialog for a new task. Each screen creates its own instance and renders the dialog.
 *
 *     const creation = createTaskCreation({ todos: todoApi, ...screenDeps, done: reload })
 *     creation.open()
 *
 *     <task_create_dialog :creation="creation" />
 */
export function createTaskCreation(deps: TaskCreationDeps) {
  const state = shallowReactive({ task: null as ReturnType<typeof createNewTask> | null })
  return Object.freeze({ state, open: () => void (state.task = createNewTask(deps)) })
}

export type TaskCreation = ReturnType<typeof createTaskCreation>
