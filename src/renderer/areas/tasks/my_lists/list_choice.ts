/** Which lists are looked at: the newest of each kind, one of them, or an earlier issue. */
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
  /** All lists as they came last, and what they were asked for with. */
  readonly lists: () => ListsResponse | null
  readonly scope: () => unknown
  readonly whose: () => ThemeView['scope']
}

export function createListChoice({ lists, scope, whose, person, view }: ListChoiceDeps) {
  const state = shallowReactive({
    picked: null as { readonly list: ThemeList; readonly isLatest: boolean } | null,
    /** The numbers of the rows that are ticked. */
    ticked: new Set() as ReadonlySet<number>,
    /** The row that is shown in full; it stays when it leaves the list. */
    open: null as { readonly list: ThemeList; readonly row: number } | null,
    /** How often somebody has chosen, be it the same once more. */
    choices: 0,
  })

  const role = computed<ThemeRole>(() => {
    const own = tdRoleOf(person())
    return own === 'hq' || own === 'boss' ? own : 'ops'
  })

  /** A new data day waits until a person is through with the rows at hand. */
  const answer = computed<ListsResponse | null>((held) => {
    const now = lists()
    const isBusy = state.ticked.size > 0 || state.open !== null
    const waits = isBusy && now && held && newestDay(now.lists) > newestDay(held.lists)
    return waits ? held : now
  })

  /** Lists come for all companies that a person may see. */
  const visible = computed(() =>
    (answer.value?.lists ?? []).filter(
      ({ companyId }) => role.value !== 'hq' || view.company === '' || companyId === view.company,
    ),
  )
  const latestOfEach = computed(() => latestThemeLists(visible.value))
  const latest = computed(() => latestDataDayLists(latestOfEach.value))

  /** With its newest figures; who follows a kind of list gets its new issue in the morning. */
  const chosen = computed(() => {
    if (state.picked === null) return null
    const { list, isLatest } = state.picked
    const newest = isLatest ? latest.value.find((each) => sameKind(each, list)) : undefined
    const now = newest ?? visible.value.find(({ id }) => id === list.id)
    // Today's lists are left out while none of their rows are asked for.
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
    answer,
    latest,
    /** The newest issues that are older than the others, and don't count. */
    behind: computed(() => latestOfEach.value.filter((list) => !latest.value.includes(list))),
    chosen,
    /** The lists whose rows are shown. */
    targets: computed(() => (chosen.value ? [chosen.value] : latest.value)),
    choose,
    role,
    readOnly,
    isPast,
    /** Nothing can be handled. */
    locked,
    /** The chosen list waits for this person to confirm it whole. */
    isCandidate: computed(
      () =>
        !locked.value &&
        role.value !== 'ops' &&
        chosen.value?.themeKey === 'goods_handling' &&
        chosen.value.requiresConfirmation,
    ),
  })
}
