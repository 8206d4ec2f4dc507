/** The latest sales of each shop, the highest first. */
import { isoDate } from '../../../../core/tools/days'
import {
  nonBlank,
  isObj,
  validEntries,
  num,
  str,
  wholeNumber,
} from '../../../../core/tools/readers'
import { listOf, shape, text } from '../../../../core/tools/shapes'
import type { Accepted, Reader } from '../../../../core/tools/shapes'
import { latestDays, parseScope, safeLinkPath } from './small_readers'

/**
 * Without the permission, `profit` is null even if the service sent a figure, so it can't reach
 * the page.
 */
const dayReader = (withProfit: boolean) =>
  shape(
    { date: isoDate },
    { payAmount: num, payOrders: wholeNumber, profit: withProfit ? num : () => null },
  )

type ReadDay = ReturnType<typeof dayReader>

/**
 * The total is read like a shop; just the readers for its code and name differ.
 */
const statReader = (shopCode: Reader<string | null>, shopName: Reader<string>, day: ReadDay) =>
  shape(
    { shopCode },
    {
      shopName,
      latest: day,
      previous: day,
      // Entries without a valid date are dropped first, so they take up none of the seven places.
      trend: (value) => latestDays(validEntries(value, day), 7),
    },
  )

const totalName = (value: unknown) => nonBlank(value) ?? '合计'

const readPending = shape({ text: nonBlank }, { shopCode: nonBlank, linkPath: safeLinkPath })

const MAX_SHOPS = 50

type Stat = Accepted<ReturnType<typeof statReader>>

/** Shops without an amount come last. */
const byAmount = (a: Stat, b: Stat) =>
  (b.latest?.payAmount ?? -Infinity) - (a.latest?.payAmount ?? -Infinity) || 0

export function parseShops(value: unknown) {
  if (!isObj(value) || !Array.isArray(value.shops)) return null
  const canSeeProfit = value.can_see_profit === true
  const day = dayReader(canSeeProfit)
  // Sorting before cutting keeps the 50 shops with the highest amounts. For two shops without an
  // amount, `byAmount` subtracts -Infinity from -Infinity, which is NaN; its `|| 0` turns that
  // into a tie, so they keep the service's order.
  return Object.freeze({
    companyName: text(value.company_name),
    asOfDate: isoDate(value.as_of_date),
    canSeeProfit,
    scope: parseScope(value.scope),
    total: statReader(str, totalName, day)(value.total),
    shops: validEntries(value.shops, statReader(nonBlank, text, day))
      .sort(byAmount)
      .slice(0, MAX_SHOPS),
    pending: listOf(readPending, 10)(value.pending) ?? [],
  })
}
