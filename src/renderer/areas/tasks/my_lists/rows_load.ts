/** Loads the rows of the chosen list, or of all latest lists if none is chosen. */
import { watch } from 'vue'
import { groupBy } from '../../../../core/tools/group_by'
import { obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import { failed, loaded } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { mapLimit } from '../../../base/model_kit/map_limit'
import { readPages } from '../../../base/model_kit/pages'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { loadErrorText } from '../shared/task_pages'
import type { Lists } from './lists_load'
import type { ThemeApi } from './theme_lists/theme_api'
import type { ThemeList } from './theme_lists/theme_list'
import { themePageOf, tierCountsOf } from './theme_lists/theme_row'
import type { ThemePage, ThemeRow, TierCounts } from './theme_lists/theme_row'

const PAGE_SIZE = 200
/**
 * Page limit for a chosen list. If no list is chosen, one page of each list is loaded. The card
 * layout has no limit.
 */
const MAX_PAGES = 5
const CONCURRENT_REQUESTS = 4

export interface ListRowEntry {
  readonly row: ThemeRow
  readonly list: ThemeList
  /** Company and key of the row's customer or item; null if the row belongs to neither. */
  readonly entity: string | null
}

export const entryOf = (row: ThemeRow, list: ThemeList): ListRowEntry => ({
  row,
  list,
  entity: row.groupKey === null ? null : JSON.stringify([list.companyId, row.groupKey]),
})

export interface RowsResponse {
  readonly entries: readonly ListRowEntry[]
  readonly tierCounts: ReadonlyMap<number, TierCounts>
  /** The service's summary of the chosen list; may be empty. */
  readonly summary: string
  /** False if a list has further pages or has failed to load. */
  readonly isComplete: boolean
}

export interface RowsDeps extends Pick<ScreenDeps, 'view'> {
  readonly themes: Pick<ThemeApi, 'rows' | 'detail'>
  readonly requestInView: Lists['requestInView']
  /** The chosen list, and the filters except the tier. A change of these removes the old rows. */
  readonly scope: () => unknown
  readonly targets: () => readonly ThemeList[]
  readonly chosen: () => ThemeList | null
  /** Whether the card layout is used, which needs all rows. */
  readonly isCompact: () => boolean
}

export function createRows(deps: RowsDeps) {
  const { themes, view, requestInView, scope, isCompact, targets } = deps

  async function readList({ id }: ThemeList, maxPages: number) {
    let tiers: TierCounts | null = null
    const page = await requestInView((query) =>
      readPages<ThemePage>({
        ask: (at) => themes.rows(id, query, Number(at ?? 1), PAGE_SIZE),
        read(data, at) {
          if (at === null) tiers = tierCountsOf(data)
          return themePageOf(data)
        },
        failureText: loadErrorText,
        enough: (_, pages) => pages >= maxPages,
        keepParts: true,
      }),
    )
    return { page, tiers }
  }

  async function ask(_: unknown, { previous }: LoadContext): Promise<LoadResult<RowsResponse>> {
    const chosen = deps.chosen()
    const maxPages = isCompact() ? Infinity : chosen ? MAX_PAGES : 1
    const [read, detail] = await Promise.all([
      mapLimit(targets(), CONCURRENT_REQUESTS, async (list) => ({
        list,
        ...(await readList(list, maxPages)),
      })),
      // Loads the list's summary, which covers all shops, unless a shop is chosen in the top bar.
      chosen && view.shop === '' ? requestInView((query) => themes.detail(chosen.id, query)) : null,
    ])
    const missing = read.filter(({ page }) => page.data === null)
    const [firstMissing] = missing
    if (firstMissing && missing.length === read.length)
      return failed(firstMissing.page.text, firstMissing.page.status)

    const tierCounts = new Map<number, TierCounts>()
    for (const { list, tiers } of read) if (tiers) tierCounts.set(list.id, tiers)
    const ofDetail = detail?.ok ? tierCountsOf(detail.data) : null
    if (chosen && ofDetail) tierCounts.set(chosen.id, ofDetail)

    const before = groupBy((previous as RowsResponse | null)?.entries ?? [], ({ list }) => list.id)
    const rows: RowsResponse = {
      entries: read.flatMap(({ list, page }) => {
        const own = (page.data?.items ?? []).map((row) => entryOf(row, list))
        const had = before.get(list.id) ?? []
        // If a list fails to load completely, its old rows are kept unless at least as many new
        // rows have loaded.
        return page.text !== '' && had.length > own.length ? had : own
      }),
      tierCounts,
      summary: detail?.ok ? text(obj(obj(detail.data)?.list_summary)?.text).trim() : '',
      isComplete: read.every(({ page }) => page.data?.next === null),
    }
    if (missing.length > 0)
      return loaded(rows, `有 ${missing.length} 份清单暂时没取到，表里只显示取到的。`)
    const isBroken = read.some(({ page }) => page.text !== '')
    return loaded(rows, isBroken ? '部分清单行暂时没取到，表里只显示取到的，请重试。' : '')
  }

  const rows = createLoad({ scope, ask })

  // Reloads when lists are added or removed under the same filters. The old rows stay meanwhile.
  watch([rows.scope, () => String(targets().map(({ id }) => id))], ([now], [before]) => {
    if (now === before) void rows.load()
  })
  return rows
}
export type Rows = ReturnType<typeof createRows>
