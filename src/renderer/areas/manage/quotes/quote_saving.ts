/**
 * Saves a single quote. The service stores all quotes as one text, so the whole text is loaded,
 * changed and sent back.
 */
import type { ApiResult } from '../../../../shared/records'
import { readResponse } from '../../../base/model_kit/load_result'
import { withMalformedText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { failureOf } from '../shared/manage_texts'
import { identicalQuotes, quoteListOf, withQuote } from './quote_list'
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

/** Runs saves one after another: two at the same time would overwrite each other's changes. */
let before: Promise<unknown> = Promise.resolve()
function inTurn<T>(save: () => Promise<T>): Promise<T> {
  const mine = before.then(save)
  before = mine.catch(() => null)
  return mine
}

/**
 * Creates the save function of one form, which resolves to the reason for a failure, else to null.
 * `show` is called with every list that the service returns.
 */
export function createQuoteSaving(
  { list, save }: QuoteRequests,
  edited: Quote | null,
  show: (list: string) => void,
) {
  let old = edited
  /** The quote that was sent last, and how many identical ones the list had before. */
  let sent: { readonly fields: QuoteFields; readonly others: number } | null = null

  return (fields: QuoteFields, isSame: () => boolean) =>
    inTurn(async () => {
      // Others may have changed the list since it was loaded.
      const { data: current, text } = readResponse(await list(), quoteListOf, listFailureText)
      if (current === null) return text
      if (!isSame()) return null
      show(current)
      // If the last response was lost, the quote may have been saved: then it is replaced, not
      // added again.
      const alike = sent ? identicalQuotes(current, sent.fields) : []
      if (sent && alike.length > sent.others) old = alike.at(-1) ?? old
      const newList = withQuote(current, fields, old)
      if (newList === null) return '这一句刚被别人改过，请关闭后重新打开再改'
      sent = { fields: { ...fields }, others: identicalQuotes(current, fields).length }
      const response = await save(newList)
      const saved = readResponse(response, quoteListOf, saveFailureText)
      if (saved.data === null) return writeFailureText(response, saved.text)
      show(saved.data)
      return null
    })
}
