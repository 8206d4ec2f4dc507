import type { Area } from '../../area'
import { viewerOf } from '../../calls'
import type { Viewer } from '../../calls'
import { companyName, COMPANIES } from '../../data/companies'
import { colleagueOf, personOf } from '../../data/staff'
import { area as messages } from '../messages/area'
import type { Draft } from '../messages/history'
import { area as tasks } from '../tasks/area'
import type { Todo } from '../tasks/todo'
import type { Step } from '../tasks/todo_store'

/** Reminders to the task's owner: the text for each step that sends one. */
const TO_OWNER: Readonly<Record<string, string>> = {
  assign: '派给你一件事',
  nudge: '催你办',
  reject: '退回了',
}
/** Reminders to the company's boss: the text for each step that sends one. */
const TO_BOSS: Readonly<Record<string, string>> = { submit: '办完了，等你验收', drop: '申请不办' }

/**
 * The task's owner as a viewer, or null. Colleagues with the same role share an inbox, so only the
 * first of them is reminded.
 */
function ownerViewer({ owner, company }: Todo): Viewer | null {
  const role = personOf(owner?.name)?.role ?? null
  return role && colleagueOf(role, company).id === owner?.id ? viewerOf(role, company) : null
}

const draftOf = (todo: Todo, category: string, title: string, body: string): Draft => ({
  category,
  group: 'work',
  domain: 'work',
  audience: 'ops',
  source: 'system',
  source_name: 'OA',
  level: 'normal',
  priority: 'medium',
  title,
  body,
  link: `/plan/todo/${String(todo.id)}`,
  company_id: todo.company,
  company_name: companyName(todo.company),
  shop_code: todo.shop?.code ?? null,
  shop_name: todo.shop?.name ?? null,
  read_aloud: false,
  responsible_names: todo.owner ? [todo.owner.name] : [],
})

const LATE_MAX = 6

/**
 * Reminds people of each other's steps on a task. A reminder is marked as read when its recipient
 * takes a step on the task.
 */
export const area: Area = ({ use }) => {
  const { inbox } = use(messages)
  const { todos } = use(tasks)
  const sent = new Map<number, { readonly to: Viewer; readonly id: number }[]>()

  function remind(to: Viewer, { todo, by, note }: Step, what: string) {
    const draft = draftOf(todo, 'todo_assigned', `${by.name}${what}：${todo.title}`, note)
    const id = inbox.deliver(draft, { to: to.key })
    sent.set(todo.id, [...(sent.get(todo.id) ?? []), { to, id }])
  }

  // Sample reminders to the bosses about overdue tasks, already marked as read.
  for (const { id } of COMPANIES) {
    const boss = viewerOf('branch_boss', id)
    const late = todos.open(boss).filter((todo) => todo.owner && todos.lateBy(todo) > 0)
    for (const todo of late.slice(0, LATE_MAX)) {
      const title = `${todo.owner?.name ?? ''}没按时办：${todo.title}`
      const draft = draftOf(todo, 'task_overdue', title, todo.detail)
      inbox.deliver(
        { ...draft, audience: 'boss' },
        { unread: false, extra: { related_todo_id: todo.id } },
      )
    }
  }

  todos.onStep((step) => {
    const { todo, by, action } = step
    for (const { to, id } of sent.get(todo.id) ?? []) if (to.self.id === by.id) inbox.read(to, id)
    const [owner, boss] = [ownerViewer(todo), viewerOf('branch_boss', todo.company)]
    const [toOwner, toBoss] = [TO_OWNER[action], TO_BOSS[action]]
    if (toOwner && owner && owner.self.id !== by.id) remind(owner, step, toOwner)
    if (toBoss && boss.self.id !== by.id) remind(boss, step, toBoss)
  })

  return { routes: {} }
}
