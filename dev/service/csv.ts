import { Reply } from './router'

const quoted = (cell: unknown) => `"${String(cell).replaceAll('"', '""')}"`

/** Header values are bytes; a web server writes a Chinese name as it stands. */
const attachment = (name: string) => ({
  'Content-Disposition': `attachment; filename="${Buffer.from(name).toString('latin1')}"`,
})

/** A table as the file that spreadsheet programs open. */
export const csvReply = (rows: readonly (readonly unknown[])[], name = '') =>
  new Reply(200, `\uFEFF${rows.map((row) => row.map(quoted).join(',')).join('\r\n')}`, {
    'Content-Type': 'text/csv; charset=utf-8',
    ...(name && attachment(name)),
  })
