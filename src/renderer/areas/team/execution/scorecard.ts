/** The scorecard of each company, and the daily figures of each person. */
import { compareChinese } from '../../../../core/tools/collation'
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import { isObj, validEntries, num, obj, lookup } from '../../../../core/tools/readers'
import { from, shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import type { TableColumn } from '../../../kit/table/table_columns'
import { companyLabel } from '../supervision/team_scope'
import { countText } from '../supervision/team_texts'

/**
 * Stands for a metric whose denominator is null or 0. `DASH` is for a ratio missing despite a
 * denominator, and for a fill rate outside the tier `must`.
 */
const MISSING = '暂时没有'
const OFF = '不适用'
/** The reason for missing scores while the assignment of tasks is disabled. */
export const FLOW_OFF = '派单总开关已关闭，系统单不记分'

/** A column of a table and of its export. */
interface Column<Row> extends Omit<TableColumn<Row>, 'key'> {
  /**
   * Returns plain text, because the exports write the same strings that the table's columns
   * define.
   */
  text: (row: Row) => string
}

/**
 * The ratio is a fraction sent by the service, not computed here from the other two numbers.
 */
interface ScoreMetric {
  readonly numerator: number | null
  readonly denominator: number | null
  readonly ratio: number | null
}
/**
 * Gives a metric for whatever comes in. A missing or malformed value has three nulls, so the cells
 * can read it without a check and show 暂时没有.
 */
const metricOf = (value: unknown): ScoreMetric => {
  const metric = obj(value)
  return {
    numerator: num(metric?.numerator),
    denominator: num(metric?.denominator),
    ratio: num(metric?.ratio),
  }
}

/**
 * Absent fields don't reject a row. For `unclaimed` an explicit null differs from an absent field:
 * null reads 知会不算, while an absent field becomes a metric of nulls and reads 暂时没有.
 */
const readScore = shape(
  {},
  {
    companyId: text,
    category: text,
    tier: text,
    /** Whether anybody in the company has used the system yet. */
    activated: isTrue,
    flowOff: isTrue,
    assignedToPerson: metricOf,
    fillRate: metricOf,
    falseReportRate: metricOf,
    /** Null for tiers in which tasks needn't be claimed. */
    unclaimed: from('unclaimed_48h', (value) => (value === null ? null : metricOf(value))),
  },
)
export type ScorecardRow = Accepted<typeof readScore>

/**
 * Tells rows apart as long as there is one row for each company, tier and category.
 */
export const scoreKeyOf = ({ companyId, tier, category }: ScorecardRow) =>
  [companyId, tier, category].join(':')

/** Reads rows from an array, or from an object with the array as its `data`. */
export const rowsOf = <T>(response: unknown, read: (row: unknown) => T | null): T[] =>
  validEntries(isObj(response) ? response.data : response, read)

/**
 * The order of the keys is also the order of the rows, because `TIER_ORDER` is taken from it.
 */
const TIERS: Readonly<Record<string, string>> = { must: '必办', week: '本周', info: '知会' }
const TIER_ORDER = Object.keys(TIERS)
/**
 * An unknown tier gets rank 3 and goes last. The bare `indexOf` would give -1 and put it before
 * 必办.
 */
const rankOf = ({ tier }: ScorecardRow) =>
  TIER_ORDER.includes(tier) ? TIER_ORDER.indexOf(tier) : TIER_ORDER.length

/**
 * Sorts a copy by company, then tier, then category; each comparison counts only if the ones
 * before it are 0.
 */
const sortScorecardRows = (rows: readonly ScorecardRow[]): ScorecardRow[] =>
  rows.toSorted(
    (a, b) =>
      compareChinese(a.companyId, b.companyId) ||
      rankOf(a) - rankOf(b) ||
      compareChinese(a.category, b.category),
  )

export const scorecardOf = (response: unknown) => sortScorecardRows(rowsOf(response, readScore))

const ratioTextOf = (ratio: number | null): string =>
  ratio === null ? DASH : `${fmtNum(ratio * 100)}%`

/**
 * The denominator is checked first, so a ratio sent along with a denominator of 0 isn't shown.
 */
const ratioOf = ({ denominator, ratio }: ScoreMetric) =>
  denominator ? ratioTextOf(ratio) : MISSING
/**
 * For 3, 4 and 0.123456 the text is 3 / 4（12.35%）.
 */
const metricText = (metric: ScoreMetric) =>
  metric.denominator
    ? `${countText(metric.numerator)} / ${countText(metric.denominator)}（${ratioOf(metric)}）`
    : MISSING

const CATEGORIES: Readonly<Record<string, string>> = { rows: '任务行', shop: '店铺', task: '任务' }

/**
 * Wraps the metric columns, so that a row with `flowOff` reads 不适用 in each of them, whatever
 * numbers it carries. Company, tier and category aren't wrapped and stay readable.
 */
const scored =
  (cell: (row: ScorecardRow) => string) =>
  (row: ScorecardRow): string =>
    row.flowOff ? OFF : cell(row)

/**
 * The order here is the order of the columns in the export too. The fill rate is shown only for
 * `must`; other tiers get a dash even if the service sends a metric.
 */
export const SCORE_COLUMNS: readonly Column<ScorecardRow>[] = [
  { title: '公司', text: ({ companyId }) => companyLabel(companyId), width: 70 },
  { title: '档位', text: ({ tier }) => lookup(TIERS, tier) ?? '其他', width: 64 },
  { title: '类别', text: ({ category }) => lookup(CATEGORIES, category) ?? '其他', width: 68 },
  {
    title: '派到人',
    text: scored(({ assignedToPerson }) => metricText(assignedToPerson)),
    align: 'right',
  },
  {
    title: '回填率',
    text: scored(({ tier, fillRate }) => (tier === 'must' ? ratioOf(fillRate) : DASH)),
    width: 72,
    align: 'right',
  },
  {
    title: '误报',
    text: scored(({ falseReportRate }) => ratioOf(falseReportRate)),
    width: 72,
    align: 'right',
  },
  {
    title: '48 小时没人认领',
    text: scored(({ unclaimed }) => (unclaimed === null ? '知会不算' : metricText(unclaimed))),
    width: 130,
    align: 'right',
  },
]

const readDay = shape(
  {},
  {
    personId: num,
    // `text` gives an empty string for a missing name, hence `||` and not `??`.
    personName: (value) => text(value) || '未命名',
    companyId: text,
    day: text,
    received: num,
    completed: num,
    filled: num,
    overdue: num,
    firstReportAvgMinutes: num,
  },
)
export type PersonDailyRow = Accepted<typeof readDay>
/**
 * Keeps the order of the response, unlike `scorecardOf`.
 */
export const personDailyOf = (response: unknown) => rowsOf(response, readDay)

export function minutesTextOf(minutes: number | null): string {
  if (minutes === null) return DASH
  // Rounds before splitting; otherwise 59.6 would end up as 0 hours and 60 minutes. Negative
  // averages count as 0.
  const total = Math.max(0, Math.round(minutes))
  const [hours, rest] = [Math.floor(total / 60), total % 60]
  // Leaves out a part that is zero, except that 0 分 remains when there are no hours: 125 gives 2
  // 小时 5 分, 60 gives 1 小时, 0 gives 0 分.
  return [hours > 0 && `${hours} 小时`, (rest > 0 || hours === 0) && `${rest} 分`]
    .filter(Boolean)
    .join(' ')
}

export const DAILY_COLUMNS: readonly Column<PersonDailyRow>[] = [
  { title: '日期', text: ({ day }) => day, width: 96 },
  { title: '人', text: ({ personName }) => personName, minWidth: 60 },
  { title: '公司', text: ({ companyId }) => companyLabel(companyId), minWidth: 60 },
  { title: '收到', text: ({ received }) => countText(received), minWidth: 60, align: 'right' },
  { title: '办完', text: ({ completed }) => countText(completed), minWidth: 60, align: 'right' },
  { title: '回填', text: ({ filled }) => countText(filled), minWidth: 60, align: 'right' },
  {
    title: '当天结束时逾期',
    text: ({ overdue }) => countText(overdue),
    width: 100,
    align: 'right',
  },
  {
    title: '第一次回报平均用时',
    // Null gives a dash, so it can't be mistaken for an average of 0 minutes.
    text: ({ firstReportAvgMinutes }) => minutesTextOf(firstReportAvgMinutes),
    width: 132,
    align: 'right',
  },
]
