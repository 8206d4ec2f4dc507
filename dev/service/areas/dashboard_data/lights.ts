/**
 * Shows as a red, yellow or green light whether a shop's data are up to date. Some sources always lag
 * behind, so that screens have late data to show.
 */
import { addDays } from '../../../../src/core/tools/days'
import { groupBy } from '../../../../src/core/tools/group_by'
import type { Company, Shop } from '../../data/companies'
import { createRandom, seedOf } from '../../data/random'

const SOURCES = [
  { group: 'orders', name: '订单' },
  { group: 'promo', name: '推广' },
  { group: 'stock', name: '库存' },
]

const LATE = [
  { color: 'red', days: 4, note: '采集账号要重新登录' },
  { color: 'yellow', days: 2, note: '正在分批回补' },
]

export interface Light {
  readonly shop: Shop
  readonly group: string
  readonly name: string
  readonly color: string
  readonly stopDate: string | null
  readonly note: string
}

const lightOf = (shop: Shop, source: (typeof SOURCES)[number], day: string): Light => {
  const late = LATE[createRandom(seedOf(shop.code + source.group)).integer(0, 8)]
  return {
    shop,
    ...source,
    color: late?.color ?? 'green',
    stopDate: late ? addDays(day, -late.days) : null,
    note: late?.note ?? '',
  }
}

export const lightsOf = ({ shops }: Company, day: string) =>
  shops.flatMap((shop) => SOURCES.map((source) => lightOf(shop, source, day)))

/** Days from the last data until the missing ones are expected. */
const DUE_DAYS = 4

export const dueOf = (stopDate: string) => addDays(stopDate, DUE_DAYS)

export const lightWire = ({ shop, group, name, color, stopDate, note }: Light) => ({
  shop_code: shop.code,
  shop_name: shop.name,
  group,
  group_text: name,
  color,
  stop_date: stopDate,
  due_date: stopDate && dueOf(stopDate),
  note,
})

export interface Gap {
  readonly until: string
  readonly sources: readonly string[]
}

/** A company's data sources that have stopped, grouped by the day of their last data. */
export function gapsOf(company: Company, day: string): Gap[] {
  const stopped = lightsOf(company, day).filter(({ stopDate }) => stopDate !== null)
  return [...groupBy(stopped, ({ stopDate }) => stopDate ?? '')].map(([until, lights]) => ({
    until,
    sources: [...new Set(lights.map(({ name }) => name))],
  }))
}

export const worstOf = (lights: readonly Light[]) =>
  ['red', 'yellow'].find((color) => lights.some((light) => light.color === color)) ?? 'green'

export const countOf = (lights: readonly Light[], color: string) =>
  lights.filter((light) => light.color === color).length
