/*
 * Checks the workbook writer together with the ZIP writer below it. A small reader unpacks the
 * finished bytes again, compares the headers, sizes and checksums with the data, and hands the XML
 * to the test. The text of single cells is tested separately, without an archive.
 */
import { expect, test } from 'vitest'
import { cellXml, workbookOf } from './workbook'
import { crc32 } from './zip'

/**
 * With `fatal`, malformed UTF-8 throws an error instead of turning into replacement characters.
 */
const utf8 = new TextDecoder('utf-8', { fatal: true })

/** Reads a ZIP archive from its central directory, as other programs do. */
function unpack(bytes: Uint8Array<ArrayBuffer>) {
  // The view covers the whole buffer, so `bytes` must start at its first byte for the offsets to
  // agree.
  const view = new DataView(bytes.buffer)
  const [u16, u32] = [
    (at: number) => view.getUint16(at, true),
    (at: number) => view.getUint32(at, true),
  ]
  // The end record has 22 bytes when the archive has no comment.
  const end = bytes.length - 22
  expect(u32(end)).toBe(0x06054b50)
  // The directory must end exactly where the end record begins.
  expect(u32(end + 16) + u32(end + 12)).toBe(end)
  let entry = u32(end + 16)
  return Array.from({ length: u16(end + 10) }, () => {
    const [size, nameSize, local] = [u32(entry + 24), u16(entry + 28), u32(entry + 42)]
    const name = utf8.decode(bytes.subarray(entry + 46, entry + 46 + nameSize))
    // The data follows the local header of 30 bytes and the name, as there is no extra field.
    const start = local + 30 + nameSize
    const data = bytes.subarray(start, start + size)
    expect([u32(entry), u32(local)]).toEqual([0x02014b50, 0x04034b50])
    // A file's local header and its directory entry agree.
    expect(bytes.subarray(entry + 6, entry + 32)).toEqual(bytes.subarray(local + 4, local + 30))
    expect([u32(entry + 16), u32(entry + 20)]).toEqual([crc32(data), size])
    const stamp = [u16(entry + 12), u16(entry + 14)]
    // The callbacks run in order and share `entry`, so each one must move it to the next directory
    // entry.
    entry += 46 + nameSize
    return { name, stamp, xml: utf8.decode(data) }
  })
}

test('a workbook is a ZIP archive of five XML files with the given modification time', () => {
  const parts = unpack(
    workbookOf(
      {
        name: '清单',
        widths: [18, 40],
        rows: [
          ['公司', '说明'],
          ['橙溪', ''],
        ],
      },
      new Date(2026, 2, 5, 9, 30, 17),
    ),
  )
  expect(parts.map(({ name }) => name)).toEqual([
    '[Content_Types].xml',
    '_rels/.rels',
    'xl/workbook.xml',
    'xl/_rels/workbook.xml.rels',
    'xl/worksheets/sheet1.xml',
  ])
  for (const { stamp, xml } of parts) {
    // 09:30:17 is 9 << 11 | 30 << 5 | 8, as seconds are halved; 5 March 2026 is 46 << 9 | 3 << 5 |
    // 5, with years counted from 1980.
    expect(stamp).toEqual([0x4bc8, 0x5c65])
    expect(xml).toMatch(/^<\?xml version="1\.0" encoding="UTF-8" standalone="yes"\?><\w/)
  }
  expect(parts[0]?.xml).toContain('openxmlformats-officedocument.spreadsheetml.sheet.main+xml"')
  expect(parts[4]?.xml).toContain(
    '<row r="2"><c r="A2" t="inlineStr"><is><t xml:space="preserve">橙溪</t></is></c>' +
      '<c r="B2" t="inlineStr"><is><t xml:space="preserve"></t></is></c></row>',
  )
})

test('crc32 returns the reference checksum of 123456789', () => {
  expect(crc32(new TextEncoder().encode('123456789'))).toBe(0xcbf43926)
})

test.each([
  [
    'special characters are escaped',
    `<a href="x">'&'</a>`,
    '&lt;a href=&quot;x&quot;&gt;&apos;&amp;&apos;&lt;/a&gt;',
  ],
  ['tabs and line breaks are kept', '一\t二\n三\r', '一\t二\n三\r'],
  ['characters that XML forbids are removed', '\u0001断\u000b\ufffe货\uffff', '断货'],
  // Forbidden characters don't count towards the limit, and an entity counts as one character.
  [
    'a long text is cut to 32,767 characters',
    `\u0001${'&'.repeat(32_768)}`,
    '&amp;'.repeat(32_767),
  ],
  ['an emoji at the limit is removed as a whole', `${'x'.repeat(32_766)}😀`, 'x'.repeat(32_766)],
])('text of a workbook cell: %s', (_, text, xml) => {
  expect(cellXml(text)).toBe(xml)
})
