/**
 * The filters of the top bar: company, shop, caliber (口径) and period. Screens reload when a filter
 * that they use changes.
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
  /** The company that head office chose; null for the whole group. */
  pick: null as string | null,
  shop: null as string | null,
  caliber: metricOf(readStorage(CALIBER_KEY)),
  period: '7d' as TopPeriod,
})

const chosen = shallowReactive(initial())

/** Resets the filters, except the caliber, which is stored on the computer. */
export const resetTdView = () => void Object.assign(chosen, initial())
registerReset(resetTdView)

export const tdView = readonly(
  reactive({
    /** The analysis site's company code; "group" for all. */
    company: computed(() => chosen.pick ?? 'group'),
    shop: computed(() => chosen.shop ?? ''),
    caliber: computed(() => chosen.caliber),
    period: computed(() => chosen.period),
    /** Changes whenever one of the filters does. */
    key: computed(() => JSON.stringify([chosen.pick, chosen.shop, chosen.caliber, chosen.period])),
  }),
)

/** Sets the company and clears the shop, as each company has its own shops. */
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

/** A term for the chosen caliber, such as "发货订单". */
export const caliberWord = (kind: CaliberKind): string => caliberWordOf(kind, chosen.caliber)
