import { shallowReactive } from 'vue'
import { isClock } from '../../../../core/tools/clocks'
import { isObj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { todoAction } from '../../../base/requests/usage'
import type { UsageEvent } from '../../../base/requests/usage'
import { samePerson } from '../../../base/same_person'
import type { ShowToast } from '../../../base/toasts'
import type { planApi } from '../../plans/shared/plan_api'
import type { todoApi } from '../../tasks/shared/todo_api'
import type { HubApi } from '../shared/hub_api'
import type { Msg } from '../shared/message'

export const TITLE_MAX = 200
export const NOTE_MAX = 4000

/** Where the work comes from, then what the message says. */
export function noteOf({ id, company, shop, link, body }: Msg): string {
  const origin = [company, shop].filter(Boolean).join(' · ')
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
  readonly toast: ShowToast
  readonly track: (event: UsageEvent) => void
  /** The work exists and the message counts as done. */
  readonly onDone: () => void
  readonly who?: () => unknown
}

/** Makes one message into an item of the person's plan, or into a to-do. One opening, one of these. */
export function createConversion(message: Msg, deps: ConversionDeps) {
  const { hub, plan, todo, toast } = deps
  const state = shallowReactive({
    kind: 'task' as 'task' | 'todo',
    title: message.title.slice(0, TITLE_MAX),
    note: noteOf(message),
    day: deps.today,
    time: '',
    busy: false,
    /** The work exists; only the message still waits to be marked. */
    converted: false,
  })

  const missing = () => {
    if (!state.title.trim()) return '写一个标题'
    if (!state.day) return '请选择日期'
    const needsTime = state.kind === 'task' && !state.converted
    return needsTime && !isClock(state.time) ? '请填写开始时间' : null
  }

  const create = (): Promise<ApiResult> =>
    state.kind === 'task'
      ? plan.createTask({
          title: state.title.trim(),
          description: state.note,
          priority: message.urgent ? 'high' : 'medium',
          category: '',
          plan_date: state.day,
          planned_time: state.time,
        })
      : todo.create({
          title: state.title.trim(),
          detail: state.note,
          urgency: message.urgent ? 'urgent' : 'normal',
          due_date: state.day,
        })

  /** Answers whether everything is done. After a half success only the other half is tried again. */
  async function convert(isSame: () => boolean): Promise<boolean> {
    if (!state.converted) {
      const created = await create()
      if (!isSame()) return false
      if (!created.ok) {
        toast.error(created.error || '没转成，请再试一次')
        return false
      }
      state.converted = true
    }
    const { ok, data, error } = await hub.markDone(message.id)
    if (!isSame()) return false
    if (ok && isObj(data) && (data.done_at ?? null) !== null) return true
    toast.error(`日程/待办已创建，原消息未标为已处理：${error || '请重试'}；再次确定只重试消息状态`)
    return false
  }

  async function save() {
    if (state.busy) return
    const problem = missing()
    if (problem) {
      toast.info(problem)
      return
    }
    state.busy = true
    const isDone = await convert(samePerson(deps.who))
    state.busy = false
    if (!isDone) return
    if (state.kind === 'todo') deps.track(todoAction('create'))
    toast.success(
      state.kind === 'task' ? `已转进工作计划：${state.day} 的日程` : '已转成你的待办，在计划里看',
    )
    deps.onDone()
  }

  return Object.freeze({ state, save })
}

export type Conversion = ReturnType<typeof createConversion>
