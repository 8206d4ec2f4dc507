/** Actions on one row and its tasks. */
import { getCurrentScope, onScopeDispose, shallowReactive } from 'vue'
import { obj } from '../../../../../core/tools/readers'
import { createTurn } from '../../../../../core/tools/turn'
import type { ApiResult } from '../../../../../shared/records'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import { textByStatus } from '../../../../base/requests/status_text'
import { writeFailureText } from '../../../../base/requests/write_failure'
import { samePerson } from '../../../../base/same_person'
import { createForm } from '../../../../kit/dialogs/form'
import type { Refusal } from '../../../../kit/dialogs/form'
import { createTaskActions } from '../../action/task_actions'
import { createRuleFilling } from '../../rule_forms/rule_filling'
import type { RuleFields, RuleFilling } from '../../rule_forms/rule_filling'
import { askAiAbout, taskRefOf, withTaskEvidence } from '../../shared/ask_ai'
import { createColleagues } from '../../shared/colleagues'
import { taskOf } from '../../shared/task'
import { loadErrorText } from '../../shared/task_pages'
import type { TodoApi } from '../../shared/todo_api'
import type { ThemeApi, ThemeView } from '../theme_lists/theme_api'
import type { ThemeList } from '../theme_lists/theme_list'
import { themePendingTasks, themeRowTitle, needsOwnResult } from '../theme_lists/theme_row'
import type { ThemeRow, ThemeTask } from '../theme_lists/theme_row'

export const READ_ONLY = '只读视角，不能办理'
export const UNLINKED = '这一项没有关联原任务'
export const UNCONFIRMED = '等负责人整批确认'

/** Actions on the whole row. */
export type RowWork = 'handle' | 'skip'
/** Actions on one of the row's tasks. */
export type TaskWork = 'submit' | 'block' | 'drop' | 'assign'

/**
 * The record is keyed by both unions, so adding an action without its texts fails to compile.
 */
export const WORK_TEXTS: Readonly<
  Record<RowWork | TaskWork, { readonly title: string; readonly message: string }>
> = Object.freeze({
  handle: { title: '填写办理结果', message: '已提交办理结果' },
  skip: { title: '定为不做，写原因', message: '已定为不做' },
  submit: { title: '提交验收', message: '已提交验收' },
  block: { title: '卡住了，写原因', message: '已记下卡住原因' },
  drop: { title: '申请不做，写原因', message: '已申请不做，等负责人同意' },
  assign: { title: '改派这一项', message: '已改派' },
})

/**
 * One set of fields serves every dialog: `person` stays null except for `assign`, and the rule
 * fields matter only for `handle`.
 */
interface WorkFields extends RuleFields {
  note: string
  person: number | null
}

export interface WorkDialog {
  readonly work: RowWork | TaskWork
  /** Title of the row or task. */
  readonly subject: string
  readonly form: ReturnType<typeof createForm<WorkFields>>
  /** Form fields that the row's rules require; only for `handle`. */
  readonly rules: RuleFilling | null
  /** The people to choose from; only for `assign`. */
  readonly people: ReturnType<typeof createColleagues> | null
}

const failureText = textByStatus({}, '办理没成功', true)
const CONFLICT = 409

/** If a colleague has already handled the row, the service may report success with a count of 0. */
function didNothing({ data }: ApiResult): boolean {
  // Only an exact 0 counts as nothing done. `{ handled_tasks: 0 }` gives true, while `{
  // handled_tasks: 3 }` or a reply without either count gives false, so replies that carry no
  // counts pass as successes.
  const counts = obj(data)
  return counts?.handled_tasks === 0 || counts?.skipped_tasks === 0
}

export interface RowWorkDeps extends ScreenDeps {
  readonly themes: Pick<ThemeApi, 'handle' | 'skip' | 'assign' | 'confirm'>
  readonly todos: TodoApi
  readonly readOnly: () => boolean
  /** Called when tasks were changed, here or by a colleague, so that the screens reload. */
  readonly changed: () => void
  /** Switches to the tab with the tasks, to handle them one by one. */
  readonly showTasks: () => void
}

export function createRowWork(list: ThemeList, scope: ThemeView['scope'], deps: RowWorkDeps) {
  const { themes, todos, readOnly, changed, showTasks, toast, who } = deps
  // The row is handled as a whole, so the shop and tier filters aren't sent.
  const view: ThemeView = { scope, shop: '', tier: '' }
  const actions = createTaskActions({ ...deps, done: changed })
  const state = shallowReactive({
    dialog: null as WorkDialog | null,
    isConfirming: false,
    /** Key of the task that is being loaded for a dialog; empty if there is none. */
    fetching: '',
  })
  // Ignores a late response once another task is opened or the row is closed.
  const turn = createTurn()
  // Taking a new turn on disposal makes a pending `openTask` outdated, so it can't open a dialog
  // afterwards. The scope is tested first because Vue warns when `onScopeDispose` is called
  // outside one.
  if (getCurrentScope()) onScopeDispose(turn.next)

  /** Sends a request. Resolves to the reason for a failure, or null. */
  async function write(send: () => Promise<ApiResult>): Promise<string | null> {
    // This is tested when sending, not only when a dialog opens, because the view may have become
    // read-only in between.
    if (readOnly()) return READ_ONLY
    const isSame = samePerson(who)
    const response = await send()
    const wasHandled = response.ok && didNothing(response)
    // These two failures mean that the screen is out of date, so it reloads even though the caller
    // gets a reason for failure. `run` stops at that reason, and so doesn't call `changed` a
    // second time.
    if ((wasHandled || response.status === CONFLICT) && isSame()) changed()
    if (wasHandled) return '没有办成：这一行刚有人处理过，请看最新状态'
    return response.ok ? null : writeFailureText(response, failureText(response))
  }

  async function run(send: () => Promise<ApiResult>, message: string) {
    const isSame = samePerson(who)
    const failure = await write(send)
    if (!isSame()) return
    if (failure) return toast.error(failure)
    toast.success(message)
    changed()
  }

  // Only prepares the dialog. `send` runs when the form is saved, with the fields as they are
  // then, and goes through `write`, so read-only mode and rows that were already handled are
  // treated as in `run`.
  function open(
    work: RowWork | TaskWork,
    subject: string,
    send: (fields: WorkFields) => Promise<ApiResult>,
    { rules = null, people = null }: Partial<Pick<WorkDialog, 'rules' | 'people'>> = {},
  ) {
    const form = createForm<WorkFields>(
      { note: '', rule: {}, person: null },
      {
        who,
        toast,
        async save(fields): Promise<string | Refusal<WorkFields> | null> {
          if (people && fields.person === null)
            return { text: '先选一个负责人', fields: ['person'] }
          // Without rules this is null and the request goes out. Otherwise a conflict between the
          // rules comes before a refusal of the fields, and either one stops the save before
          // anything is sent.
          const refusal = rules && (rules.conflict || rules.refusal(fields))
          return refusal || write(() => send(fields))
        },
        done() {
          toast.success(WORK_TEXTS[work].message)
          changed()
        },
      },
    )
    state.dialog = { work, subject, form, rules, people }
  }

  const noteOf = ({ note }: WorkFields) => note.trim()

  // Takes one of three routes. If no pending task needs its own result, one dialog covers them
  // all. A single pending task that needs one opens by itself. With two pending tasks of which one
  // needs its own result, nothing is opened and the user is sent to the task tab, as one shared
  // note can't answer for both.
  function handle(row: ThemeRow): void {
    const pending = themePendingTasks([row])
    const [only, ...others] = pending
    if (pending.some(needsOwnResult)) {
      // `only` is merely the first pending task until `others` is known to be empty.
      if (only && others.length === 0) return void openTask(only)
      showTasks()
      return toast.info('请在处理任务里逐项办理，每个客户分别填写')
    }
    const rules = createRuleFilling(
      todos,
      pending.map(({ ruleId }) => ruleId),
    )
    // Not awaited, so the dialog opens at once and the rules arrive while it is showing.
    void rules.read()
    // The ids are fixed when the dialog opens, so a reload in the meantime doesn't change which
    // tasks the result is sent for.
    const tasks = pending.map(({ id }) => id)
    open(
      'handle',
      themeRowTitle(row),
      (fields) =>
        themes.handle(list.id, tasks, { result: noteOf(fields), ...rules.body(fields) }, view),
      { rules },
    )
  }

  /** Loads a task and opens its dialog: for this row if the task has rows, otherwise for `kind`. */
  async function openTask({ todoId, rowKey }: ThemeTask, kind: 'report' | 'submit' = 'report') {
    if (todoId === null) return toast.error(UNLINKED)
    // The kind is part of the key, so `report` and `submit` of the same task count as different
    // loads.
    const key = `${kind} ${todoId} ${rowKey}`
    // A second click on the task that is already loading is ignored, whereas another task takes
    // over the turn.
    if (readOnly() || state.fetching === key) return
    const mine = turn.next()
    const isSame = samePerson(who)
    state.fetching = key
    const response = await todos.get(todoId, { include_shop_names: true })
    // This has to come before `fetching` is cleared. If A is opened and then B, the reply for A
    // returns here and leaves the key of B in place, so B still counts as loading.
    if (!turn.isCurrent(mine)) return
    state.fetching = ''
    // Checked again because both can change during the request. `fetching` is already cleared, so
    // returning here doesn't block the next attempt.
    if (!isSame() || readOnly()) return
    const task = response.ok ? taskOf(response.data) : null
    if (task === null) return toast.error(loadErrorText(response))
    if (!task.hasRows) return actions.open(kind, task)
    // The task may hold many rows, but the dialog gets only the one with this key. The row can be
    // gone from the fresh copy, which ends in an error message.
    const row = task.rows.find((each) => each.rowKey === rowKey)
    if (row) actions.open('handle', task, { rows: [row] })
    else toast.error('没有取到这一项的办理行，请刷新重试')
  }

  // Submitting a task that needs its own result goes through `openTask`, which loads the task
  // first. The other cases use the dialog from `open`: `assign` asks for a person, the rest for a
  // note.
  function workOn(task: ThemeTask, work: TaskWork) {
    const { todoId } = task
    if (todoId === null) return toast.error(UNLINKED)
    if (work === 'submit' && needsOwnResult(task)) return openTask(task, work)
    // With id 12 and action `Call` this gives `T-12 · Call`; an empty action leaves just `T-12`.
    const subject = [`T-${todoId}`, task.action].filter(Boolean).join(' · ')
    if (work === 'assign')
      return open(
        work,
        subject,
        ({ person }) => themes.assign(list.id, [task.id], Number(person)),
        {
          people: createColleagues(todos, undefined, list.companyId),
        },
      )
    open(work, subject, (fields) => {
      const note = noteOf(fields)
      if (work === 'submit') return todos.submit(todoId, { note })
      return todos[work](todoId, { reason: note, reason_code: 'other' })
    })
  }

  function askAi(task: ThemeTask, row: ThemeRow) {
    const { todoId } = task
    if (todoId === null) return toast.error(UNLINKED)
    // The task's own evidence comes first. A summary of only spaces is trimmed to nothing, so the
    // row's first piece of evidence is used instead.
    const evidence = task.evidenceSummary.trim() || (row.evidence[0] ?? '').trim()
    if (!evidence) return toast.info('这一项还没有可带的凭证；回报时填了凭证再带证据问')
    const ref = taskRefOf({
      id: todoId,
      title: task.action || list.label || `T-${todoId}`,
      shopCode: task.shopCode,
      companyId: list.companyId,
    })
    askAiAbout(withTaskEvidence(ref, evidence))
  }

  return Object.freeze({
    state,
    actions,
    handle,
    skip: (row: ThemeRow) =>
      open('skip', themeRowTitle(row), (fields) =>
        themes.skip(list.id, row.id, noteOf(fields), view),
      ),
    async confirmList() {
      // `run` doesn't guard against repeated clicks, so this flag keeps a second confirmation from
      // starting while the first is pending.
      if (state.isConfirming) return
      state.isConfirming = true
      await run(() => themes.confirm(list.id, view), '已整批确认')
      state.isConfirming = false
    },
    // Needs no input, so it goes straight through `run` without a dialog.
    claim: ({ todoId }: ThemeTask) =>
      todoId === null ? toast.error(UNLINKED) : run(() => todos.claim(todoId), '已接单'),
    openTask,
    workOn,
    askAi,
  })
}
export type RowWorkModel = ReturnType<typeof createRowWork>
