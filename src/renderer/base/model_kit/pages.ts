import type { ApiResult } from '../../../shared/records'
import { appFailureText } from '../requests/status_text'
import type { FailureText } from '../requests/status_text'
import type { LoadContext } from './load'
import { failed, loaded, unreadable } from './load_result'
import type { LoadResult } from './load_result'

/** One page, and in the end all of them as one. */
export interface Page {
  readonly items: readonly { readonly id: unknown }[]
  /**
   * What the next page is asked for with: a cursor, an offset, the last id, a page number. Null on
   * the last page.
   */
  readonly next: string | number | null
}

export interface PagesOptions<P extends Page> {
  /** Gets null for the first page, for the others what the page before named. */
  readonly ask: (next: P['next']) => Promise<ApiResult>
  /** Null for an answer that can't be read. */
  readonly read: (data: unknown, asked: P['next']) => P | null
  readonly failureText?: FailureText
  /** Handed on by the load that the pages belong to. */
  readonly reading?: LoadContext
  /**
   * - `whole`: the list is there once its last page is
   * - `growing`: the first page is there at once, and the others follow by themselves
   * - `button`: one page, then one with each `more`; a reread brings as many rows as there were
   */
  readonly rest?: 'whole' | 'growing' | 'button'
  /** Ends the reading early, as after so many rows or pages. */
  readonly enough?: (all: P, pages: number) => boolean
  /** Keeps what came before a page that fails; else all pages count, or none. */
  readonly keepParts?: boolean
}

/**
 * Reads a list that comes in pages, one after another: the last page with the items of all. An item
 * that comes twice counts once, and a page that leads back to an earlier one is a failure.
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
  const held = (reading?.held ?? null) as P | null
  const before = reading?.more ? held : null
  if (before?.next === null) return loaded(before)
  const items = new Map((before?.items ?? []).map((item) => [item.id, item]))
  const wanted = before ? 0 : (held?.items.length ?? 0)
  const asked = new Set<P['next']>()

  let last = before
  const all = (page: P): P => ({ ...page, items: [...items.values()] })
  for (let pages = 1; ; pages += 1) {
    const next: P['next'] = last?.next ?? null
    asked.add(next)
    const response = await ask(next)
    const page = response.ok ? read(response.data, next) : null
    if (page === null || (page.next !== null && asked.has(page.next))) {
      const failure = response.ok
        ? unreadable(failureText)
        : failed(failureText(response), response.status)
      return keepParts && last ? { ...failure, data: all(last) } : failure
    }
    for (const item of page.items) items.set(item.id, item)
    last = page
    const isOver = page.next === null || (rest === 'button' && items.size >= wanted)
    if (isOver || reading?.isCurrent() === false || enough?.(all(page), pages))
      return loaded(all(page))
    if (rest === 'growing') reading?.show(all(page))
  }
}
