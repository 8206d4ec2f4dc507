/*
 * Serves the operation log as pages, as the choices for a filter form and as a CSV file. Pages and
 * export both go through `found`, which checks the viewer's role and then applies the query's
 * filters, so the same query selects the same rows for both. The export first makes a stricter
 * check of its own and ignores paging.
 */
import { seesAll } from '../../calls'
import type { Call } from '../../calls'
import { csvReply } from '../../csv'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { isDayBetween } from '../../time'
import { logOf } from './day_log'

const KEPT_DAYS = 180

/** The operation log, with its filters and its export. */
export function createOplogRoutes(now: () => number): Routes<Call> {
  function found({ viewer, query }: Call) {
    if (!seesAll(viewer) && viewer.role !== 'branch_boss')
      throw new Refusal(403, '没有权限查看操作日志')
    const param = (name: string) => query.get(name) ?? ''
    // A branch boss is held to their own company, whatever company_id the query names. For viewers
    // who see all, an empty value switches this filter off.
    const company = seesAll(viewer) ? param('company_id') : viewer.company
    return logOf(now(), 30).filter(
      ({ time, action, actor_name, actor_roles, actor_company_id, target, summary }) =>
        isDayBetween(time.slice(0, 10), param('start'), param('end')) &&
        [action, ''].includes(param('action')) &&
        actor_roles.includes(param('role')) &&
        (company === '' || actor_company_id === company) &&
        `${actor_name} ${target} ${summary}`.includes(param('q')),
    )
  }

  return {
    'GET /api/admin/oplog': (call) => {
      const rows = found(call)
      // An absent or unknown `before` gives 1 + -1 = 0, so the page starts at the top; a match at
      // index 49 starts it at 50.
      const from = 1 + rows.findIndex(({ id }) => id === call.query.get('before'))
      const items = rows.slice(from, from + Number(call.query.get('limit') ?? 50))
      const isLast = from + items.length >= rows.length
      return { items, next_before: isLast ? null : (items.at(-1)?.id ?? null) }
    },

    'GET /api/admin/oplog/options': ({ viewer }) => ({
      actions: [...new Set(logOf(now()).map(({ action }) => action))].map((value) => ({
        value,
        label: value,
      })),
      can_export: seesAll(viewer),
      retention_days: KEPT_DAYS,
      scope: seesAll(viewer) ? 'all' : 'company',
    }),

    'GET /api/admin/oplog/export': (call) => {
      if (!seesAll(call.viewer)) throw new Refusal(403, '没有权限导出日志')
      const rows = found(call).map(({ time, actor_name, action, target, result }) => [
        time,
        actor_name || '系统',
        action,
        target,
        result,
      ])
      return csvReply([['时间', '操作人', '动作', '对象', '结果'], ...rows], '操作日志.csv')
    },
  }
}
