/*
 * Builds the routes of the home page and keeps the feedback list that they share. A request is
 * first narrowed to a scope of companies. The functions from `home_sections` and the two task
 * counters here then compute plain data for that scope, and `section` wraps each result in the
 * same envelope, so that the client can read one section without the others. The feedback lives in
 * an array inside `createHome`: posting changes it, while `feedbackOf` reads it for the page and
 * for other areas.
 */
import { nonBlank } from '../../../../src/core/tools/readers'
import type { Call, Viewer } from '../../calls'
import { COMPANIES } from '../../data/companies'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { dataDay, scopeOf, seesProfit } from '../../scope'
import type { Scope } from '../../scope'
import { dayOf, HOUR, momentOf, stamp } from '../../time'
import type { Todo } from '../tasks/todo'
import type { TodoStore } from '../tasks/todo_store'
import {
  digestOf,
  kpi,
  lights,
  metrics,
  notices,
  reportOf,
  shopDays,
  todayTodo,
  trend,
} from './home_sections'

interface Feedback {
  readonly id: number
  readonly body: string
  readonly username: string
  readonly user_role: string
  readonly created_at: string
  /**
   * Holds the company's `site`, not its `id`; `feedbackOf` compares it with `site`, so an `id`
   * here would hide the entry.
   */
  readonly company_id: string
}

/**
 * Translates a viewer's role for the feedback list. Roles without an entry, and viewers without a
 * role, become 'ops' where the entry is made.
 */
const FEEDBACK_ROLES: Readonly<Record<string, string>> = {
  branch_boss: 'co_boss',
  hq: 'hq',
  service: 'service',
}

/**
 * Inclusive, and measured after trimming: 500 characters pass, 501 are refused with 422.
 */
const FEEDBACK_MAX = 500

/** The data of the home page, in sections that the client reads independently. */
export function createHome(now: () => number, todos: TodoStore) {
  // Starts with one entry per company, the first 3 hours old, the second 4, and so on. That order
  // is newest first, which the `unshift` for posted entries continues. The times are fixed when
  // the home page is created, not per request.
  const feedback: Feedback[] = COMPANIES.map(({ site, name }, index) => ({
    id: index + 1,
    body: `${name}的仓库说周三下午停电两小时，发货要提前。`,
    username: '仓库',
    user_role: 'ops',
    created_at: stamp(now() - (index + 3) * HOUR),
    company_id: site,
  }))

  const feedbackOf = ({ companies }: Scope) => {
    const items = feedback.filter(({ company_id }) =>
      companies.some(({ site }) => site === company_id),
    )
    return { items, total: items.length }
  }

  /** Wraps data as a section that was updated this morning. */
  const section = (data: unknown) => {
    const day = dataDay(now())
    const lastRun = stamp(momentOf(dayOf(now()), '06:20'))
    return { state: 'ok', as_of: day, last_success_at: lastRun, message: '', data }
  }

  function ownTodos(viewer: Viewer) {
    const mine = todos.open(viewer).filter((todo) => todos.isMine(viewer, todo))
    const having = (status: string) => mine.filter((todo) => todo.status === status).length
    // The counts overlap: a blocked task that is due today adds to `today_due`, `blocked` and
    // `open_mine`, so they don't sum to a total. `items` has the first three tasks in the store's
    // order.
    return {
      today_due: mine.filter(({ due }) => due === dayOf(now())).length,
      overdue: mine.filter((todo) => todos.lateBy(todo) > 0).length,
      in_progress: having('in_progress'),
      blocked: having('blocked'),
      open_mine: mine.length,
      items: mine.slice(0, 3).map((todo) => todos.wire(viewer, todo)),
    }
  }

  /** Counts the tasks that the AI has written, by their state. */
  function aiTaskCounts(viewer: Viewer, { companies }: Scope) {
    // Starts from the visible tasks rather than the open ones, because `review` counts those with
    // the status 'done'. A task's `company` is matched with the company's `id` here, whereas
    // feedback uses `site`.
    const tasks = todos
      .visible(viewer)
      .filter(({ ai, company }) => ai && companies.some(({ id }) => id === company))
    const count = (wanted: (task: Todo) => boolean) => tasks.filter(wanted).length
    const having = (status: string) => count((task) => task.status === status)
    return {
      issued: tasks.length,
      open: having('open'),
      doing: having('in_progress'),
      check: having('check'),
      review: having('done'),
      blocked: having('blocked'),
      objected: count(({ checking }) => checking === 'drop'),
      overdue: count((task) => todos.lateBy(task) > 0),
    }
  }

  function overview(call: Call) {
    if (call.viewer.role === null) throw new Refusal(404, '首页还没有开通')
    const scope = scopeOf(call)
    const day = dataDay(now())
    const profit = seesProfit(call.viewer)
    // Computed once for two sections: with five notices, `alerts` shows the first three and
    // `attention` all five.
    const attention = notices(scope, day)
    return {
      generated_at: stamp(now()),
      company_forbidden: scope.forbidden,
      metrics: section(metrics(scope, day)),
      todos: section(ownTodos(call.viewer)),
      report: section(reportOf(scope, day)),
      alerts: section({ items: attention.slice(0, 3) }),
      attention: section({ items: attention }),
      shops: section(shopDays(scope, day, profit)),
      today_todo: section(todayTodo(scope, day)),
      kpi: section(kpi(scope, day)),
      trend: section(trend(scope, day, profit)),
      lights: section(lights(scope, day)),
    }
  }

  function blocks(call: Call) {
    const scope = scopeOf(call)
    const headline = digestOf(scope).summary_text
    return {
      generated_at: stamp(now()),
      v4_desk: section({ summary: { headline, to_all: '', holiday_note: '' } }),
      v4_review: section({ counts: aiTaskCounts(call.viewer, scope) }),
      v4_tests: section({ items: [{ verdict: '见效' }, { verdict: '没变化' }], total: 2 }),
      v4_dist: section({ items: [{ risk_level: '高' }, { risk_level: '中' }], total: 2 }),
      v4_feedback: section(feedbackOf(scope)),
      v4_group: section({
        summary: { headline, to_all: '' },
        findings: [{ n: 1, text: '三家公司的同款收纳箱都快断货', basis: '库存与近 7 天销量' }],
      }),
    }
  }

  // The list of companies builds its scope from an empty query, so the request's own query has no
  // influence on it.
  const routes: Routes<Call> = {
    'GET /api/home/today': overview,

    'GET /api/home/v4': blocks,

    'GET /api/home/companies': (call) => ({
      state: 'ok',
      is_hq: call.viewer.role === 'hq',
      items: scopeOf({ viewer: call.viewer, query: new URLSearchParams() }).companies.map(
        ({ site, name }) => ({ company_id: site, company_name: name }),
      ),
    }),

    'POST /api/home/v4/feedback': (call) => {
      const body = nonBlank(call.body.body)?.trim()
      if (!body || body.length > FEEDBACK_MAX) throw new Refusal(422, '内容要写 1 到 500 个字')
      const { session, viewer } = call
      // The id is unique because entries are added but not removed. If the scope has no single
      // company, the entry is filed under the first one in `COMPANIES`.
      const entry = {
        id: feedback.length + 1,
        body,
        username: session.person.name,
        user_role: FEEDBACK_ROLES[viewer.role ?? ''] ?? 'ops',
        created_at: stamp(now()),
        company_id: (scopeOf(call).company ?? COMPANIES[0])?.site ?? '',
      }
      feedback.unshift(entry)
      return entry
    },
  }

  return Object.freeze({ routes, feedbackOf })
}

export type Home = ReturnType<typeof createHome>
