/** Formats the values of lists and rows for display. */
import { companyShortName } from '../../../../../core/companies'
import { fmtNum } from '../../../../../core/tools/numbers'
import { lookup } from '../../../../../core/tools/readers'
import { tdStatusLabel } from '../../../../kit/status_texts'
import type { Tone } from '../../../../kit/status_texts'
import type { ThemeRow } from './theme_row'

export const MISSING = '缺数'

const THEME_MARKS: Readonly<Record<string, string>> = Object.freeze({
  new: '新出现',
  worsened: '变严重',
  recur: '再犯',
  ongoing: '持续',
  resolved: '已恢复',
  effective: '已见效',
  skipped: '不做',
  unjudged: '未判',
})

export const COMPACT_MARKS: Readonly<Record<string, string>> = Object.freeze({
  new: '新',
  worsened: '变严重',
  recur: '再犯',
  recovered: '恢复',
  opportunity: '机会',
})

/** Tag colours of the change markers. */
export const MARK_TONES: Readonly<Record<string, Tone>> = Object.freeze({
  worsened: 'warning',
  recur: 'warning',
  recovered: 'success',
  opportunity: 'primary',
})

export const OVERDUE = '已逾期'

/** Returns grey for the status 已逾期, as another tag already shows this text in red. */
export const statusTone = ({ overdue, status }: ThemeRow): Tone | undefined =>
  overdue && tdStatusLabel(status) === OVERDUE ? 'default' : undefined

/** Returns the label of a change marker, such as 变严重 for a row that has become worse. */
export const markText = ({ compactView }: Pick<ThemeRow, 'compactView'>, mark: string): string =>
  (compactView ? lookup(COMPACT_MARKS, mark) : undefined) ??
  lookup(THEME_MARKS, mark) ??
  '变动原因缺数'

/** Labels for codes that the service sends as column values. */
const CELL_LABELS: Readonly<Record<string, string>> = Object.freeze({
  ship_delay: '发货时效',
  shipment_delay: '发货时效',
  goods_handling: '商品处理',
  goods_image: '商品处理',
  customer_followup: '客户跟进',
  dist_churn: '客户跟进',
  cust_lapse: '客户跟进',
  cust_decline: '客户跟进',
  unpaid_receivables: '应收催收',
  ar_collect: '应收催收',
  tag_digest: '标签机会',
})

export function themeCell(value: unknown): string {
  if (value === undefined || value === null || value === '') return MISSING
  if (typeof value === 'boolean') return value ? '是' : '否'
  return typeof value === 'number' ? fmtNum(value) : String(value)
}

/** Formats a column value; a known code is replaced by its label. */
export const cellText = (value: unknown): string => lookup(CELL_LABELS, value) ?? themeCell(value)

export const countText = (count: number | null): string =>
  count === null ? MISSING : fmtNum(count)

export const companyLabel = (id: string): string => companyShortName(id, id)

/** Null if there are no figures or one of them is missing. */
export const sumFigures = (figures: readonly (number | null)[]): number | null =>
  figures.length === 0 || figures.includes(null)
    ? null
    : figures.reduce<number>((sum, each) => sum + (each ?? 0), 0)
