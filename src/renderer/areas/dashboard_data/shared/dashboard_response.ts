/** Reads one response of the dashboard: its blocks, and whether any are missing. */
import { isObj, validEntries, obj, lookup } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import { blockData, failedBlock, parseDashboardBlock, rangeOf } from './dashboard_blocks'
import type { Blocks, DashboardBlock } from './dashboard_blocks'

export interface DashboardResponse {
  /** The company that the blocks belong to. */
  readonly company: string
  readonly blocks: Blocks
  readonly problem: Problem | null
}

/**
 * Why a response is incomplete. `offline`: the service can't be reached; `down`: it has failed or
 * sent an unreadable response; `refused`: it has refused the request; `error`: some blocks are
 * missing, malformed, stale or unavailable.
 */
export type Problem = 'offline' | 'down' | 'refused' | 'error'

/** Whether the service can't be reached or has failed, so that a later request may succeed. */
export const isOutage = (status: number) => status === 0 || status >= 500

function problemOf({ ok, status }: ApiResult): Problem {
  if (status === 0) return 'offline'
  return ok || isOutage(status) ? 'down' : 'refused'
}

/** States that don't make a response incomplete. */
const SETTLED_STATES: readonly string[] = ['ok', 'not_generated', 'missing', 'forbidden', 'hidden']

function isSettled([name, block]: [string, DashboardBlock]): boolean {
  if (name === 'companies') return block.state === 'ok'
  return SETTLED_STATES.includes(block.state) && (name !== 'kpi_range' || rangeOf(block) !== null)
}

const missingBlock = (name: string) =>
  failedBlock(502, name === 'companies' ? '公司列表未返回' : '聚合接口未返回该区块')

const fill = (names: readonly string[], block: (name: string) => DashboardBlock): Blocks =>
  Object.fromEntries(names.map((name) => [name, block(name)]))

/** `needed` names the required blocks. The list of companies is treated as a block, too. */
export function readDashboard(
  response: ApiResult,
  requested: string,
  needed: readonly string[],
): DashboardResponse {
  const { ok, status, data, error } = response
  if (!ok || !isObj(data)) {
    const blocks = fill(needed, () => failedBlock(status, error))
    return { company: requested, blocks, problem: problemOf(response) }
  }
  const company = text(data.company) || requested
  if (!isObj(data.blocks)) {
    const broken = failedBlock(502, '聚合数据格式不对')
    return { company, blocks: fill(needed, () => broken), problem: 'error' }
  }
  const { companies } = data
  const returned = Object.entries({
    ...data.blocks,
    ...(companies !== undefined && { companies }),
  }).map(([name, raw]): [string, DashboardBlock] => [name, parseDashboardBlock(raw)])
  const blocks = Object.fromEntries(returned)
  const missing = needed.filter((name) => lookup(blocks, name) === undefined)
  return {
    company,
    blocks: { ...blocks, ...fill(missing, missingBlock) },
    problem: missing.length === 0 && returned.every(isSettled) ? null : 'error',
  }
}

export interface Company {
  readonly id: string
  readonly name: string
}

const readCompany = (raw: unknown): Company | null => {
  const { company_id, company_name } = obj(raw) ?? {}
  return text(company_id) ? { id: text(company_id), name: text(company_name) } : null
}

/** The companies listed in the block; null if it has no usable data. */
export function companiesIn(block: DashboardBlock | undefined): readonly Company[] | null {
  const data = obj(blockData(block))
  return data && validEntries(data.items, readCompany)
}
