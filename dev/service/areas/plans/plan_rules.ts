/*
 * Turns recurring rules into dated plan items in the shared plan stores, and serves the routes
 * that manage the rules. Each rule carries a day mark, `until`, and `settle` moves it forward one
 * day at a time to tomorrow, adding an item on each day that matches. The create and status
 * handlers therefore set the mark first and call `settle` afterwards. Changing the status or
 * deleting a rule also takes out its pending items of later days. Listing rules creates no items,
 * so `settle` is returned next to the routes for other callers.
 */
import { nextRun, readRecurrence, runsOn } from '../../../../src/core/recurrence'
import { addDays, mondayOf, shanghaiNow } from '../../../../src/core/tools/days'
import { nonBlank, str } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey } from '../../calls'
import type { Call, Viewer } from '../../calls'
import type { Role } from '../../data/people'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { stamp } from '../../time'
import type { PlanStores } from './plan_stores'

interface Rule {
  readonly id: number
  readonly title: string
  readonly description: string
  readonly priority: string
  readonly category: string
  readonly cron_expr: string
  status: 'active' | 'paused'
  /** `settle` creates items only for the days after this one. */
  until: string
}

/**
 * The fields are positional, so a paused sample has to fill in the description too, if only with
 * ''.
 */
type Sample = readonly [title: string, cron: string, description?: string, isPaused?: true]

const OPERATION: readonly Sample[] = [
  ['早上先看超时订单', '0 9 * * 1-5', '先看快超 24 小时的，缺货的当场改发货承诺。'],
  ['核对当天发货数', '30 17 * * 1-5', '和仓库的出库单对一遍。'],
  ['记推广花费', '0 18 * * *'],
  ['周五对推广账单', '0 16 * * 5', '四个平台的账单都要下载存档。'],
  ['报下周的平台活动', '0 14 * * 1,4'],
  ['核对运费账单', '0 10 1,15 * *', '和物流公司的明细逐笔对。'],
  ['季度盘点样品间', '0 14 5 1,4,7,10 *'],
  ['月初盘点赠品', '0 10 1 * *', '', true],
]

const LEADING: readonly Sample[] = [
  ['早会：昨天没发出的订单', '0 9 * * 1-5'],
  ['看各店的周毛利', '0 10 * * 1', '低于 12% 的店当天问原因。'],
  ['过一遍超期欠款', '0 15 * * 3'],
  ['批下月推广预算', '0 16 25 * *'],
]

/**
 * The table is partial: a role without an entry, like a viewer without a role, starts with no
 * rules.
 */
const RULES: Readonly<Partial<Record<Role, readonly Sample[]>>> = {
  hq: LEADING,
  branch_boss: LEADING,
  operator: OPERATION,
  service: OPERATION.slice(0, 2),
}

/** Recurring rules, and the plan items that they create up to tomorrow. */
export function createPlanRules(now: () => number, stores: PlanStores) {
  let lastId = 300
  const today = () => shanghaiNow(now()).date

  // `fields` is spread last, so given values replace the defaults. The id counter is shared by all
  // viewers.
  const rule = (fields: Pick<Rule, 'title' | 'cron_expr' | 'until'> & Partial<Rule>): Rule => ({
    id: (lastId += 1),
    description: '',
    priority: 'medium',
    category: 'work',
    status: 'active',
    ...fields,
  })

  const storeOf = createPerViewer((viewer): Rule[] => {
    // With the mark on last Sunday, the first `settle` starts at this week's Monday. On a
    // Wednesday, a daily rule gets four items, Monday to Thursday.
    const sunday = addDays(mondayOf(today()), -1)
    return (viewer.role ? (RULES[viewer.role] ?? []) : []).map(
      ([title, cron_expr, description = '', isPaused]) =>
        rule({
          title,
          cron_expr,
          description,
          until: sunday,
          status: isPaused ? 'paused' : 'active',
        }),
    )
  }, personKey)

  /**
   * Creates the rules' items up to tomorrow, and marks those whose time has passed as completed.
   */
  function settle(viewer: Viewer) {
    const store = stores.storeOf(viewer)
    const moment = shanghaiNow(now())
    for (const each of storeOf(viewer)) {
      const recurrence = readRecurrence(each.cron_expr)
      // A paused or unreadable rule is skipped with its mark unchanged.
      if (each.status !== 'active' || recurrence === null) continue
      // The mark moves before an item is made, so the last day handled is tomorrow. With today
      // 2026-10-26 and a mark of 2026-10-25, the loop handles the 26th and 27th and stops. A
      // second call on the same day adds nothing. Comparing dates as text works because they are
      // ISO dates.
      while (each.until <= moment.date) {
        each.until = addDays(each.until, 1)
        if (!runsOn(recurrence, each.until)) continue
        const { time } = recurrence
        // Text comparison orders these correctly as long as hours and minutes are zero-padded:
        // '2026-10-26 09:00' comes before '2026-10-26 14:30'. An item due in the current minute
        // isn't past yet and stays pending.
        const isPast = `${each.until} ${time}` < `${moment.date} ${moment.time}`
        // The item's `recurring_id` is what lets `removeOpenItems` find it again. When `isPast` is
        // false, the spread adds nothing and `add` applies its default status, 'pending'.
        stores.add(store, {
          title: each.title,
          description: each.description,
          priority: each.priority,
          category: each.category,
          source: 'recurring',
          recurring_id: each.id,
          plan_date: each.until,
          planned_time: time,
          ...(isPast && { status: 'completed', completed_at: stamp(now()) }),
        })
      }
    }
  }

  function ruleOf(viewer: Viewer, id: string) {
    const found = storeOf(viewer).find((each) => each.id === Number(id))
    if (!found) throw notFound()
    return found
  }

  /** Removes a rule's open items from tomorrow on. */
  function removeOpenItems(viewer: Viewer, { id }: Rule) {
    const { tasks } = stores.storeOf(viewer)
    // Keeps an item if it belongs to another rule, is no longer pending, or is planned for today
    // or earlier.
    const remaining = tasks.filter(
      (task) => task.recurring_id !== id || task.status !== 'pending' || task.plan_date <= today(),
    )
    // Replaces the contents in place, because the store's `tasks` property is read-only and its
    // holders must see the same array.
    tasks.splice(0, tasks.length, ...remaining)
  }

  const routes: Routes<Call> = {
    'GET /api/plan/recurring': ({ viewer }) => ({ items: storeOf(viewer) }),

    'POST /api/plan/recurring': ({ viewer, body }) => {
      const title = nonBlank(body.title)?.trim()
      const cron_expr = str(body.cron_expr) ?? ''
      if (!title) throw new Refusal(422, '写一个标题')
      if (!readRecurrence(cron_expr)) throw new Refusal(422, '重复规则看不懂')
      const { date } = shanghaiNow(now())
      // Decides whether today still counts. At 08:00 a daily 09:00 rule runs today, so the mark
      // goes to yesterday and `settle` creates today's item. At 10:00 its next run is tomorrow, so
      // the mark is today and no item is made for the missed time.
      const isToday = nextRun(cron_expr, shanghaiNow(now()))?.date === date
      const added = rule({
        title,
        cron_expr,
        priority: str(body.priority) ?? 'medium',
        category: str(body.category) ?? '',
        until: isToday ? addDays(date, -1) : date,
      })
      // The rule must be in the list before `settle`, which walks that list.
      storeOf(viewer).push(added)
      settle(viewer)
      return added
    },

    'PATCH /api/plan/recurring/:id': ({ viewer, body }, id = '') => {
      const changed = ruleOf(viewer, id)
      if (body.status !== 'active' && body.status !== 'paused')
        throw new Refusal(422, '没有这个状态')
      changed.status = body.status
      // Resetting the mark to today before `settle` means that days spent paused aren't filled in
      // later. Pending items from tomorrow on are removed first, then `settle` recreates
      // tomorrow's if the rule is active and runs that day.
      changed.until = today()
      removeOpenItems(viewer, changed)
      settle(viewer)
      return changed
    },

    'DELETE /api/plan/recurring/:id': ({ viewer }, id = '') => {
      const removed = ruleOf(viewer, id)
      const rules = storeOf(viewer)
      rules.splice(rules.indexOf(removed), 1)
      // Items of today and earlier, and later ones that are no longer pending, outlive their rule.
      removeOpenItems(viewer, removed)
    },
  }

  return Object.freeze({ routes, settle })
}
