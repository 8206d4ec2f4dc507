/** How pressing a piece of work is. The rules are the same for tasks and for the rows of lists. */
import { oneOf } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'

export const TIERS = ['must', 'week', 'info'] as const
export type Tier = (typeof TIERS)[number]

const LABELS: Readonly<Record<Tier, string>> = { must: '必办', week: '本周', info: '知会' }

const isTier = oneOf(TIERS)

export function tierOf({ tier, urgency }: Rec): Tier {
  if (isTier(tier)) return tier
  return urgency === 'urgent' ? 'must' : 'week'
}

export const tierLabelOf = (row: Rec): string => LABELS[tierOf(row)]

/** Lists begin with the lowest rank. */
export const tierRank = (row: Rec): number => TIERS.indexOf(tierOf(row))

/** What is only for information is never late. */
export const overdueOf = (row: Rec): boolean => tierOf(row) !== 'info' && row.overdue === true

/** A state as it is shown: nothing that is only for information reads as late. */
export const tierStatus = (row: Rec, status: string): string =>
  tierOf(row) === 'info' && (status === 'overdue' || status === '已逾期') ? '待处理' : status
