/**
 * What the top bar has in view: company, shop, way of counting and period.
 * Every screen follows it and loads again when its `key` changes; only the top bar changes it.
 */
import { computed, reactive, readonly, shallowReactive } from 'vue'
import { readStorage, writeStorage } from '../local_storage'
import { registerReset } from '../resets'
import { caliberParam, caliberWordOf, metricOf } from './calibers'
import type { CaliberKind, OrderMetric } from './calibers'
import { TOP_PERIODS } from './periods'
import type { TopPeriod } from './periods'

const CALIBER_KEY = 'oa_td_caliber_v2'

const initial = () => ({
  /** The company that head office picked; null is the whole group. */
  pick: null as string | null,
  shop: null as string | null,
  caliber: metricOf(readStorage(CALIBER_KEY)),
  period: '7d' as TopPeriod,
})

const chosen = shallowReactive(initial())

/** The way of counting outlives the person, since it is remembered. */
export const resetTdView = () => void Object.assign(chosen, initial())
registerReset(resetTdView)

export const tdView = readonly(
  reactive({
    /** An analysis company code; "group" for all. */
    company: computed(() => chosen.pick ?? 'group'),
    shop: computed(() => chosen.shop ?? ''),
    caliber: computed(() => chosen.caliber),
    period: computed(() => chosen.period),
    /** Changes whenever one of the others does. */
    key: computed(() => JSON.stringify([chosen.pick, chosen.shop, chosen.caliber, chosen.period])),
  }),
)

/** Another company has other shops, so the chosen one goes. */
export function setTdCompany(company: string) {
  chosen.pick = company === 'group' ? null : company
  chosen.shop = null
}

export function setTdShop(shop: string) {
  chosen.shop = shop || null
}

export function setTdCaliber(metric: OrderMetric) {
  chosen.caliber = metric
  writeStorage(CALIBER_KEY, caliberParam(metric))
}

export function setTdPeriod(period: string) {
  chosen.period = TOP_PERIODS.find((each) => each === period) ?? chosen.period
}

/** A word such as "发货订单" for the way of counting in view. */
export const caliberWord = (kind: CaliberKind): string => caliberWordOf(kind, chosen.caliber)
