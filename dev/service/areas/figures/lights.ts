/** How fresh each shop's data are. A few sources always lag behind, so that there is something to see. */
import { addDays } from '../../../../src/core/tools/days'
import { createChance, seedOf } from '../../data/chance'
import type { Company, Shop } from '../../data/companies'

const SOURCES = [
  { group: 'orders', name: '订单' },
  { group: 'promo', name: '推广' },
  { group: 'stock', name: '库存' },
]

/**
 * Picked by index in `lightOf`, so the order matters.
 */
const LATE = [
  { color: 'red', days: 4, note: '采集账号要重新登录' },
  { color: 'yellow', days: 2, note: '正在分批回补' },
]

export interface Light {
  readonly shop: Shop
  readonly group: string
  readonly name: string
  readonly color: string
  /**
   * Day of the last data; null for a green light.
   */
  readonly stopDate: string | null
  readonly note: string
}

const lightOf = (shop: Shop, source: (typeof SOURCES)[number], day: string): Light => {
  // A draw of 0 gives red and 1 yellow; higher numbers find no entry and mean green. The day isn't
  // part of the seed, so a source keeps its colour while its stop date moves along with `day`.
  const late = LATE[createChance(seedOf(shop.code + source.group)).whole(0, 8)]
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

/**
 * Red is looked for first. An empty list counts as green.
 */
export const worstOf = (lights: readonly Light[]) =>
  ['red', 'yellow'].find((color) => lights.some((light) => light.color === color)) ?? 'green'

export const countOf = (lights: readonly Light[], color: string) =>
  lights.filter((light) => light.color === color).length
