/** Creates an .xlsx workbook with one sheet of text cells. */
import { zipOf } from './zip'

const WORKBOOK_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export interface Sheet {
  readonly name: string
  /** The width of each column in characters; at most 26 columns. */
  readonly widths: readonly number[]
  /** The first row is the header. */
  readonly rows: readonly (readonly string[])[]
}

/** Maximum characters in a cell. If one is longer, spreadsheet programs report a damaged file. */
const CELL_MAX = 32_767

/** Characters that XML doesn't allow. */
const FORBIDDEN = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g
const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
}

const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign)

/**
 * Returns the text of a cell for XML: without forbidden characters, cut to the maximum length and
 * escaped. The cut never splits a surrogate pair.
 */
export const cellXml = (text: string): string =>
  escaped(
    text
      .replace(FORBIDDEN, '')
      .slice(0, CELL_MAX)
      .replace(/[\ud800-\udbff]$/, ''),
  )

const columnName = (index: number) => String.fromCharCode(65 + index)

function sheetXml({ widths, rows }: Sheet): string {
  const columns = widths.map((width, at) => {
    const place = String(at + 1)
    return `<col min="${place}" max="${place}" width="${String(width)}" customWidth="1"/>`
  })
  const lines = rows.map((cells, at) => {
    const number = String(at + 1)
    const texts = cells.map(
      (text, column) =>
        `<c r="${columnName(column)}${number}" t="inlineStr"><is><t xml:space="preserve">${cellXml(text)}</t></is></c>`,
    )
    return `<row r="${number}">${texts.join('')}</row>`
  })
  return `<worksheet xmlns="${MAIN}"><cols>${columns.join('')}</cols><sheetData>${lines.join('')}</sheetData></worksheet>`
}

const HEAD = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const SCHEMAS = 'http://schemas.openxmlformats.org'
const MAIN = `${SCHEMAS}/spreadsheetml/2006/main`
const PACKAGE = `${SCHEMAS}/package/2006`
const LINKS = `${SCHEMAS}/officeDocument/2006/relationships`
const XML = 'application/xml'
const LINKS_TYPE = 'application/vnd.openxmlformats-package.relationships+xml'

const override = (part: string, type: string) =>
  `<Override PartName="/xl/${part}" ContentType="${WORKBOOK_TYPE.replace('.sheet', `.${type}+xml`)}"/>`

const link = (type: string, target: string) =>
  `<Relationships xmlns="${PACKAGE}/relationships"><Relationship Id="rId1" Type="${LINKS}/${type}" Target="${target}"/></Relationships>`

/** Returns the content of the .xlsx file. `at` is the modification time of the files inside. */
export function workbookOf(sheet: Sheet, at: Date): Uint8Array<ArrayBuffer> {
  const parts: readonly (readonly [name: string, xml: string])[] = [
    [
      '[Content_Types].xml',
      `<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="${LINKS_TYPE}"/><Default Extension="xml" ContentType="${XML}"/>${override('workbook.xml', 'sheet.main')}${override('worksheets/sheet1.xml', 'worksheet')}</Types>`,
    ],
    ['_rels/.rels', link('officeDocument', 'xl/workbook.xml')],
    [
      'xl/workbook.xml',
      `<workbook xmlns="${MAIN}" xmlns:r="${LINKS}"><sheets><sheet name="${escaped(sheet.name)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    ],
    ['xl/_rels/workbook.xml.rels', link('worksheet', 'worksheets/sheet1.xml')],
    ['xl/worksheets/sheet1.xml', sheetXml(sheet)],
  ]
  return zipOf(
    parts.map(([name, xml]) => ({ name, text: HEAD + xml })),
    at,
  )
}
