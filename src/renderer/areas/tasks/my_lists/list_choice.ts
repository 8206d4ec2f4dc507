/**
 * Keeps the choice of lists: all lists of the newest day, a single list, or a list of an earlier
 * day.
 */
import { computed, reactive, shallowReactive, watch } from 'vue'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { tdRoleOf } from '../../../base/roles'
import type { ListsResponse } from './lists_load'
import type { ThemeView } from './theme_lists/theme_api'
import {
  latestDataDayLists,
  latestThemeLists,
  newestDay,
  sameKind,
  themeIsLatest,
} from './theme_lists/theme_list'
import type { ThemeList } from './theme_lists/theme_list'
import type { ThemeRole } from './theme_lists/theme_row'

const NO_ROWS = { rowCount: 0, pendingRows: 0, overdueRows: 0 }

export interface ListChoiceDeps extends Pick<ScreenDeps, 'person' | 'view'> {
  /** The lists from the last load. */
  readonly lists: () => ListsResponse | null
  /** Identifies the user, scope, shop and company. When it changes, no list is chosen any more. */
  readonly scope: () => unknown
  readonly whose: () => ThemeView['scope']
}

export function createListChoice({ lists, scope, whose, person, view }: ListChoiceDeps) {
  const state = shallowReactive({
    picked: null as { readonly list: ThemeList; readonly isLatest: boolean } | null,
    /** Ids of the ticked rows. */
    ticked: new Set() as ReadonlySet<number>,
    /** The row that is open in the drawer, even if a reload has removed it from the list. */
    open: null as { readonly list: ThemeList; readonly row: number } | null,
    /** Rises each time the user chooses a list, even if it is the same list again. */
    choices: 0,
  })

  const role = computed<ThemeRole>(() => {
    const own = tdRoleOf(person())
    return own === 'hq' || own === 'boss' ? own : 'ops'
  })

  /** The lists shown. Lists of a new data day wait while rows are ticked or a row is open. */
  const response = computed<ListsResponse | null>((previous) => {
    const now = lists()
    const isBusy = state.ticked.size > 0 || state.open !== null
    const isHeldBack = isBusy && now && previous && newestDay(now.lists) > newestDay(previous.lists)
    return isHeldBack ? previous : now
  })

  /** Head office gets the lists of all companies, filtered here by the company in the top bar. */
  const visible = computed(() =>
    (response.value?.lists ?? []).filter(
      ({ companyId }) => role.value !== 'hq' || view.company === '' || companyId === view.company,
    ),
  )
  const latestOfEach = computed(() => latestThemeLists(visible.value))
  const latest = computed(() => latestDataDayLists(latestOfEach.value))

  /**
   * The chosen list with current counts. If it was a list of the newest day, the list of the same
   * kind for a new day replaces it.
   */
  const chosen = computed(() => {
    if (state.picked === null) return null
    const { list, isLatest } = state.picked
    const newest = isLatest ? latest.value.find((each) => sameKind(each, list)) : undefined
    const now = newest ?? visible.value.find(({ id }) => id === list.id)
    // The service leaves out a list if the filters match none of its rows, so its counts are 0.
    return now ?? (isLatest ? { ...list, ...NO_ROWS } : list)
  })

  function show(list: ThemeList | null) {
    const isLatest = list !== null && themeIsLatest(list, latest.value)
    Object.assign(state, { picked: list && { list, isLatest }, open: null })
  }
  watch(scope, () => show(null), { flush: 'sync' })

  function choose(list: ThemeList | null) {
    show(list)
    state.choices += 1
  }

  const isPast = computed(() => {
    if (chosen.value === null || themeIsLatest(chosen.value, latest.value)) return false
    return !state.picked?.isLatest || chosen.value.dataDay < newestDay(latest.value)
  })
  const readOnly = computed(() => person()?.read_only === true)
  const locked = computed(
    () => readOnly.value || isPast.value || (role.value === 'ops' && whose() === 'company'),
  )

  return reactive({
    state,
    response,
    latest,
    /**
     * The latest lists of the kinds that have no list for the newest day. The totals leave them
     * out.
     */
    behind: computed(() => latestOfEach.value.filter((list) => !latest.value.includes(list))),
    chosen,
    /** The lists whose rows are shown. */
    targets: computed(() => (chosen.value ? [chosen.value] : latest.value)),
    choose,
    role,
    readOnly,
    isPast,
    /** Whether rows can be viewed and exported, but not handled. */
    locked,
    /** Whether the chosen list needs to be confirmed as a whole, and the user may do so. */
    canConfirm: computed(
      () =>
        !locked.value &&
        role.value !== 'ops' &&
        chosen.value?.themeKey === 'goods_handling' &&
        chosen.value.requiresConfirmation,
    ),
  })
}
