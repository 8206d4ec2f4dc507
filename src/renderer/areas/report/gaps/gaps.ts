/** Reads from the dashboard which data are missing: by company, and by shop and source. */
import { companyShortName } from '../../../../core/companies'
import { daysSince } from '../../../../core/tools/days'
import { isObj, validEntries, obj, lookup } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { blockData, parseDashboardBlock } from '../../dashboard_data/shared/dashboard_blocks'
import { gaps } from '../../dashboard_data/shared/dashboard_range'

export interface GapRow {
  readonly key: string
  readonly companyId: string
  readonly company: string
  readonly sources: readonly string[]
  readonly stopDate: string
  /** Days without new data; null if unknown. */
  readonly days: number | null
  /** Where the gap can be filled, or by whom. */
  readonly where: string
}

export interface LightRow {
  readonly key: string
  readonly shopCode: string
  readonly shop: string
  readonly source: string
  readonly stopDate: string
  readonly days: number | null
  readonly dueDate: string
  readonly note: string
  readonly color: string
}

/** The rows of one dashboard block. If they are null, `message` gives the reason. */
export interface Part<Row> {
  readonly rows: readonly Row[] | null
  readonly message: string
  readonly isOld: boolean
}

export interface DataGaps {
  readonly gaps: Part<GapRow>
  readonly lights: Part<LightRow>
}

export interface Reader {
  readonly today: string
  /** For head office, texts name the company instead of 本公司. */
  readonly isHq: boolean
}

const HIDDEN = '这个账号看不到这一块数据'
const WHY_NONE: Readonly<Record<string, string>> = {
  forbidden: HIDDEN,
  hidden: HIDDEN,
  missing: '服务没有返回这一块的数据',
}

/** Reads one block. Its rows are null if unreadable: an empty list would mean "no gaps". */
function partOf<Row>(raw: unknown, read: (data: unknown) => Row[] | null): Part<Row> {
  const { state, message, ...block } = parseDashboardBlock({ state: 'missing', ...obj(raw) })
  const data = blockData({ state, message, ...block })
  const rows = data === null ? null : read(data)
  const why = rows === null ? (lookup(WHY_NONE, data === null ? state : '') ?? '数据没取到') : ''
  return { rows, message: message || why, isOld: state === 'stale' }
}

const isUploaded = (source: string) => source.includes('订单') || source.includes('1688')

function whereOf(sources: readonly string[], company: string, isHq: boolean) {
  if (sources.some(isUploaded)) return '数据提报 · 订单上传'
  return `${isHq ? company : '本公司'}负责人补录（ERP / 采集）`
}

function gapRows(data: unknown, { today, isHq }: Reader): GapRow[] | null {
  const missing = obj(obj(data)?.coverage)?.missing
  if (!Array.isArray(missing)) return null
  return gaps(missing).map((gap) => {
    const stopDate = gap.until ?? ''
    const company = gap.name || companyShortName(gap.company, gap.company)
    const sources = gap.sources.filter((source) => source !== '')
    return {
      key: `${gap.company}|${stopDate}`,
      companyId: gap.company,
      company,
      sources,
      stopDate,
      days: daysSince(stopDate, today),
      where: whereOf(sources, company, isHq),
    }
  })
}

function lightRows(data: unknown, { today }: Reader): LightRow[] | null {
  const { lights, run } = obj(data) ?? {}
  if (!Array.isArray(lights)) return null
  return validEntries(lights, obj)
    .filter(({ color }) => color !== 'green')
    .map((light) => {
      const stopDate = text(light.stop_date) || text(obj(run)?.data_as_of)
      return {
        key: `${text(light.shop_code)}|${text(light.group)}`,
        shopCode: text(light.shop_code),
        shop: text(light.shop_name) || '店铺名称缺数',
        source: text(light.group_text) || text(light.group),
        stopDate,
        days: daysSince(stopDate, today),
        dueDate: text(light.due_date),
        note: text(light.note),
        color: text(light.color),
      }
    })
}

export function readDataGaps(data: unknown, reader: Reader): DataGaps | null {
  if (!isObj(data)) return null
  const { kpi_range, freshness } = obj(data.blocks) ?? {}
  return {
    gaps: partOf(kpi_range, (block) => gapRows(block, reader)),
    lights: partOf(freshness, (block) => lightRows(block, reader)),
  }
}

/** Counts the companies with gaps, and the missing sources in all of them. */
export const countGaps = (rows: readonly GapRow[]) => ({
  companies: new Set(rows.map(({ companyId }) => companyId)).size,
  places: rows.reduce((sum, { sources }) => sum + Math.max(1, sources.length), 0),
})

/** A warning if a block failed to load or is outdated; otherwise empty. */
export function dataWarning({ gaps: gap, lights }: DataGaps): string {
  const parts = [
    { name: '缺口', ...gap },
    { name: '停更', ...lights },
  ]
  const lacking = parts.filter(({ rows }) => rows === null)
  if (lacking.length === parts.length) {
    const why = lacking.map(({ name, message }) => `${name}：${message}`).join('；')
    return `数据没取到，暂时不能判断缺口和补录任务（${why}）。`
  }
  const old = parts.filter(({ rows, isOld }) => rows !== null && isOld)
  return [
    ...lacking.map(({ name, message }) => `${name}数据没取到：${message}`),
    ...old.map(({ name, message }) => `${name}数据是缓存${message && `：${message}`}`),
  ].join('；')
}
