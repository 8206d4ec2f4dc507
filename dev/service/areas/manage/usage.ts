/*
 * Makes up usage statistics for a company or the whole group from the size of its staff and fixed
 * rates per person and day. The daily numbers are drawn first, then those of the pages and the
 * features, all from one seeded generator, so a changed order of draws would change the figures.
 */
import { addDays } from '../../../../src/core/tools/days'
import { seesAll } from '../../calls'
import type { Call } from '../../calls'
import { createRandom, seedOf } from '../../data/random'
import { staffOf } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'

/** Pages: [name, system, visits per person and day]. */
const PAGES = [
  ['消息中心 · 收到的提醒', 'OA', 9],
  ['待办清单 · 我的待办', 'OA', 8],
  ['工作首页', 'OA', 5],
  ['经营分析 · 店铺日报', '经营分析', 4],
  ['智能助手 · 经营问答', 'OA', 3],
  ['工作计划 · 日程提醒', 'OA', 2.5],
  ['经营分析 · 推广明细', '经营分析', 1.4],
  ['偏好设置', 'OA', 0.4],
  ['工作计划 · 下属计划', 'OA', 0.3],
] as const
const FEATURES = [
  ['办理待办', 6],
  ['向助手提问', 2.2],
  ['标为已读', 4],
  ['新建日程', 0.6],
  ['催办', 0.5],
  ['提交建议', 0.05],
] as const

/** Statistics on how the client is used, only as totals. */
export const usageRoutes: Routes<Call> = {
  'GET /api/admin/analytics/summary': ({ viewer, query }) => {
    if (!seesAll(viewer) && viewer.role !== 'branch_boss')
      throw new Refusal(403, '使用分析只对管理人员开放')
    const requestedCompany = query.get('company_id')
    const company = seesAll(viewer) ? requestedCompany : viewer.company
    const [start, end] = [query.get('start') ?? '', query.get('end') ?? '']
    const people = staffOf(company).length
    // The same company and dates give the same figures again, as long as the staff stays the same.
    const random = createRandom(seedOf(`${company} ${end}`))
    const days: { day: string; people: number }[] = []
    // Days compare correctly as text in year-month-day form. At most 60 are listed, and the totals
    // below count only those.
    for (let day = start; day <= end && days.length < 60; day = addDays(day, 1))
      days.push({ day, people: random.integer(Math.ceil(people * 0.6), people) })
    // For 5 visits, 10 people and 7 days the base is 350; a draw of 0.5 scales it by about 0.967
    // to 338.
    const uses = (each: number) =>
      Math.round(each * people * days.length * (0.8 + random.next() / 3))
    // Among 10 people, a rate of 0.3 gives 3 users and a rate of 9 is capped at 10. The cap is
    // applied last, so an empty staff gives 0 despite the minimum of 1.
    const users = (each: number) => Math.min(people, Math.max(1, Math.round(each * people)))
    return {
      scope: company === null ? 'all' : 'company',
      retention_days: 90,
      active_people: people,
      pages: PAGES.map(([label, sys, each]) => ({
        label,
        sys,
        count: uses(each),
        people: users(each),
      })),
      actions: FEATURES.map(([label, each]) => ({ label, count: uses(each), people: users(each) })),
      daily_active: days,
    }
  },
}
