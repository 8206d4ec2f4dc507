/** The priority tiers (档) of tasks and of rows in theme lists. */
import { isOneOf } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'

export const TIERS = ['must', 'week', 'info'] as const
export type Tier = (typeof TIERS)[number]

export const TIER_LABELS: Readonly<Record<Tier, string>> = {
  must: '必办',
  week: '本周',
  info: '知会',
}

export interface Tiered {
  readonly tier: Tier
  readonly tierLabel: string
  /** Always false for tier `info`. */
  readonly overdue: boolean
}

const isTier = isOneOf(TIERS)

function tierOf({ tier, urgency }: Rec): Tier {
  if (isTier(tier)) return tier
  return urgency === 'urgent' ? 'must' : 'week'
}

/** Reads tier and `overdue` from the service's record of a task or row. */
export function tieredOf(raw: Rec): Tiered {
  const tier = tierOf(raw)
  return { tier, tierLabel: TIER_LABELS[tier], overdue: tier !== 'info' && raw.overdue === true }
}

/** For sorting: the most urgent tier has rank 0. */
export const tierRank = ({ tier }: Pick<Tiered, 'tier'>): number => TIERS.indexOf(tier)

/** The status to show. For tier `info`, 待处理 replaces an overdue status. */
export const tierStatus = ({ tier }: Pick<Tiered, 'tier'>, status: string): string =>
  tier === 'info' && (status === 'overdue' || status === '已逾期') ? '待处理' : status
