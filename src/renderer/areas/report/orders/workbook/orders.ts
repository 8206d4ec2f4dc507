/** Detects the shop and the days of the orders in a workbook. */
import { DAY_MS } from '../../../../../core/tools/days'
import { lookup } from '../../../../../core/tools/readers'
import { isShopHint } from '../../../../../shared/order_upload'
import { eachElement, plainText, runsText } from './markup'
import { createUnpacking } from './unpacking'
import { zipEntries } from './zip_entries'

type Bytes = Uint8Array<ArrayBuffer>

const SELLER = '卖家会员名'
const CREATED = '订单创建时间'
const SHEET = /^xl\/worksheets\/[^/]+\.xml$/
const STRINGS = 'xl/sharedStrings.xml'

const PLACE = /(?:^|\s)r="([A-Z]+)(\d+)"/
const TYPE = /(?:^|\s)t="([^"]*)"/
const VALUE = /<v(?:\s[^>]*)?>([^]*?)<\/v>/

/** The text of a cell. `strings` is the workbook's table of shared strings, as XML. */
function cellText(attributes: string, content: string, strings: readonly string[]): string {
  const type = TYPE.exec(attributes)?.[1]
  if (type === 'inlineStr') return runsText(content).trim()
  const value = VALUE.exec(content)?.[1]?.trim() ?? ''
  if (type !== 's') return plainText(value).trim()
  return value === '' ? '' : runsText(strings[Number(value)] ?? '').trim()
}

const WRITTEN_DAY = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})/
/** Day 0 of spreadsheet dates, which are stored as a number of days. */
const FIRST_DAY = Date.UTC(1899, 11, 30)

/** The day of a cell that has a date as text or as a spreadsheet number; empty for other cells. */
export function dayOf(time: string): string {
  const [, year, month = '', day = ''] = WRITTEN_DAY.exec(time) ?? []
  if (year) return [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-')
  const days = Math.floor(Number(time))
  const isCount = Number(time) > 1 && Number.isFinite(days)
  return isCount ? new Date(FIRST_DAY + days * DAY_MS).toISOString().slice(0, 10) : ''
}

export interface OrdersFound {
  readonly sellers: ReadonlySet<string>
  /** The days with orders, sorted. */
  readonly days: readonly string[]
}

/**
 * Finds the sellers and days in a workbook. Null unless the file is a zip archive with one sheet.
 * Throws if its contents are damaged or far too large.
 */
export async function findOrders(bytes: Bytes): Promise<OrdersFound | null> {
  const entries = zipEntries(bytes)
  const [sheet, another] = [...(entries ?? [])].filter(([name]) => SHEET.test(name))
  if (!sheet || another) return null
  const textsOf = createUnpacking(bytes)

  const strings: string[] = []
  const shared = entries?.get(STRINGS)
  if (shared) await eachElement(textsOf(shared), 'si', (_, content) => void strings.push(content))

  const sellers = new Set<string>()
  const days = new Set<string>()
  const columns = new Map<string, string>()
  await eachElement(textsOf(sheet[1]), 'c', (attributes, content) => {
    const [, column = '', row] = (content && PLACE.exec(attributes)) || []
    if (row === '1') columns.set(cellText(attributes, content, strings), column)
    else if (!column) return
    else if (column === columns.get(SELLER)) sellers.add(cellText(attributes, content, strings))
    else if (column === columns.get(CREATED))
      days.add(dayOf(cellText(attributes, content, strings)))
  })
  sellers.delete('')
  days.delete('')
  return { sellers, days: [...days].sort() }
}

/** The shop and days that an order file seems to cover, sent to the service with the file. */
export interface OrderHint {
  readonly shop: string
  readonly start: string
  readonly end: string
}

/** Null if the shop or the days are unclear. `shops` has the shop codes by seller name. */
export async function hintOf(
  bytes: Bytes,
  shops: Readonly<Record<string, string>>,
): Promise<OrderHint | null> {
  const found = await findOrders(bytes).catch(() => null)
  if (found === null) return null
  const codes = new Set([...found.sellers].map((seller) => lookup(shops, seller)).filter(Boolean))
  const [shop, another] = codes
  const [start, end] = [found.days[0], found.days.at(-1)]
  return shop && !another && isShopHint(shop) && start && end ? { shop, start, end } : null
}
