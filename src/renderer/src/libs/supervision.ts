import { shallowReactive } from 'vue'
import { num } from '../../../core/readers'
import { shape } from '../../../core/shapes'
import type { Accepted } from '../../../core/shapes'
import { createTurn } from '../../../core/turn'
import { dubanApi } from './duban_api'
import { registerReset } from './resets'

const numOrNone = (value: unknown) => num(value) ?? 0

/** How many supervised tasks wait for a person, and for those whom they supervise. */
export const parseSummary = shape(
  { mine: num },
  { mineNew: numOrNone, mineOverdue: numOrNone, check: num, teamOverdue: num },
)
type DubanSummary = Accepted<typeof parseSummary>

export const tdDuban = shallowReactive({ summary: null as DubanSummary | null })

const turn = createTurn()

registerReset('supervision', () => {
  turn.next()
  tdDuban.summary = null
})

/** A failure leaves the last counts. */
export async function loadTdSummary() {
  const mine = turn.next()
  const { ok, data } = await dubanApi.summary()
  if (ok && turn.isCurrent(mine)) tdDuban.summary = parseSummary(data) ?? tdDuban.summary
}
