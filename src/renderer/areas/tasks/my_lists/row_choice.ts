/** Which of the loaded rows are shown, and what is ticked among them. */
import { computed, reactive, shallowReactive, shallowRef, watch } from 'vue'
import type { ShowToast } from '../../../base/toasts'
import type { Tier } from '../shared/tiers'
import { ownersIn, sharedGroups, sortEntries, wantedEntries } from './row_order'
import type { OwnerOption } from './row_order'
import type { ListRowEntry } from './rows_load'
import { keepView, readSavedView } from './saved_view'
import type { SavedTaskView } from './saved_view'
import { isRowEnded } from './theme_lists/theme_row'
import type { ThemeRow } from './theme_lists/theme_row'

export type RowFilters = Omit<SavedTaskView, 'name'>

const NO_FILTERS: RowFilters = { bucket: 'all', ownerId: '', keyword: '' }

export interface RowChoiceDeps {
  /** The rows that are loaded, and what they were asked for with. */
  readonly rows: () => readonly ListRowEntry[]
  readonly scope: () => unknown
  readonly isCompact: () => boolean
  /** How often somebody has chosen a list. */
  readonly choices: () => number
  readonly ticked: () => ReadonlySet<number>
  readonly setTicked: (ids: ReadonlySet<number>) => void
  /** How pressing the rows are that are asked for; another tier asks anew. */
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
  /** Leaves all other ticks as they are by now. */
  function untick(these: Iterable<ThemeRow>) {
    const ids = new Set(Array.from(these, ({ id }) => id))
    tick([...ticked()].filter((id) => !ids.has(id)))
  }

  /** Changes whenever other rows come into view; what is ticked among those before is forgotten. */
  const view = computed(() => JSON.stringify([filters, tier(), deps.scope()]))
  watch(view, () => tick([]), { flush: 'sync' })
  // What is chosen begins with all of its rows; another shop or company is searched for the same.
  watch(deps.choices, resetFilters, { flush: 'sync' })

  /** What somebody else has handled meanwhile can't stay ticked. */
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

  /** Answers whether the view is kept. */
  function saveView(name: string): boolean {
    const trimmed = name.trim()
    const view = { name: trimmed, ...filters }
    if (trimmed === '') toast.info('先给视图起个名字')
    else if (!keepView(view)) toast.error('本机不允许保存视图')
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

  /** With the one who is looked for, also when nothing is left for them to do. */
  const owners = computed((): readonly OwnerOption[] => {
    const all = ownersIn(entries.value)
    const { ownerId } = filters
    return ownerId === '' || all.some(({ value }) => value === ownerId)
      ? all
      : [...all, { value: ownerId, label: '现在没有任务' }]
  })

  const isShown = (view: RowFilters) =>
    (Object.keys(NO_FILTERS) as (keyof RowFilters)[]).every((key) => filters[key] === view[key])
  /** Null once somebody has filtered further. */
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
