import { Reply } from './router'

const quoted = (cell: unknown) => `"${String(cell).replaceAll('"', '""')}"`

/**
 * The header that names the downloaded file. Node sends headers as Latin-1, so the bytes of the
 * UTF-8 name are passed as Latin-1 characters.
 */
const attachment = (name: string) => ({
  'Content-Disposition': `attachment; filename="${Buffer.from(name).toString('latin1')}"`,
})

/** A table as a CSV file, with the byte order mark (BOM) that makes Excel read it as UTF-8. */
export const csvReply = (rows: readonly (readonly unknown[])[], name = '') =>
  new Reply(200, `\uFEFF${rows.map((row) => row.map(quoted).join(',')).join('\r\n')}`, {
    'Content-Type': 'text/csv; charset=utf-8',
    ...(name && attachment(name)),
  })
