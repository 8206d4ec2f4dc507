/** Loads the daily lists, and keeps the chosen scope and tier. */
import { computed, reactive, shallowRef } from 'vue'
import { obj } from '../../../../core/tools/readers'
import { isTrue } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { tdRoleOf } from '../../../base/roles'
import { loadErrorText } from '../shared/task_pages'
import type { Tier } from '../shared/tiers'
import type { ThemeApi, ThemeView } from './theme_lists/theme_api'
import { themeListsOf } from './theme_lists/theme_list'
import type { ThemeList } from './theme_lists/theme_list'
import { rawItemsOf, tierCountsOf } from './theme_lists/theme_row'
import type { TierCounts } from './theme_lists/theme_row'

export interface ListsResponse {
  readonly lists: readonly ThemeList[]
  /** Whether the service asks for the card layout. */
  readonly compactView: boolean
  /** The service's row counts per tier, by list id. */
  readonly tierCounts: ReadonlyMap<number, TierCounts>
}

function listsResponseOf(data: unknown): ListsResponse | null {
  const lists = themeListsOf(data)
  if (lists === null) return null
  const counts = rawItemsOf(data).flatMap((item): [number, TierCounts][] => {
    const tiers = tierCountsOf(item)
    return tiers && typeof item.id === 'number' ? [[item.id, tiers]] : []
  })
  return { lists, compactView: isTrue(obj(data)?.compact_view), tierCounts: new Map(counts) }
}

type TierResponse = Pick<ApiResult, 'status'>

/** Older versions of the service refuse requests that name a tier, with status 400 or 422. */
const refusesTier = ({ status }: TierResponse) => status === 400 || status === 422

export interface ListsDeps extends Pick<ScreenDeps, 'person' | 'who' | 'view'> {
  readonly themes: Pick<ThemeApi, 'list'>
}

export function createLists({ themes, person, who, view }: ListsDeps) {
  const role = computed(() => tdRoleOf(person()))
  const isManager = computed(() => role.value === 'hq' || role.value === 'boss')
  const tier = shallowRef<Tier | ''>('')
  /** The scope that the user has picked; ignored once another user is signed in. */
  const picked = shallowRef<{ readonly who: unknown; readonly scope: ThemeView['scope'] } | null>(
    null,
  )

  /** The scope and tier to request. */
  const query = reactive({
    tier,
    scope: computed(() => {
      if (picked.value && picked.value.who === who()) return picked.value.scope
      return isManager.value ? 'company' : 'mine'
    }),
  })
  /** False once the service has refused a tier. Only the table then filters the rows by tier. */
  let knowsTiers = true
  const inView = (): ThemeView => ({
    scope: query.scope,
    shop: view.shop,
    tier: knowsTiers ? query.tier : '',
  })

  /**
   * Sends a request with the current filters. If the service refuses the tier, repeats the request
   * without a tier.
   */
  async function requestInView<T extends TierResponse>(
    ask: (filters: ThemeView) => Promise<T>,
  ): Promise<T> {
    const filters = inView()
    const response = await ask(filters)
    if (filters.tier === '' || !refusesTier(response)) return response
    const untiered = await ask({ ...filters, tier: '' })
    if (!refusesTier(untiered)) knowsTiers = false
    return untiered
  }

  const lists = createLoad({
    // Leaves out the tier: when only the tier changes, the old lists stay visible until the reload.
    scope: () => ({ who: who(), scope: query.scope, shop: view.shop, company: view.company }),
    ask: async () => readResponse(await requestInView(themes.list), listsResponseOf, loadErrorText),
  })

  return Object.freeze({
    lists,
    query,
    role,
    isManager,
    inView,
    requestInView,
    setScope: (scope: ThemeView['scope']) => void (picked.value = { who: who(), scope }),
  })
}
export type Lists = ReturnType<typeof createLists>
