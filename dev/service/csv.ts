import { Reply } from './router'

const quoted = (cell: unknown) => `"${String(cell).replaceAll('"', '""')}"`

/** A table as the file that spreadsheet programs open. */
export const csvReply = (rows: readonly (readonly unknown[])[]) =>
  new Reply(200, `\uFEFF${rows.map((row) => row.map(quoted).join(',')).join('\r\n')}`, {
    'Content-Type': 'text/csv; charset=utf-8',
  })
