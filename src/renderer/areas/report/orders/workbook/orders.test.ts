/*
 * Checks how the shop and days are read from an order workbook, using small zip archives built in
 * memory. `inline` and `row` write the XML of cells, and `workbook` wraps them in a sheet,
 * compresses it and zips it. The bytes then go through `hintOf` for the final hint or through
 * `findOrders` for the raw sellers and days. `dayOf` and `eachElement` are also called directly,
 * without an archive.
 */
import { expect, test } from 'vitest'
import { zipOf } from '../../../../../core/tools/zip'
import { eachElement } from './markup'
import { dayOf, findOrders, hintOf } from './orders'
import { createUnpacking } from './unpacking'
import { zipEntries } from './zip_entries'

const AT = new Date('2026-03-02T08:00:00Z')
/**
 * Two sellers share the code `cx1`, so different sellers can still mean one shop. The 41
 * characters of the last code are more than `isShopHint` accepts.
 */
const SHOPS = { 橙溪旗舰: 'cx1', '橙溪 & 童品': 'cx2', 橙溪分店: 'cx1', 太长: 'x'.repeat(41) }

async function deflated(text: string) {
  // Zip entries hold deflate data without a zlib header, which is also the format that
  // `createUnpacking` expects.
  const packed = new Blob([text]).stream().pipeThrough(new CompressionStream('deflate-raw'))
  return new Uint8Array(await new Response(packed).arrayBuffer())
}

/** A workbook as the shops export it: compressed, with a table of shared strings. */
async function workbook(sheet: string, strings: readonly string[] = [], more: string[] = []) {
  const files = [
    ['xl/worksheets/sheet1.xml', `<worksheet><cols><col min="1"/></cols>${sheet}</worksheet>`],
    ['xl/sharedStrings.xml', `<sst>${strings.map((text) => `<si>${text}</si>`).join('')}</sst>`],
    ...more.map((name) => [name, '<worksheet/>']),
  ] as const
  const packed = files.map(async ([name = '', text = '']) => ({
    name,
    text,
    packed: await deflated(text),
  }))
  return zipOf(await Promise.all(packed), AT)
}

const inline = (place: string, text: string) =>
  `<c r="${place}" t="inlineStr"><is><t xml:space="preserve">${text}</t></is></c>`
/**
 * The space before the seller heading is deliberate: the column is found only if headings are
 * trimmed.
 */
const HEAD = inline('A1', '订单编号') + inline('B1', ' 卖家会员名') + inline('C1', '订单创建时间')
/**
 * Column A is an empty, self-closed cell, which must not swallow the seller cell after it. The
 * time has no cell type, so its value is taken as it stands.
 */
const row = (at: number, seller: string, created: string) =>
  `<c r="A${at}" s="2"/>${inline(`B${at}`, seller)}<c r="C${at}"><v>${created}</v></c>`

test.each<[string, string, unknown]>([
  [
    'two sellers of one shop and an unknown seller give a hint with that shop',
    row(2, '橙溪旗舰', '2026/3/1 09:12:00') + row(3, '橙溪分店', '') + row(4, '外人', '2026-02-27'),
    { shop: 'cx1', start: '2026-02-27', end: '2026-03-01' },
  ],
  [
    'XML entities in the seller name are decoded',
    row(2, '橙溪 &amp; 童&#21697;', '46082.75'),
    { shop: 'cx2', start: '2026-03-01', end: '2026-03-01' },
  ],
  [
    'orders of two shops give no hint',
    row(2, '橙溪旗舰', '2026-03-01') + row(3, '橙溪 &amp; 童品', '2026-03-01'),
    null,
  ],
  ['orders without a valid date give no hint', row(2, '橙溪旗舰', '昨天'), null],
  ['a shop code that is too long gives no hint', row(2, '太长', '2026-03-01'), null],
  ['an invalid character reference gives no hint', row(2, '&#x110000;', '2026-03-01'), null],
])('hint about the shop and days of an order file: %s', async (_, rows, hint) => {
  expect(await hintOf(await workbook(HEAD + rows), SHOPS)).toEqual(hint)
})

// The seller in A2 is split into two runs that must be joined. B2 has an empty reference, which
// must not be read as index 0, and A3 points past the table, so both count as empty cells.
test('cells that refer to shared strings get their texts', async () => {
  const strings = [
    '<t>卖家会员名</t>',
    '<t>订单创建时间</t>',
    '<r><t>橙溪</t></r><r><t>旗舰</t></r>',
  ]
  const ref = (place: string, at: number | '') => `<c r="${place}" t="s"><v>${at}</v></c>`
  const sheet = ref('A1', 0) + ref('B1', 1) + ref('A2', 2) + ref('B2', '') + ref('A3', 99)
  const found = await findOrders(await workbook(`${sheet}<c r="B3"><v>46082</v></c>`, strings))
  expect(found).toEqual({ sellers: new Set(['橙溪旗舰']), days: ['2026-03-01'] })
})

test('no shop is detected in a damaged file, a workbook with two sheets or another kind of file', async () => {
  const rows = HEAD + row(2, '橙溪旗舰', '2026-03-01')
  const sound = await workbook(rows)
  // `slice` copies the bytes, so `sound` stays intact for the shortened and the original case.
  const broken = sound.slice()
  broken.fill(255, 60, 120)
  // Cutting off 30 bytes removes more than the 22 bytes of the record that ends an archive.
  const others = [
    new Uint8Array(0),
    new TextEncoder().encode('卖家会员名,订单创建时间'),
    sound.subarray(0, -30),
    broken,
    await workbook(rows, [], ['xl/worksheets/sheet2.xml']),
  ]
  for (const bytes of others) expect(await hintOf(bytes as never, SHOPS)).toBeNull()
})

// Day 0 is 1899-12-30, so 2 gives 1900-01-01. Fractions are the time of day and are dropped;
// numbers up to 1 aren't taken as dates.
test.each([
  ['2024/3/5 09:12:00', '2024-03-05'],
  ['45356', '2024-03-05'],
  ['45356.75', '2024-03-05'],
  ['2', '1900-01-01'],
  ['1', ''],
  ['', ''],
])('a cell with the time "%s" is read as the day "%s"', (time, day) => {
  expect(dayOf(time)).toBe(day)
})

test('XML elements are found wherever the text is split into pieces', async () => {
  const sheet = HEAD + row(2, '橙溪旗舰', '2026-03-01')
  const found: string[][] = []
  // Pieces of 1 and 7 characters cut through tags and texts; 1000 exceeds the length of the sheet,
  // which then arrives whole.
  for (const size of [1, 7, 1000]) {
    const pieces = (async function* () {
      for (let at = 0; at < sheet.length; at += size) yield sheet.slice(at, at + size)
    })()
    const cells: string[] = []
    await eachElement(pieces, 'c', (attributes, content) => void cells.push(attributes + content))
    found.push(cells)
  }
  expect(found[0]).toHaveLength(6)
  expect(found[1]).toEqual(found[0])
  expect(found[2]).toEqual(found[0])
})

test('reading a workbook is aborted if an element or the unpacked size is too large', async () => {
  // The cell is never closed. Its 2 MB are far below the default limit for unpacked data, so the
  // error comes from the search for elements.
  const bytes = await workbook(HEAD + `<c r="A2">${' '.repeat(2_000_000)}`)
  await expect(findOrders(bytes)).rejects.toThrow('too long or never closed')

  // 500,000 times 6 bytes make 3 MB, above the limit of 1,000,000 passed below.
  const many = await workbook('<row/>'.repeat(500_000))
  const sheet = zipEntries(many)?.get('xl/worksheets/sheet1.xml')
  const read = async () => {
    let length = 0
    // If the sheet weren't found, `read` would resolve to 0 and the expected rejection would fail
    // the test.
    if (sheet)
      for await (const text of createUnpacking(many, 1_000_000)(sheet)) length += text.length
    return length
  }
  await expect(read()).rejects.toThrow('unpacked workbook is too large')
})
