import { shallowReactive } from 'vue'
import { isObj, num } from '../../../core/readers'
import { createTurn } from '../../../core/turn'
import { dubanApi } from './duban_api'
import { registerReset } from './resets'

/** How many supervised tasks wait for the person. */
export const tdDuban = shallowReactive({ mine: 0 })

const turn = createTurn()

registerReset('supervision', () => {
  turn.next()
  tdDuban.mine = 0
})

/** A failure leaves the last count. */
export async function loadTdSummary() {
  const mine = turn.next()
  const { ok, data } = await dubanApi.summary()
  const waiting = ok && isObj(data) ? num(data.mine) : null
  if (turn.isCurrent(mine) && waiting !== null) tdDuban.mine = waiting
}
