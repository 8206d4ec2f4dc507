/** The day's overview: GET /api/home/today. */
import { str } from '../../../../core/tools/readers'
import { shape, isTrue } from '../../../../core/tools/shapes'
import { parseLights } from './lights'
import { optional, section } from './section'
import { parseShops } from './shop_stats'
import {
  parseAlerts,
  parseAttention,
  parseKpi,
  parseMetrics,
  parseReport,
  parseTodos,
} from './short_lists'
import { parseTodayTodo } from './today_todo'
import { parseTrend } from './trend'

/** Null if one of the required sections is missing. */
export const parseHomeToday = shape(
  {
    metrics: section(parseMetrics),
    todos: section(parseTodos),
    report: section(parseReport),
    alerts: section(parseAlerts),
  },
  {
    generatedAt: str,
    companyForbidden: isTrue,
    shops: optional(parseShops),
    attention: optional(parseAttention),
    todayTodo: optional(parseTodayTodo),
    kpi: optional(parseKpi),
    trend: optional(parseTrend),
    lights: optional(parseLights),
  },
)
