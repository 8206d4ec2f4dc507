/** Made-up sales of each shop and day. Every screen gets the same figures. */
import { addDays, daysBetween, weekdayOf } from '../../../src/core/tools/days'
import type { Shop } from './companies'
import { createRandom, seedOf } from './random'

export interface Sales {
  readonly pay_orders: number
  readonly pay_amount: number
  readonly ship_orders: number
  readonly ship_amount: number
  readonly profit: number
  readonly ad_spend: number
  readonly buyers: number
  readonly dropship_buyers: number
  readonly new_buyers: number
}

export type Figure = keyof Sales

/** Factors by weekday, starting with Sunday: businesses order less at the weekend. */
const WEEK = [0.55, 1.15, 1.1, 1.04, 1, 0.96, 0.7]

const cents = (amount: number) => Math.round(amount * 100) / 100

/**
 * The seed combines shop and day, so the figures don't depend on which day is asked for first. The
 * draws must keep their order, since an extra one in the middle would change every figure after
 * it.
 */
function workOut({ code, size }: Shop, day: string): Sales {
  const random = createRandom(seedOf(code + day))
  // A wave of 91 days that moves between 0.88 and 1.12. It starts at 1 on 2026-01-01, and a day
  // that can't be read counts as that date.
  const season = 1 + 0.12 * Math.sin((2 * Math.PI * (daysBetween('2026-01-01', day) ?? 0)) / 91)
  // A shop of size 100 on Thursday, 2026-01-01, has weekday and season factors of 1, so it gets 86
  // to 114 orders.
  const pay_orders = Math.round(
    size * (WEEK[weekdayOf(day)] ?? 1) * season * (0.86 + random.next() * 0.28),
  )
  // The shop's code fixes a base of 58 to 127, and each day adds less than 9.
  const price = 58 + (seedOf(code) % 70) + random.next() * 9
  const ship_orders = Math.round(pay_orders * (0.9 + random.next() * 0.12))
  const pay_amount = cents(pay_orders * price)
  const ad_spend = cents(pay_amount * (0.045 + random.next() * 0.02))
  const buyers = Math.round(pay_orders * 0.78)
  return {
    pay_orders,
    pay_amount,
    ship_orders,
    ship_amount: cents(ship_orders * price),
    profit: cents(pay_amount * (0.13 + random.next() * 0.05) - ad_spend),
    ad_spend,
    buyers,
    dropship_buyers: Math.round(buyers * 0.41),
    new_buyers: Math.round(buyers * (0.05 + random.next() * 0.04)),
  }
}

/**
 * Shared by everything in the process and never emptied. The size isn't part of the key, so a code
 * must stand for one shop.
 */
const known = new Map<string, Sales>()

export function salesOf(shop: Shop, day: string): Sales {
  const key = `${shop.code} ${day}`
  const sales = known.get(key) ?? workOut(shop, day)
  known.set(key, sales)
  return sales
}

/** All days from `from` to `to`, both included. */
export function daysFrom(from: string, to: string) {
  // The same day twice gives 0 + 1 = 1 day. An unreadable date gives -1 + 1 = 0, and a reversed
  // range is raised to 0, so both return an empty list.
  const length = (daysBetween(from, to) ?? -1) + 1
  return Array.from({ length: Math.max(0, length) }, (_, index) => addDays(from, index))
}

/**
 * Rounds once more at the end, because adding decimal amounts leaves tiny binary remainders.
 * Without shops or days the total is 0.
 */
export const total = (shops: readonly Shop[], days: readonly string[], figure: Figure): number =>
  cents(
    shops.reduce(
      (sum, shop) => sum + days.reduce((part, day) => part + salesOf(shop, day)[figure], 0),
      0,
    ),
  )
