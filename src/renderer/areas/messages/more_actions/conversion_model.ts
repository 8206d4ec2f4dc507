/*
 * Turns a message into a plan item or a to-do in two steps: create the item, then mark the message
 * as done. `createConversion` prefills a form from the message, and `save` checks the fields,
 * sends the request for the chosen kind and remembers that it succeeded. The steps can fail
 * separately, so a second save must not create the item again. The toast, the usage event and
 * `onDone` come only after both steps.
 */
import { isClock } from '../../../../core/tools/clocks'
import { idOf, isObj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { asReason } from '../../../base/requests/status_text'
import { todoAction } from '../../../base/requests/usage'
import type { UsageEvent } from '../../../base/requests/usage'
import { writeFailureText } from '../../../base/requests/write_failure'
import type { ShowToast } from '../../../base/toasts'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import type { planApi } from '../../plans/shared/plan_api'
import type { todoApi } from '../../tasks/shared/todo_api'
import type { Msg } from '../records/message'
import type { HubApi } from '../shared/hub_api'

export const TITLE_MAX = 200
export const NOTE_MAX = 4000

/** The note for the new task: the message's origin and link, then its text. */
export function noteOf({ id, company, shop, link, body }: Msg): string {
  // Empty parts are dropped, so a message without a shop gives just the company, with no
  // separator.
  const origin = [company, shop].filter(Boolean).join(' · ')
  // The body comes last, so a note that is too long loses the end of the body before its origin
  // and links.
  return [
    `来自消息 #${id}：${origin}`,
    `原消息：/inbox?message_id=${id}`,
    ...(link ? [`来源链接：${link}`] : []),
    body,
  ]
    .join('\n')
    .slice(0, NOTE_MAX)
}

export interface ConversionDeps {
  readonly hub: Pick<HubApi, 'markDone'>
  readonly plan: Pick<typeof planApi, 'createTask'>
  readonly todo: Pick<typeof todoApi, 'create'>
  readonly today: string
  /** Whether the person can open the task details (任务详情). */
  readonly canOpenTask: () => boolean
  readonly toast: ShowToast
  /**
   * Used for to-dos only; a plan item reports no event here.
   */
  readonly track: (event: UsageEvent) => void
  /** Called once the item has been created and the message marked as done. */
  readonly onDone: () => void
  readonly who?: () => unknown
}

/** The form that turns a message into a plan item (日程) or a to-do (待办). */
export function createConversion(message: Msg, deps: ConversionDeps) {
  const { hub, plan, todo, toast } = deps
  // `time` starts empty, so a plan item can't be saved until the user enters one. The cast on
  // `kind` matters because `Fields` is derived from this object.
  const start = {
    kind: 'task' as 'task' | 'todo',
    title: message.title.slice(0, TITLE_MAX),
    note: noteOf(message),
    day: deps.today,
    time: '',
  }
  type Fields = typeof start

  // Returns the first problem only, in the order title, date, time. A to-do has no start time, so
  // its `time` isn't checked.
  function refusalOf({ kind, title, day, time }: Fields): Refusal<Fields> | null {
    if (!title.trim()) return { text: '写一个标题', fields: ['title'] }
    if (!day) return { text: '请选择日期', fields: ['day'] }
    if (kind === 'task' && !isClock(time)) return { text: '请填写开始时间', fields: ['time'] }
    return null
  }

  const create = ({ kind, title, note, day, time }: Fields): Promise<ApiResult> =>
    kind === 'task'
      ? plan.createTask({
          title: title.trim(),
          description: note,
          priority: message.urgent ? 'high' : 'medium',
          category: '',
          plan_date: day,
          planned_time: time,
        })
      : todo.create({
          title: title.trim(),
          detail: note,
          urgency: message.urgent ? 'urgent' : 'normal',
          due_date: day,
        })

  /** True once the item has been created. Saving again then only marks the message as done. */
  let created = false
  // Kept outside `save`, so that a retry that skips the creation can still name the to-do. Null if
  // the response holds no id; the toast then says just 待办.
  let number: number | null = null

  return createForm(start, {
    async save(fields, { isSame, lock }) {
      if (!created) {
        const refusal = refusalOf(fields)
        if (refusal) return refusal
        const response = await create(fields)
        if (!response.ok) return writeFailureText(response, response.error || '没转成，请再试一次')
        // If another person has signed in meanwhile, the message isn't marked as done and
        // `created` stays false.
        if (!isSame()) return null
        created = true
        number = isObj(response.data) ? idOf(response.data.id) : null
        // From here on the item exists, so changes to the fields would no longer reach it.
        lock()
      }
      const { ok, data, error } = await hub.markDone(message.id)
      // A successful status isn't enough: the response must carry `done_at`. An empty object `{}`
      // leads to the text below with 请重试 as the reason.
      if (ok && isObj(data) && (data.done_at ?? null) !== null) return null
      const why = asReason(error || '请重试')
      return `日程/待办已创建，原消息未标为已处理：${why}；再次确定只重试消息状态`
    },
    // With `number` 4711 and access to the task details, a to-do gives 已转成待办 T-4711，在「任务详情」里看. A
    // plan item names its day instead.
    done({ kind, day }) {
      if (kind === 'todo') deps.track(todoAction('create'))
      const name = number === null ? '待办' : `待办 T-${number}`
      const place = deps.canOpenTask() ? '，在「任务详情」里看' : ''
      toast.success(kind === 'task' ? `已转进工作计划：${day} 的日程` : `已转成${name}${place}`)
      deps.onDone()
    },
    toast,
    who: deps.who,
  })
}

export type Conversion = ReturnType<typeof createConversion>
