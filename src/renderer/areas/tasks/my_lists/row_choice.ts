/** Filters the loaded rows, and keeps the ticks and the saved view. */
import { computed, reactive, shallowReactive, shallowRef, watch } from 'vue'
import type { ShowToast } from '../../../base/toasts'
import type { Tier } from '../shared/tiers'
import { ownersIn, sharedGroups, sortEntries, wantedEntries } from './row_order'
import type { OwnerOption } from './row_order'
import type { ListRowEntry } from './rows_load'
import { storeView, readSavedView } from './saved_view'
import type { SavedTaskView } from './saved_view'
import { isRowEnded } from './theme_lists/theme_row'
import type { ThemeRow } from './theme_lists/theme_row'

export type RowFilters = Omit<SavedTaskView, 'name'>

const NO_FILTERS: RowFilters = { bucket: 'all', ownerId: '', keyword: '' }

export interface RowChoiceDeps {
  /** The loaded rows. */
  readonly rows: () => readonly ListRowEntry[]
  /** Identifies the request for the rows, such as its list and company. */
  readonly scope: () => unknown
  readonly isCompact: () => boolean
  /** Rises each time the user chooses a list. */
  readonly choices: () => number
  readonly ticked: () => ReadonlySet<number>
  readonly setTicked: (ids: ReadonlySet<number>) => void
  /** The tier that is requested from the service; setting another one reloads the rows. */
  readonly tier: () => Tier | ''
  readonly setTier: (tier: Tier | '') => void
  readonly toast: ShowToast
}

export function createRowChoice(deps: RowChoiceDeps) {
  const { ticked, tier, setTier, toast } = deps
  const filters = shallowReactive({ ...NO_FILTERS })
  const saved = shallowRef(readSavedView())

  const entries = computed(deps.rows)
  const isCompact = computed(deps.isCompact)
  const sorted = computed(() => sortEntries(entries.value, isCompact.value))
  const filtered = computed(() => wantedEntries(sorted.value, { ...filters, tier: tier() }))

  const resetFilters = () => void Object.assign(filters, NO_FILTERS)

  const tick = (ids: Iterable<number>) => deps.setTicked(new Set(ids))
  function untick(these: Iterable<ThemeRow>) {
    const ids = new Set(Array.from(these, ({ id }) => id))
    tick([...ticked()].filter((id) => !ids.has(id)))
  }

  /** Identifies the current filters and list. When it changes, all ticks are removed. */
  const view = computed(() => JSON.stringify([filters, tier(), deps.scope()]))
  watch(view, () => tick([]), { flush: 'sync' })
  // Choosing a list clears all filters except the tier. Choosing another shop or company in the top
  // bar keeps them.
  watch(deps.choices, resetFilters, { flush: 'sync' })

  /** The ticked rows that are still open: a colleague may have handled some since. */
  const selected = computed(() => {
    const ids = ticked()
    return entries.value.filter(({ row }) => ids.has(row.id) && !isRowEnded(row))
  })
  watch(entries, () => {
    if (selected.value.length < ticked().size) tick(selected.value.map(({ row }) => row.id))
  })

  function clearFilters() {
    resetFilters()
    if (tier() !== '') setTier('')
  }

  /** Returns whether the view was saved. */
  function saveView(name: string): boolean {
    const trimmed = name.trim()
    const view = { name: trimmed, ...filters }
    if (trimmed === '') toast.info('先给视图起个名字')
    else if (!storeView(view)) toast.error('本机不允许保存视图')
    else {
      saved.value = view
      toast.success('已存为我的视图')
      return true
    }
    return false
  }

  function applyView(which: 'default' | 'saved') {
    if (which === 'default') clearFilters()
    else if (saved.value === null) toast.info('还没有存过视图')
    else {
      const { bucket, ownerId, keyword } = saved.value
      Object.assign(filters, { bucket, ownerId, keyword })
    }
  }

  /** Options of the owner filter. The chosen owner stays an option even without any tasks left. */
  const owners = computed((): readonly OwnerOption[] => {
    const all = ownersIn(entries.value)
    const { ownerId } = filters
    return ownerId === '' || all.some(({ value }) => value === ownerId)
      ? all
      : [...all, { value: ownerId, label: '现在没有任务' }]
  })

  const isShown = (view: RowFilters) =>
    (Object.keys(NO_FILTERS) as (keyof RowFilters)[]).every((key) => filters[key] === view[key])
  /** The view that matches the current filters; null if none does. */
  const shownView = computed(() => {
    if (isShown(NO_FILTERS) && tier() === '') return 'default'
    return saved.value && isShown(saved.value) ? 'saved' : null
  })

  return reactive({
    filters,
    saved,
    shownView,
    view,
    entries,
    filtered,
    selected,
    owners,
    shared: computed(() => sharedGroups(filtered.value)),
    tick,
    untick,
    setTier,
    clearFilters,
    saveView,
    applyView,
  })
}
export type RowChoice = ReturnType<typeof createRowChoice>
