/** Copies an answer's text, code and tables, and exports its tables. */
import { shallowReactive } from 'vue'
import { copyText } from '../../../base/model_kit/copy_text'
import type { CopyDeps } from '../../../base/model_kit/copy_text'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { clipboardText } from '../answer_text/plain_text'
import { csvFileName, tableToTsv } from '../records/table_files'
import type { Sheet } from '../records/table_files'

/**
 * In milliseconds. The outcome of copying an answer stays in `state.copied` this long.
 */
const SHOWN_MS = 2000
const NO_TEXT = '这条回答还没有文字，没有可复制的'

export interface AnswerExportDeps extends Pick<ScreenDeps, 'saveCsv' | 'now'> {
  readonly copy?: CopyDeps
}

export function createAnswerExport({ saveCsv, now, copy: deps }: AnswerExportDeps) {
  // `copied` holds the outcome of the last `copyAnswer`, or null when there is nothing to show.
  // Copying code or a table doesn't change it.
  const state = shallowReactive({ copied: null as boolean | null })
  let timer: ReturnType<typeof setTimeout> | undefined

  const copy = (text: string, done: string) =>
    copyText(text, { done, none: NO_TEXT, refused: '复制失败，请手动选择文字后复制' }, deps)

  return {
    state,
    async copyAnswer(text: string) {
      state.copied = await copy(clipboardText(text), '回答已复制')
      // Without this, the timer of an earlier copy could end the display of this one too soon.
      clearTimeout(timer)
      timer = setTimeout(() => (state.copied = null), SHOWN_MS)
    },
    copyCode: (code: string) => copy(code, '代码已复制'),
    copyTable: (sheet: Sheet) => copy(tableToTsv(sheet), '表格已复制'),
    saveTable({ title, columns, rows }: Sheet) {
      // The UTC date; the other exports of the assistant use that of Shanghai.
      const day = new Date(now()).toISOString().slice(0, 10)
      // The column titles become the first line of the file, but the number of rows in the message
      // doesn't count them.
      void saveCsv(csvFileName(title, day), [columns, ...rows], {
        keepNumbers: true,
        lastLineEnd: true,
        done: `已导出回答中已返回的 ${rows.length} 行`,
      })
    },
    // Cancels the pending reset of `copied`, so that no timer outlives its user.
    stop: () => clearTimeout(timer),
  }
}
