/** The actions of the task drawer. Some run at once, others ask for a note or an owner first. */
import { shallowReactive } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { createColleagues } from '../../tasks/shared/colleagues'
import type { Colleagues } from '../../tasks/shared/colleagues'
import { taskOf } from '../../tasks/shared/task'
import type { Task } from '../../tasks/shared/task'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { isDropRequest } from '../supervision/board'
import { createOwnerCheck } from '../supervision/new_owner'
import { isOutdated, whyFailed } from '../supervision/team_texts'
import { waitsForApproval } from './team_task'
import type { TeamAction } from './team_task'

type DirectAction = 'nudge' | 'accept' | 'approve' | 'claim' | 'resume' | 'reopen'
const DIRECT_ACTIONS: Readonly<Record<DirectAction, readonly [failed: string, done: string]>> = {
  nudge: ['催办没成功', '已催办'],
  accept: ['验收没成功', '已验收通过'],
  approve: ['拍板没成功', '已拍板'],
  claim: ['接单没成功', '已接单'],
  resume: ['继续处理没成功', '已继续处理'],
  reopen: ['重开没成功', '已重开'],
}

/**
 * Whatever isn't direct needs a dialog. A new `TeamAction` thus has to be listed above or given
 * texts below, or the types don't match.
 */
type DialogAction = Exclude<TeamAction, DirectAction>
interface Texts {
  readonly title: string
  readonly hint: string
  /** The message if the note is missing; empty if the note is optional. */
  readonly needed: string
  readonly done: string
}
const REASON = '写清原因或处理结果'
const DIALOG_TEXTS: Readonly<Record<DialogAction, Texts>> = {
  assign: { title: '派给谁', hint: '', needed: '', done: '已改派' },
  reject: { title: '退回，写原因', hint: REASON, needed: '写清退回原因', done: '已退回' },
  block: { title: '卡住了，写原因', hint: REASON, needed: '写清原因', done: '已记下卡住原因' },
  drop: { title: '申请不做，写原因', hint: REASON, needed: '写清原因', done: '已申请不做' },
  report: { title: '回报进展', hint: '做了哪些、结果怎样', needed: '', done: '已回报进展' },
  submit: { title: '提交验收', hint: '做了什么，提交老板验收', needed: '', done: '已提交验收' },
}

export const NOTE_MAX = 400

interface WorkFields {
  note: string
  /**
   * Only used by `assign`; null until an owner has been picked.
   */
  person: number | null
}

export interface TeamWork {
  /** The title of the task. */
  readonly subject: string
  readonly texts: Texts
  /**
   * The people to choose from when assigning, null for the other actions.
   */
  readonly people: Colleagues | null
  readonly form: ReturnType<typeof createForm<WorkFields>>
}

export interface TeamTaskDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly todos: TodoApi
  readonly readOnly: () => boolean
  /** Whether the owner asks to drop the task. If undefined, the task's own data decide. */
  readonly dropRequest: boolean | undefined
  /** Called when the lists have to reload. */
  readonly changed: () => void
}

/**
 * Loads one task and runs the actions on it. `act` is the only entry: it sends direct actions
 * through `runDirectly` and puts the others into `state.work` as a form, which sends on saving.
 */
export function createTeamTask(id: number, deps: TeamTaskDeps) {
  const { todos, readOnly, dropRequest, changed, toast, who } = deps
  const task = createLoad({
    async ask() {
      const response = await todos.get(id, { include_shop_names: true })
      return readResponse(response, taskOf, whyFailed('任务详情没有取到'))
    },
  })
  const state = shallowReactive({ work: null as TeamWork | null })
  /** Actions that are being sent, or whose result hasn't been loaded yet. */
  const busy = shallowReactive(new Set<TeamAction>())
  // Covers only the request of a direct action and blocks all other actions meanwhile. `busy`
  // lasts longer, through the reload, but blocks only its own action.
  let isSending = false

  /** Sends a direct action and reports its result. Returns whether it succeeded. */
  async function sendDirectly(action: DirectAction, shown: Task) {
    // Taken before the request. If another person is signed in when the response arrives, the
    // result is dropped without a message, and `runDirectly` skips the reload.
    const isSame = samePerson(who)
    const [failed, done] = DIRECT_ACTIONS[action]
    const response = await todos[action](id)
    if (!isSame()) return false
    // An outdated response means the lists are stale even though the action failed, so they reload
    // in addition to the error below.
    if (isOutdated(response)) changed()
    if (response.ok) {
      // Accepting a request to drop a task means agreeing not to do it, so the message differs. An
      // explicit `dropRequest` of false wins over the task's data, as `??` only replaces null and
      // undefined.
      const agrees = action === 'accept' && (dropRequest ?? isDropRequest(shown))
      toast.success(agrees ? '已同意不做' : done)
      changed()
    } else toast.error(writeFailureText(response, whyFailed(failed)(response), shown.title))
    return response.ok
  }

  async function runDirectly(action: DirectAction, shown: Task) {
    busy.add(action)
    isSending = true
    const isDone = await sendDirectly(action, shown)
    // Cleared before the reload, so that other actions work again while the task is being fetched.
    isSending = false
    // Until the task has reloaded, its buttons offer the same action again.
    if (isDone) await task.load()
    busy.delete(action)
  }

  function send(action: DialogAction, { note, person }: WorkFields): Promise<ApiResult> {
    const text = note.trim()
    if (action === 'assign') return todos.assign(id, { owner_id: person, note: text })
    if (action === 'reject') return todos.reject(id, text)
    if (action === 'report') return todos.report(id, { note: text, evidence: '' })
    if (action === 'submit') return todos.submit(id, { note: text })
    return todos[action](id, { reason: text, reason_code: 'other' })
  }

  // Builds the dialog from the task as shown at the click. The title, texts and owner check keep
  // these values even if the task reloads while the dialog is open.
  function openDialog(action: DialogAction, shown: Task) {
    const isFirst = shown.ownerName === ''
    const own = DIALOG_TEXTS[action]
    // While an approval is pending, rejecting is offered as 不同意, so the dialog takes that title
    // too. The request stays the same.
    const isRefusal = action === 'reject' && waitsForApproval(shown)
    // Later entries win, and spreading false adds nothing. Assigning a task without an owner thus
    // reports 已派单, while replacing an owner keeps 已改派.
    const texts = {
      ...own,
      ...(isRefusal && { title: '不同意，写原因' }),
      ...(action === 'assign' && isFirst && { done: '已派单' }),
    }
    // Given the owner name that the user saw; the check itself runs on saving, just before the
    // task is assigned.
    const checkOwner = createOwnerCheck(todos, id, shown.ownerName)
    const form = createForm<WorkFields>(
      { note: '', person: null },
      {
        who,
        toast,
        // The form's own checks come first, so an incomplete form is refused without waiting for
        // the owner check. Null means there is no error.
        async save(fields, { isSame }): Promise<string | Refusal<WorkFields> | null> {
          if (action === 'assign' && fields.person === null)
            return { text: '先选一个负责人', fields: ['person'] }
          if (own.needed && fields.note.trim() === '') return { text: own.needed, fields: ['note'] }
          const ownerWarning = action === 'assign' ? await checkOwner() : null
          // A warning stops the assignment before anything is sent, and the lists reload because
          // they may be out of date.
          if (ownerWarning !== null) {
            changed()
            return ownerWarning
          }
          // The owner check has waited, so the person may have changed. Without this test the
          // action would be sent in the name of someone else.
          if (!isSame()) return null
          const response = await send(action, fields)
          if (isOutdated(response)) changed()
          const failed = whyFailed(action === 'assign' ? '派单没成功' : '办理没成功')
          return response.ok ? null : writeFailureText(response, failed(response))
        },
        done() {
          toast.success(texts.done)
          changed()
        },
      },
    )
    state.work = {
      subject: shown.title,
      texts,
      form,
      people: action === 'assign' ? createColleagues(todos, id) : null,
    }
  }

  return Object.freeze({
    dropRequest,
    task,
    state,
    busy,
    // Ignores clicks before the task has loaded, during a direct request, or while the same action
    // is still busy. These cases give no message; read-only mode does.
    act(action: TeamAction) {
      const shown = task.state.data
      if (shown === null || isSending || busy.has(action)) return
      if (readOnly()) return toast.error('只读视角，不能办理')
      // Being a key of `DIRECT_ACTIONS` is what justifies both casts. The promise isn't awaited,
      // as `runDirectly` reports its result itself.
      if (action in DIRECT_ACTIONS) return void runDirectly(action as DirectAction, shown)
      openDialog(action as DialogAction, shown)
    },
  })
}
