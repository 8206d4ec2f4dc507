/** Saves one quote into the whole text that the service keeps. */
import type { ApiResult } from '../../../../shared/records'
import { readResponse } from '../../../base/model_kit/load_result'
import { withMalformedText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { failureOf } from '../shared/manage_texts'
import { likeQuote, quoteListOf, withQuote } from './quote_list'
import type { Quote, QuoteFields } from './quote_list'

export interface QuoteRequests {
  readonly list: () => Promise<ApiResult>
  readonly save: (list: string) => Promise<ApiResult>
}

export const listFailureText = withMalformedText(
  failureOf('每日寄语'),
  '寄语清单返回不完整，请刷新',
)
const saveFailureText = withMalformedText(failureOf('保存'), '保存结果返回不完整，请刷新核对')

/** Of two saves at a time the later one would undo the other, so each waits for those before it. */
let before: Promise<unknown> = Promise.resolve()
function inTurn<T>(save: () => Promise<T>): Promise<T> {
  const mine = before.then(save)
  before = mine.catch(() => null)
  return mine
}

/**
 * For one form, which may save more than once until it works. `show` is handed each text that the
 * service has; the answer is why nothing was saved, or null.
 */
export function createQuoteSaving(
  { list, save }: QuoteRequests,
  edited: Quote | null,
  show: (list: string) => void,
) {
  let old = edited
  /** What was sent last, and how many such quotes there were before. */
  let sent: { readonly fields: QuoteFields; readonly others: number } | null = null

  return (fields: QuoteFields, isSame: () => boolean) =>
    inTurn(async () => {
      // Others may have written since the list was read.
      const { data: current, text } = readResponse(await list(), quoteListOf, listFailureText)
      if (current === null) return text
      if (!isSame()) return null
      show(current)
      // An answer can be lost on its way though the quote was saved; it isn't added twice.
      const alike = sent ? likeQuote(current, sent.fields) : []
      if (sent && alike.length > sent.others) old = alike.at(-1) ?? old
      const whole = withQuote(current, fields, old)
      if (whole === null) return '这一句刚被别人改过，请关闭后重新打开再改'
      sent = { fields: { ...fields }, others: likeQuote(current, fields).length }
      const response = await save(whole)
      const saved = readResponse(response, quoteListOf, saveFailureText)
      if (saved.data === null) return writeFailureText(response, saved.text)
      show(saved.data)
      return null
    })
}
