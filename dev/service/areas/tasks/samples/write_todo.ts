/** Creates sample tasks, with or without rows. */
import { addDays } from '../../../../../src/core/tools/days'
import { pickShop } from '../../../data/companies'
import type { Company } from '../../../data/companies'
import { createFiller } from '../../../data/filler'
import type { Random } from '../../../data/random'
import { colleagueOf } from '../../../data/staff'
import type { Colleague } from '../../../data/staff'
import { dayOf, momentOf } from '../../../time'
import type { Todo } from '../todo'
import { cellsOf, newRow, newTodo } from './blank'
import type { RowKind } from './row_kinds'
import { playHistory } from './task_histories'
import type { TaskHistory } from './task_histories'
import type { TodoKind } from './todo_kinds'

export interface Sample {
  readonly id: number
  readonly now: number
  readonly company: Company
  readonly random: Random
}

/** Creates a task of this kind and carries out the steps of its history. */
export function todoOfKind(
  { id, now, company, random }: Sample,
  kind: TodoKind,
  history: TaskHistory,
  ago: number,
  worker: Colleague,
) {
  const shop = pickShop(random, company)
  const fill = createFiller(random, company, shop)
  const boss = colleagueOf('branch_boss', company.id)
  // Due dates count from the day of creation, not from today, so that some open tasks are late. A
  // task created 9 days ago with 3 days to finish is 6 days overdue.
  const day = addDays(dayOf(now), -ago)
  const todo = newTodo({
    id,
    title: fill(kind.title),
    detail: fill(kind.detail),
    module: kind.module,
    tier: kind.tier ?? (random.happens(0.3) ? 'must' : 'week'),
    source: kind.source,
    ai: kind.ai,
    asks: kind.asks,
    confirmed: kind.confirmed,
    company: company.id,
    shop,
    customer: kind.customer ? fill('{customer}') : null,
    due: kind.tier === 'info' ? null : addDays(day, random.integer(3, 14)),
    createdAt: momentOf(day, '06:30'),
    createdBy: kind.source === 'oa' && random.happens(0.3) ? colleagueOf('hq', 'HQ') : boss,
    unapproved: history === 'waiting',
  })
  // Runs last because it changes the finished task: it sets the owner and takes steps from
  // `createdAt` onwards.
  playHistory(todo, history, { random, worker, boss, result: fill(kind.result), now })
  return todo
}

/** Creates a task with a row for each product, and its subtasks. */
export function todosWithRows({ id, now, company, random }: Sample, kind: RowKind): Todo[] {
  // Each row gets a filler of its own, so that products and numbers can differ between rows. The
  // keys, such as `peer_rise-1`, have to be unique within the task, because rowsOf finds rows by
  // them.
  const rows = Array.from({ length: random.integer(6, 14) }, (_, at) =>
    newRow({
      key: `${kind.key}-${String(at + 1)}`,
      columns: cellsOf(kind.columns, createFiller(random, company, null)),
      rule: kind.key,
      action: kind.action,
    }),
  )
  const day = dayOf(now)
  const owner =
    kind.owner === 'branch_boss'
      ? colleagueOf('branch_boss', company.id)
      : colleagueOf('operator', company.id)
  // Shared by the task and its subtasks, so that they have the same owner, creator and dates. No
  // history is played for them: they have an owner but stay `open`.
  const about = {
    company: company.id,
    createdAt: momentOf(day, '06:30'),
    createdBy: colleagueOf('branch_boss', company.id),
    due: addDays(day, 2),
    owner,
  }
  const todo = newTodo({
    ...about,
    id,
    title: `${kind.label}：${company.name}今天有 ${String(rows.length)} 行要办`,
    detail: `看到：数据日跑查出 ${String(rows.length)} 行。\n怎么做：${kind.steps}`,
    module: kind.label,
    tier: 'must',
    source: 'biz',
    category: kind.category,
    rows,
  })
  // The ids follow the parent's. writeTodos leaves ten per kind of rows, which is enough for nine
  // subtasks.
  const children = kind.children.map((title, at) =>
    newTodo({ ...about, id: id + 1 + at, title, parent: id }),
  )
  return [todo, ...children]
}
