/** How pressing a piece of work is. The rules are the same for tasks and for the rows of lists. */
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
  /** What is only for information is never late. */
  readonly overdue: boolean
}

const isTier = isOneOf(TIERS)

function tierOf({ tier, urgency }: Rec): Tier {
  if (isTier(tier)) return tier
  return urgency === 'urgent' ? 'must' : 'week'
}

/** Takes the service's own record. */
export function tieredOf(raw: Rec): Tiered {
  const tier = tierOf(raw)
  return { tier, tierLabel: TIER_LABELS[tier], overdue: tier !== 'info' && raw.overdue === true }
}

/** Lists begin with the lowest rank. */
export const tierRank = ({ tier }: Pick<Tiered, 'tier'>): number => TIERS.indexOf(tier)

/** A state as it is shown: nothing that is only for information reads as late. */
export const tierStatus = ({ tier }: Pick<Tiered, 'tier'>, status: string): string =>
  tier === 'info' && (status === 'overdue' || status === '已逾期') ? '待处理' : status
