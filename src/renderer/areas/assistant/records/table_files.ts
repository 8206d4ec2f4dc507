/** Exports answers and lists as CSV files, and turns tables into text for the clipboard. */
import { tsvText } from '../../../../core/tools/csv'
import { shanghaiDate } from '../../../../core/tools/days'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { V2Answer } from '../answer/ai_answer'
import { withoutMarkup } from '../answer_text/plain_text'

const NAME_LENGTH = 40

export interface Sheet {
  readonly title: string
  readonly columns: readonly string[]
  readonly rows: readonly (readonly string[])[]
}

export const csvFileName = (title: string, day: string) =>
  `${
    title
      .replace(/[\\/:*?"<>|]/g, '_')
      .replace(/\s/g, '')
      .slice(0, NAME_LENGTH) || '数据表'
  }_${day}.csv`

export const tableToTsv = ({ columns, rows }: Pick<Sheet, 'columns' | 'rows'>) =>
  tsvText([columns, ...rows])

/**
 * Returns the table to export for an answer, not CSV text: the answer's first table, or else its
 * text with a row for each line.
 */
export function answerCsv({ blocks, text }: Pick<V2Answer, 'blocks' | 'text'>): Sheet {
  const table = blocks.find(({ kind, columns }) => kind === 'table' && columns.length > 0)
  if (table) return table
  const lines = withoutMarkup(text)
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '')
  return { title: 'AI回答', columns: ['内容'], rows: lines.map((line) => [line]) }
}

export function exportCsv(
  { saveCsv, toast, now }: Pick<ScreenDeps, 'saveCsv' | 'toast' | 'now'>,
  { title, columns, rows }: Sheet,
) {
  if (rows.length === 0) return toast.info('现在没有可导出的内容')
  const name = csvFileName(title, shanghaiDate(0, now()))
  void saveCsv(name, [columns, ...rows], {
    keepNumbers: true,
    lastLineEnd: true,
    done: `已导出 ${rows.length} 行`,
  })
}
