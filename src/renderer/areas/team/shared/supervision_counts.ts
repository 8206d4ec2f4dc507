import { shallowReactive } from 'vue'
import { num } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { createTurn } from '../../../../core/tools/turn'
import { registerReset } from '../../../base/resets'
import { dubanApi } from './duban_api'

const numOrNone = (value: unknown) => num(value) ?? 0

/** Counts of supervised tasks: the user's own, and those of the people whom the user supervises. */
export const parseSummary = shape(
  { mine: num },
  { mineNew: numOrNone, mineOverdue: numOrNone, check: num, teamOverdue: num },
)
type DubanSummary = Accepted<typeof parseSummary>

export const tdDuban = shallowReactive({ summary: null as DubanSummary | null })

const turn = createTurn()

registerReset(() => {
  turn.next()
  tdDuban.summary = null
})

/** Loads the counts and returns the HTTP status. After a failure the last counts stay. */
export async function loadTdSummary() {
  const mine = turn.next()
  const { ok, status, data } = await dubanApi.summary()
  if (ok && turn.isCurrent(mine)) tdDuban.summary = parseSummary(data) ?? tdDuban.summary
  return status
}
