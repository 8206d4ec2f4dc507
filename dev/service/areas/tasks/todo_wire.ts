/** Formats tasks for a response. */
import { daysBetween } from '../../../../src/core/tools/days'
import { companyName, COMPANIES } from '../../data/companies'
import { seedOf } from '../../data/random'
import { dayOf, stamp } from '../../time'
import { programCheck } from './program_check'
import { isEnded } from './todo'
import type { Todo, TodoRow } from './todo'
import { STATUS_LABELS } from './todo_steps'

const SOURCES = { oa: '办公', chat: 'AI经营助手', biz: '经营' }
const CLOSED = {
  done: '完成',
  accept: '验收通过',
  drop: '不做',
  source: '来源系统关闭',
  system: '系统自动关闭',
}

/**
 * Searches the shops of all companies, and gives null for a code that none of them has.
 */
const shopName = (code: unknown) =>
  COMPANIES.flatMap(({ shops }) => shops).find((shop) => shop.code === code)?.name ?? null

const time = (at: number | null) => (at === null ? null : stamp(at))

/**
 * Whole days past the due date. Due on the 2nd and seen on the 5th gives 3; a due date still ahead
 * would give a negative number and is raised to 0. Ended tasks and tasks without a due date are
 * not late.
 */
export const lateBy = (todo: Todo, now: number) =>
  isEnded(todo) || todo.due === null ? 0 : Math.max(0, daysBetween(todo.due, dayOf(now)) ?? 0)

/** The customer's id, which is the same in all companies. */
const customerId = (name: string | null) => (name === null ? null : seedOf(name) % 100_000)

export interface Rights {
  readonly now: number
  readonly isMine: boolean
  readonly actions: readonly string[]
}

const countRows = ({ rows }: Todo, status: string) =>
  rows.filter((row) => row.status === status).length

/** The task's stage on the supervision screens. */
export function stageOf({ status, owner, trail }: Todo) {
  // An open task can already have an owner, for instance after it was reassigned. It then waits to
  // be claimed and doesn't count as part of the pool.
  if (status === 'open')
    return owner
      ? { stage: 'new', stage_label: '待接单' }
      : { stage: 'pool', stage_label: '待分配' }
  if (status !== 'in_progress') return { stage: status, stage_label: STATUS_LABELS[status] }
  // Only the latest entry of the trail counts. Once the owner reports on a returned task, that
  // report is the last entry and the stage changes from `rejected` to `doing`.
  return trail.at(-1)?.action === 'reject'
    ? { stage: 'rejected', stage_label: '退回重做' }
    : { stage: 'doing', stage_label: STATUS_LABELS[status] }
}

/** A task, as lists show it. */
export function todoWire(todo: Todo, { now, isMine, actions }: Rights) {
  const late = lateBy(todo, now)
  const { rows, asks, shop, closedBy } = todo
  // `reported` is true only while a submission waits; a request to drop the task also has the
  // status `check` but leaves it false. `done_at` takes the time of the last update. For a task
  // without rows the spread of `false` adds nothing, so `row_progress` is absent, not null.
  return {
    id: todo.id,
    title: todo.title,
    detail: todo.link ? `${todo.detail}\n详情：${todo.link}` : todo.detail,
    detail_url: todo.link ?? '',
    module: todo.module,
    tier: todo.tier,
    urgency: todo.tier === 'must' ? 'urgent' : 'normal',
    urgency_label: todo.tier === 'must' ? '紧急' : '普通',
    source: todo.source,
    source_label: SOURCES[todo.source],
    ai_exec: todo.ai,
    status: todo.status,
    status_label: STATUS_LABELS[todo.status],
    ...stageOf(todo),
    idle_days: daysBetween(dayOf(todo.updatedAt), dayOf(now)),
    overdue: late > 0,
    overdue_days: late,
    due_date: todo.due,
    company_id: todo.company,
    company_name: companyName(todo.company),
    shop_code: shop?.code ?? null,
    shop_name: shop?.name ?? null,
    customer_id: customerId(todo.customer),
    owner: todo.owner,
    owner_is_me: isMine,
    created_at: stamp(todo.createdAt),
    updated_at: stamp(todo.updatedAt),
    done_at: isEnded(todo) ? stamp(todo.updatedAt) : null,
    can_report: actions.includes('report'),
    reported: todo.checking === 'submit' && !isEnded(todo),
    sync_state: todo.syncing ? 'pending' : '',
    need_approval: todo.unapproved,
    approved: !todo.unapproved,
    can_approve: actions.includes('approve'),
    has_rows: rows.length > 0,
    ...(rows.length > 0 && {
      row_progress: {
        done: countRows(todo, 'done'),
        check: countRows(todo, 'check'),
        total: rows.length,
      },
    }),
    card_category: todo.category,
    need_recall: asks.recall !== undefined,
    recall_trigger: asks.recall ?? null,
    need_outcome: asks.outcome === true,
    need_clearance: asks.clearance === true,
    ...programCheck(todo),
    close_way: closedBy,
    close_way_label: closedBy && CLOSED[closedBy],
    actions,
  }
}

/**
 * The row's answer is spread after the fixed fields, so its keys win over equal names, while
 * `actions` comes last and can't be replaced by it. The shop's name is added only if the answer
 * holds an assigned shop code, and is null if no shop has that code.
 */
export const rowWire = (row: TodoRow, actions: readonly string[]) => ({
  row_key: row.key,
  stage: 1,
  revision: row.revision,
  shop_code: row.shop?.code ?? null,
  columns: row.columns,
  rule_id: row.rule,
  action: row.action,
  status: row.status,
  result: row.result,
  need_recall: row.asks.recall !== undefined,
  recall_trigger: row.asks.recall ?? null,
  need_outcome: row.asks.outcome === true,
  handler_name: row.handler?.name ?? null,
  handled_at: time(row.handledAt),
  acceptor_name: row.acceptor?.name ?? null,
  accepted_at: time(row.acceptedAt),
  ...row.answer,
  ...(row.answer.assigned_shop_code !== undefined && {
    assigned_shop_name: shopName(row.answer.assigned_shop_code),
  }),
  actions,
})
