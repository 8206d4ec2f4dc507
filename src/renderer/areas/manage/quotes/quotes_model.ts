/*
 * Runs the screen that lists, edits and exports the daily quotes and shows today's one. The stored
 * text in `list` is the single source: `quotes` is parsed from it, and a save writes the service's
 * newest text back into it. `edit` opens a form with its own save function, which loads the
 * current text, changes one line and sends it all back. Today's quote is loaded separately.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { withMalformedText } from '../../../base/requests/status_text'
import { createForm } from '../../../kit/dialogs/form'
import type { Form } from '../../../kit/dialogs/form'
import { askFor, holdsRole } from '../shared/account_roles'
import { failureOf } from '../shared/manage_texts'
import { dailyQuoteOf, faultOf, quoteListOf, quotesOf, TOPICS } from './quote_list'
import type { Quote, QuoteFields } from './quote_list'
import { createQuoteSaving, listFailureText } from './quote_saving'
import type { QuoteRequests } from './quote_saving'

export interface QuotesDeps extends Pick<
  ScreenDeps,
  'person' | 'who' | 'now' | 'toast' | 'saveCsv'
> {
  readonly requests: QuoteRequests & { readonly today: () => Promise<ApiResult> }
}

const todayFailureText = withMalformedText(failureOf('今天这句'), '今天这句返回不完整，请刷新')

export function createQuotes({ person, who, now, toast, saveCsv, requests }: QuotesDeps) {
  const state = shallowReactive({
    /** The form that was opened last; `quote` is null for a new quote. */
    edited: null as { readonly quote: Quote | null; readonly form: Form<QuoteFields> } | null,
    shown: null as Quote | null,
  })
  // Either role is enough. Both loads depend on this value.
  const mayEdit = computed(() => holdsRole(person(), 'platform_admin', 'hq'))

  const list = createLoad({
    scope: () => mayEdit.value,
    ask: () =>
      askFor(mayEdit.value, async () =>
        readResponse(await requests.list(), quoteListOf, listFailureText),
      ),
  })
  const today = createLoad({
    scope: () => mayEdit.value,
    ask: () =>
      askFor(mayEdit.value, async () =>
        readResponse(await requests.today(), dailyQuoteOf, todayFailureText),
      ),
  })
  // Without a loaded text there are no quotes. Comments and blank lines stay in the text but don't
  // appear here.
  const quotes = computed(() => quotesOf(list.state.data ?? ''))

  function edit(quote: Quote | null) {
    const { text = '', author = '', source = '', topic = '' } = quote ?? {}
    // Created once per form, not per save: it remembers what was sent last, so a retry after a
    // lost response doesn't add the quote twice. The callback puts each list from the service on
    // the screen, even if the save then fails.
    const save = createQuoteSaving(requests, quote, (text) => list.change(() => text))
    const form = createForm<QuoteFields>(
      { text, author, source, topic: topic || TOPICS[0] },
      {
        // The text is checked before any request is made. `isSame` goes along so that the save can
        // stop if the person has changed after the list was loaded.
        async save(fields, { isSame }) {
          const fault = faultOf(fields)
          if (fault) return { text: fault, fields: ['text'] }
          return save(fields, isSame)
        },
        done() {
          toast.success(quote ? '已保存这一句' : '已加一句')
          // The saved quote may be the one shown today, so that is loaded again. The list needs no
          // reload, since the save has already updated it.
          void today.load()
        },
        toast,
        who,
      },
    )
    state.edited = { quote, form }
  }

  return reactive({
    state,
    list,
    today,
    quotes,
    mayEdit,
    edit,
    // Writes the parsed quotes, so comment lines in the stored text are left out of the file.
    exportQuotes() {
      saveRows(
        { saveCsv, toast },
        {
          name: `每日寄语_${shanghaiDate(0, now())}`,
          rows: quotes.value,
          failureText: list.state.text,
          columns: [
            ['文案', ({ text }) => text],
            ['作者', ({ author }) => author],
            ['来源', ({ source }) => source],
            ['主题', ({ topic }) => topic],
          ],
        },
      )
    },
  })
}
