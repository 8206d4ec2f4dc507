import { addDays } from '../../../../src/core/tools/days'
import type { Company, Shop } from '../../data/companies'

/** An order file that was uploaded. */
export interface Upload {
  readonly company: string
  readonly sha256: string
  readonly at: number
  readonly username: string
  readonly fileName: string
  readonly shop: string
  readonly start: string
  readonly end: string
  /** Why the data centre rejects the file; null if it imports the orders. */
  readonly fault: string | null
}

/**
 * The gaps in every shop's data: [from, to, kind, part, due, note]. `from` and `to` are days before
 * today, `due` is days from today.
 */
const GAPS = [
  [9, 7, 'supplement', '', -2, '采集断了三天'],
  [4, 4, 'daily', '', -1, ''],
  [3, 3, 'daily', '', 0, ''],
  [2, 2, 'daily', '', 0, ''],
  [1, 1, 'daily', '午间批', 0, ''],
  [1, 1, 'daily', '晚间批', 1, ''],
  [30, 1, 'weekly', '', 2, '只要已付款的订单'],
  [40, 39, 'redo', '', 3, '上次缺了退款列'],
] as const

type Result = (upload: Upload) => string

/**
 * The state of a gap's newest upload. Uploads that cover the whole gap and weren't rejected take
 * precedence over all others.
 */
function stateOf(start: string, end: string, uploads: readonly Upload[], result: Result) {
  const states = uploads
    .filter((each) => each.start <= end && each.end >= start)
    .map((each) => {
      const state = result(each)
      if (state === 'rejected') return 'bad'
      return each.start <= start && each.end >= end
        ? state.replace('uploaded', 'pending')
        : 'partial'
    })
  return states.find((state) => state === 'pending' || state === 'imported') ?? states[0] ?? 'none'
}

const segmentsOf = (shop: Shop, today: string, uploads: readonly Upload[], result: Result) =>
  GAPS.map(([from, to, kind, part, due, note]) => {
    const [start_date, end_date] = [addDays(today, -from), addDays(today, -to)]
    const own = uploads.filter((each) => each.shop === shop.code)
    return {
      shop_name: shop.code,
      start_date,
      end_date,
      kind,
      part,
      note,
      overdue: due < 0,
      deadline: addDays(today, due),
      upload: stateOf(start_date, end_date, own, result),
    }
  })

/** The gaps of these companies' data, the overdue ones first. */
export const segmentsOfDay = (
  companies: readonly Company[],
  today: string,
  uploads: readonly Upload[],
  result: Result,
) =>
  companies
    .flatMap(({ shops }) => shops.flatMap((shop) => segmentsOf(shop, today, uploads, result)))
    .sort((one, other) => Number(other.overdue) - Number(one.overdue))

const RETURNED = '表头少了「订单创建时间」，请按导出路径重新导出'

/**
 * Sample uploads of the last 15 days. One of the newest was rejected. The oldest have an e-mail
 * address as user name, as uploads from old website accounts do.
 */
export const formerUploads = (
  { id, shops }: Company,
  names: readonly string[],
  now: { readonly today: string; readonly at: (daysAgo: number, minutes: number) => number },
): readonly Upload[] =>
  Array.from({ length: 15 }, (_, days) =>
    shops.slice(0, 2).map((shop, at): Upload => {
      const day = addDays(now.today, -(days + 11))
      const isReturned = days === 0 && at === 1
      return {
        company: id,
        sha256: `sample ${shop.code} ${day}`,
        at: now.at(days + 1, at * 7),
        username:
          days > 12 ? `${id.toLowerCase()}@lanhe.example` : (names[days % names.length] ?? ''),
        fileName: `${shop.name} ${day}.xlsx`,
        shop: shop.code,
        start: day,
        end: day,
        fault: isReturned ? RETURNED : null,
      }
    }),
  ).flat()
