/** The dashboard comes in blocks, each with a state of its own. */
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
/** All that are known, by company. */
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

/** Stands for a block that its request didn't bring. */
export function failedBlock(status: number, error: string | null): DashboardBlock {
  if (status === 0) return unavailable('网络连接失败', 'offline')
  const block = unavailable(error?.trim() || `请求失败（${status}）`, 'http_error')
  return status === 403 ? { ...block, state: 'forbidden' } : block
}

const GOOD_STATES: readonly string[] = ['ok', 'missing', 'stale']

/** What a block holds, as far as it can be trusted. */
export const blockData = (block: DashboardBlock | undefined): unknown =>
  block && GOOD_STATES.includes(block.state) ? (block.data ?? null) : null

/** The same, and what a block says while its text is still to be written. */
export const draftData = (block: DashboardBlock | undefined): unknown =>
  block?.state === 'not_generated' ? (block.data ?? null) : blockData(block)

export const rangeOf = (block: DashboardBlock | undefined): KpiRange | null =>
  parseKpiRange(blockData(block))

/** A block as it is kept: key figures that can't be read are no figures. */
const checked = (name: string, block: DashboardBlock): DashboardBlock =>
  name === 'kpi_range' && GOOD_STATES.includes(block.state) && rangeOf(block) === null
    ? unavailable('期间数据格式错误 · 点刷新', 'bad_range')
    : block

/** A block that can't be had now keeps the data it had before, marked as old. */
function settled(now: DashboardBlock, before: DashboardBlock | undefined): DashboardBlock {
  const data = blockData(before)
  return now.state === 'unavailable' && before && data !== null
    ? { ...now, state: 'stale', data, asOf: before.asOf }
    : now
}

/** One block of the group brings the key figures of each company. */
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

/** Adds the blocks that came in for a company to all that are known. */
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
