import { addDays, weekdayOf } from '../../../../src/core/tools/days'
import { createPerViewer, personKey, viewerOf } from '../../calls'
import type { Viewer } from '../../calls'
import { PEOPLE } from '../../data/people'
import { createRandom, seedOf } from '../../data/random'
import type { Colleague } from '../../data/staff'
import { dayOf, HOUR, momentOf, stamp } from '../../time'
import type { Draft } from '../messages/history'
import type { Inbox } from '../messages/inbox'
import { COLLEAGUE_PLANS } from './day_samples'
import { PLANS } from './plan_samples'

export interface PlanItem {
  readonly id: number
  readonly title: string
  readonly description: string
  readonly priority: string
  readonly category: string
  readonly source: string
  /** The person who assigned the item to its owner; null for other items. */
  readonly assigned_by: Colleague | null
  plan_date: string
  planned_time: string | null
  end_time: string | null
  status: string
  postpone_count: number
  completed_at: string | null
  /** The recurring rule that created the item. */
  readonly recurring_id: number | null
  /** The task that the item was planned for. */
  readonly todo_id: number | null
  /** The row of a daily list that the item was planned for. */
  readonly theme_row_id: number | null
}

/** Reminds a person of a plan item at its time. */
interface Reminder {
  readonly id: number
  readonly task: PlanItem
  at: number
  status: 'pending' | 'sent' | 'responded' | 'cancelled'
  snoozes: number
  message: number | null
}

export interface PlanStore {
  readonly viewer: Viewer
  readonly tasks: PlanItem[]
  readonly reminders: Reminder[]
}

const draftOf = ({ task }: Reminder): Draft => ({
  category: 'task_due',
  group: 'work',
  domain: 'work',
  audience: 'ops',
  source: 'plan',
  source_name: '工作计划',
  level: 'normal',
  priority: task.priority as Draft['priority'],
  title: task.title,
  body: task.description || `日程时间 ${task.planned_time ?? '未定'}。`,
  link: '/plan',
  company_id: '*',
  company_name: null,
  shop_code: null,
  shop_name: null,
  read_aloud: true,
  responsible_names: [],
})

/** Stores everybody's plan items, and sends a reminder to the inbox when an item's time comes. */
export function createPlanStores(now: () => number, inbox: Inbox, calendar = true) {
  let lastId = 700
  const nextId = () => (lastId += 1)

  /**
   * Cancels an item's waiting reminder and schedules a new one. An item that isn't open, has no
   * time or was due over an hour ago gets no new reminder.
   */
  function schedule({ reminders }: PlanStore, task: PlanItem) {
    for (const old of reminders)
      if (old.task === task && old.status === 'pending') old.status = 'cancelled'
    if (task.status !== 'pending' || task.planned_time === null) return
    const at = momentOf(task.plan_date, task.planned_time)
    if (at > now() - HOUR)
      reminders.push({ id: nextId(), task, at, status: 'pending', snoozes: 0, message: null })
  }

  function add(
    store: PlanStore,
    fields: Pick<PlanItem, 'title' | 'plan_date'> & Partial<PlanItem>,
  ) {
    const task: PlanItem = {
      id: nextId(),
      description: '',
      priority: 'medium',
      category: '',
      source: 'manual',
      assigned_by: null,
      planned_time: null,
      end_time: null,
      status: 'pending',
      postpone_count: 0,
      completed_at: null,
      recurring_id: null,
      todo_id: null,
      theme_row_id: null,
      ...fields,
    }
    store.tasks.push(task)
    schedule(store, task)
    return task
  }

  /**
   * Adds a colleague's sample items. Some people plan more than others, and some complete less.
   */
  function fillWeek(store: PlanStore) {
    const random = createRandom(seedOf(`${store.viewer.self.name}计划`))
    const care = random.integer(6, 10) / 10
    const busy = random.integer(1, 3)
    for (let days = -8; days <= 5; days += 1) {
      const plan_date = addDays(dayOf(now()), days)
      if (weekdayOf(plan_date) === 0) continue
      const planned = new Set(Array.from({ length: busy }, () => random.pick(COLLEAGUE_PLANS)))
      for (const [title, planned_time, end_time, priority, category] of planned) {
        const isDone =
          random.happens(care) && (days < 0 || (days === 0 && planned_time === '09:00'))
        const times = { planned_time, end_time, plan_date }
        const status = isDone ? 'completed' : 'pending'
        const completed_at = isDone ? stamp(momentOf(plan_date, '18:00')) : null
        add(store, { title, priority, category, ...times, status, completed_at })
      }
    }
  }

  const storeOf = createPerViewer((viewer) => {
    const store: PlanStore = { viewer, tasks: [], reminders: [] }
    const today = dayOf(now())
    if (!PEOPLE.some(({ id }) => id === viewer.self.id)) {
      fillWeek(store)
      return store
    }
    const rows = viewer.role ? PLANS[viewer.role] : []
    for (const [days, planned_time, priority, title, description = '', more] of rows) {
      const plan_date = addDays(today, days)
      add(store, { title, description, priority, planned_time, plan_date, ...more })
    }
    return store
  }, personKey)

  /** Sends the reminders that are due. */
  function settle(viewer: Viewer) {
    if (!calendar) return
    for (const reminder of storeOf(viewer).reminders) {
      if (reminder.status !== 'pending' || reminder.at > now()) continue
      reminder.status = 'sent'
      reminder.message = inbox.deliver(draftOf(reminder), { to: viewer.key })
    }
  }

  for (const { role, company } of PEOPLE) storeOf(viewerOf(role, company))

  return Object.freeze({ storeOf, add, schedule, settle })
}

export type PlanStores = ReturnType<typeof createPlanStores>
