/*
 * Reads the counts of a summary from a response; without a number in `mine`, the whole summary is
 * null.
 */
import { num, obj } from '../../../core/readers'

/** How much waits for a person, and for those whom they supervise. */
export interface DubanSummary {
  readonly mine: number
  readonly mineNew: number
  readonly mineOverdue: number
  readonly check: number | null
  readonly teamOverdue: number | null
}

export function parseSummary(answer: unknown): DubanSummary | null {
  const summary = obj(answer)
  const mine = num(summary?.mine)
  if (summary === null || mine === null) return null
  // A person's own counts fall back to 0, but `check` and `teamOverdue` stay null, so that an
  // absent count differs from zero.
  return Object.freeze({
    mine,
    mineNew: num(summary.mine_new) ?? 0,
    mineOverdue: num(summary.mine_overdue) ?? 0,
    check: num(summary.check),
    teamOverdue: num(summary.team_overdue),
  })
}
