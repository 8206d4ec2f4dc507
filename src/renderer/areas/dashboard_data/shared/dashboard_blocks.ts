/** Reads and merges the blocks of the dashboard, each of which has its own state. */
import { COMPANIES } from '../../../../core/companies'
import { isObj, obj, lookup } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { parseKpiRange } from './dashboard_range'
import type { KpiRange } from './dashboard_range'

const STATES = [
  'ok',
  'stale',
  'not_generated',
  'missing',
  'forbidden',
  'unavailable',
  'hidden',
] as const

export interface DashboardBlock {
  readonly state: (typeof STATES)[number]
  readonly data: unknown
  readonly message: string
  readonly reason: string
  readonly asOf: string | null
}

/** The blocks of one company, by name. */
export type Blocks = Readonly<Record<string, DashboardBlock>>
/** All loaded blocks, by company. */
export type CompanyBlocks = Readonly<Record<string, Blocks>>

export const blockOf = (all: CompanyBlocks, company: string, name: string) =>
  lookup(lookup(all, company) ?? {}, name)

const unavailable = (message: string, reason: string): DashboardBlock =>
  Object.freeze({ state: 'unavailable', data: null, message, reason, asOf: null })

export function parseDashboardBlock(raw: unknown): DashboardBlock {
  if (!isObj(raw)) return unavailable('数据格式不对', 'invalid_data')
  return Object.freeze({
    state: STATES.find((state) => state === raw.state) ?? 'unavailable',
    data: raw.data,
    message: text(raw.message),
    reason: text(raw.reason),
    asOf: text(raw.as_of) || null,
  })
}

/** A placeholder for a block that failed to load. */
export function failedBlock(status: number, error: string | null): DashboardBlock {
  if (status === 0) return unavailable('网络连接失败', 'offline')
  const block = unavailable(error?.trim() || `请求失败（${status}）`, 'http_error')
  return status === 403 ? { ...block, state: 'forbidden' } : block
}

const GOOD_STATES: readonly string[] = ['ok', 'missing', 'stale']

/** The data of a block; null if it has none, or if its state is neither ok, missing nor stale. */
export const blockData = (block: DashboardBlock | undefined): unknown =>
  block && GOOD_STATES.includes(block.state) ? (block.data ?? null) : null

/** Like `blockData`, but also returns the data of a block whose text hasn't been generated yet. */
export const draftData = (block: DashboardBlock | undefined): unknown =>
  block?.state === 'not_generated' ? (block.data ?? null) : blockData(block)

export const rangeOf = (block: DashboardBlock | undefined): KpiRange | null =>
  parseKpiRange(blockData(block))

/** Marks the block of key figures as unavailable if its figures are missing or malformed. */
const checked = (name: string, block: DashboardBlock): DashboardBlock =>
  name === 'kpi_range' && GOOD_STATES.includes(block.state) && rangeOf(block) === null
    ? unavailable('期间数据格式错误 · 点刷新', 'bad_range')
    : block

/** If a block has become unavailable, keeps its earlier data and marks them as stale. */
function settled(now: DashboardBlock, before: DashboardBlock | undefined): DashboardBlock {
  const data = blockData(before)
  return now.state === 'unavailable' && before && data !== null
    ? { ...now, state: 'stale', data, asOf: before.asOf }
    : now
}

/** Splits the block `company_ranges` into one block of key figures for each company. */
function rangesIn(block: DashboardBlock): [company: string, range: DashboardBlock][] {
  const { state, message, reason } = block
  const sections = Object.entries(obj(block.data) ?? {})
  if (sections.length === 0)
    return GOOD_STATES.includes(state) ? [] : COMPANIES.map(({ id }) => [id, block])
  return sections.map(([company, raw]) => {
    const range = parseDashboardBlock(raw)
    return [company, state === 'stale' ? { ...range, state, message, reason } : range]
  })
}

/** Returns `all` with the newly loaded blocks of a company added. */
export function withBlocks(all: CompanyBlocks, company: string, blocks: Blocks): CompanyBlocks {
  let known = all
  for (const [name, raw] of Object.entries(blocks)) {
    const block = settled(checked(name, raw), blockOf(known, company, name))
    known = { ...known, [company]: { ...lookup(known, company), [name]: block } }
    if (name !== 'company_ranges') continue
    for (const [id, range] of rangesIn(block))
      if (id !== company) known = withBlocks(known, id, { kpi_range: range })
  }
  return known
}
