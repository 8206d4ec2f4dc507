import { deflateRawSync } from 'node:zlib'
import { shanghaiDate } from '../../../../src/core/tools/days'
import { zipOf } from '../../../../src/core/tools/zip'
import { COMPANIES } from '../../data/companies'
import { createRandom, seedOf } from '../../data/random'
import { notFound, Reply } from '../../router'

export interface SampleOrders {
  /** The shop's name in its seller account. */
  readonly seller: string
  readonly days: readonly string[]
  /** Orders per day. */
  readonly orders?: number
  /** Column titles, if they differ from those of a real export. */
  readonly heads?: readonly string[]
}

/** A fixed date, so that the same orders always give the same file. */
const MADE = new Date('2026-01-05T09:00:00+08:00')

const HEADS = ['订单编号', '卖家会员名', '买家会员名', '订单创建时间', '收货地址', '实付款']

/** Creates a workbook like those that shops export: compressed, with a table of shared strings. */
export function sampleWorkbook({ seller, days, orders = 12, heads = HEADS }: SampleOrders) {
  const random = createRandom(seedOf(seller + days.join()))
  const texts = new Map<string, number>()
  const shared = (text: string) => {
    const at = texts.get(text) ?? texts.size
    texts.set(text, at)
    return `t="s"><v>${at}</v>`
  }
  const row = (cells: readonly string[], at: number) => {
    const written = cells.map(
      (cell, column) => `<c r="${'ABCDEF'[column] ?? 'G'}${at + 1}" ${cell}</c>`,
    )
    return `<row r="${at + 1}">${written.join('')}</row>`
  }
  const rows = days.flatMap((day) =>
    Array.from({ length: orders }, () => [
      shared(String(random.integer(1e15, 9e15))),
      shared(seller),
      shared(`买家${random.integer(1000, 9999)}`),
      shared(`${day} ${random.integer(10, 21)}:${random.integer(10, 59)}:00`),
      shared(`样例路 ${random.integer(1, 900)} 号 ${random.next().toString(36)}`),
      `><v>${random.integer(20, 4000)}</v>`,
    ]),
  )
  const sheet = [heads.map(shared), ...rows].map(row).join('')
  const strings = [...texts.keys()].map((text) => `<si><t>${text}</t></si>`).join('')
  const file = (name: string, text: string) => ({
    name,
    text,
    packed: deflateRawSync(text, { level: 1 }),
  })
  return zipOf(
    [
      file('xl/worksheets/sheet1.xml', `<worksheet><sheetData>${sheet}</sheetData></worksheet>`),
      file('xl/sharedStrings.xml', `<sst>${strings}</sst>`),
    ],
    MADE,
  )
}

/**
 * Returns a workbook with a shop's sample orders. `from` and `to` in the query are the first and
 * the last day, as numbers of days before today. The default is yesterday.
 */
export function sampleFile(code: string, query: URLSearchParams) {
  const shop = COMPANIES.flatMap(({ shops }) => shops).find((each) => each.code === code)
  if (!shop) throw notFound()
  const from = Number(query.get('from') ?? 1)
  const to = Number(query.get('to') ?? from)
  const now = Date.now()
  const days = Array.from({ length: from - to + 1 }, (_, at) => shanghaiDate(at - from, now))
  const name = encodeURIComponent(`${shop.name} ${days[0] ?? ''}.xlsx`)
  return new Reply(200, sampleWorkbook({ seller: shop.name, days }), {
    'Content-Type': 'application/octet-stream',
    'Content-Disposition': `attachment; filename*=UTF-8''${name}`,
  })
}
