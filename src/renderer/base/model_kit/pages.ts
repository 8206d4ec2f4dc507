import type { ApiResult } from '../../../shared/records'
import { appFailureText } from '../requests/status_text'
import type { FailureText } from '../requests/status_text'
import type { LoadContext } from './load'
import { failed, loaded, unreadable } from './load_result'
import type { LoadResult } from './load_result'

/** One page of a list, or all pages joined. */
export interface Page {
  readonly items: readonly { readonly id: unknown }[]
  /**
   * The parameter for requesting the next page: a cursor, an offset, the last id or a page number.
   * Null on the last page.
   */
  readonly next: string | number | null
}

export interface PagesOptions<P extends Page> {
  /** Requests a page. `next` is null for the first page, then the `next` of the previous one. */
  readonly ask: (next: P['next']) => Promise<ApiResult>
  /** Returns null for a malformed response. */
  readonly read: (data: unknown, next: P['next']) => P | null
  readonly failureText?: FailureText
  /** For a list in a `createLoad`: the second argument that the load passes to its `ask`. */
  readonly reading?: LoadContext
  /**
   * - `whole`: shows the list once its last page has loaded
   * - `growing`: shows each page as soon as it has loaded
   * - `button`: loads one page, and another with each `more`; a reload loads as many rows as before
   */
  readonly rest?: 'whole' | 'growing' | 'button'
  /** Stops early when it returns true, such as after a number of rows or pages. */
  readonly enough?: (all: P, pages: number) => boolean
  /** Keeps the pages before a failed page. Otherwise the whole list fails. */
  readonly keepParts?: boolean
}

/**
 * Loads a paginated list, one page after another. Returns the last page with the items of all
 * pages; repeated items are merged by id. A page that points back to an earlier one counts as a
 * failure.
 *
 *     const pool = createLoad({
 *       ask: (_, reading) =>
 *         readPages({
 *           reading,
 *           rest: 'growing',
 *           ask: (cursor) => todoApi.list({ scope: 'pool', cursor }),
 *           read: poolPageOf,
 *         }),
 *     })
 */
export async function readPages<P extends Page>(options: PagesOptions<P>): Promise<LoadResult<P>> {
  const {
    ask,
    read,
    failureText = appFailureText,
    reading,
    rest = 'whole',
    enough,
    keepParts,
  } = options
  const held = (reading?.previous ?? null) as P | null
  const start = reading?.more ? held : null
  if (start?.next === null) return loaded(start)
  const items = new Map((start?.items ?? []).map((item) => [item.id, item]))
  const minItems = start ? 0 : (held?.items.length ?? 0)
  const requested = new Set<P['next']>()

  let last = start
  const all = (page: P): P => ({ ...page, items: [...items.values()] })
  for (let pages = 1; ; pages += 1) {
    const next: P['next'] = last?.next ?? null
    requested.add(next)
    const response = await ask(next)
    const page = response.ok ? read(response.data, next) : null
    if (page === null || (page.next !== null && requested.has(page.next))) {
      const failure = response.ok
        ? unreadable(failureText)
        : failed(failureText(response), response.status)
      return keepParts && last ? { ...failure, data: all(last) } : failure
    }
    for (const item of page.items) items.set(item.id, item)
    last = page
    const isOver = page.next === null || (rest === 'button' && items.size >= minItems)
    if (isOver || reading?.isCurrent() === false || enough?.(all(page), pages))
      return loaded(all(page))
    if (rest === 'growing') reading?.show(all(page))
  }
}
