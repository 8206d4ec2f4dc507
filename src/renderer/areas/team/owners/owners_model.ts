/** The shops of a company with their owners, and the number of open tasks in each shop. */
import { computed, reactive, shallowReactive, watch } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import { failed, loaded, readResponse } from '../../../base/model_kit/load_result'
import { readPages } from '../../../base/model_kit/pages'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { OPEN_STATUSES } from '../../tasks/shared/task'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { DubanApi } from '../shared/duban_api'
import { createNudging } from '../supervision/nudging'
import { companyLabel, createTeamScope } from '../supervision/team_scope'
import { failureTextOf } from '../supervision/team_texts'
import { createOwnerEdit, FORBIDDEN } from './owner_edit'
import type { EditMode, OwnerEdit } from './owner_edit'
import {
  companiesWithShops,
  ownerText,
  primaryText,
  shopOwnerViewOf,
  shopTaskPageOf,
  taskStats,
} from './shop_owners'
import type { ShopCounts, ShopOwnerRow, ShopOwnerView, ShopTaskPage } from './shop_owners'
import type { ShopOwnersApi } from './shop_owners_api'

const PAGE_SIZE = 200
/**
 * Stands in exports for a count that hasn't loaded, so that it can't be mistaken for 0.
 */
export const MISSING = '暂时没有'

/** A row of the table. `counts` is null until the tasks have loaded. */
export type OwnerRow = ShopOwnerRow & { readonly counts: ShopCounts | null }

export interface OwnersDeps extends ScreenDeps {
  readonly owners: ShopOwnersApi
  readonly todos: Pick<TodoApi, 'list'>
  readonly duban: Pick<DubanApi, 'nudge'>
  /** Called when other lists have to reload. */
  readonly changed: () => void
}

/**
 * `shopsOk` is true so that having no company counts as a complete, empty list: `owned` is then 0,
 * not null.
 */
const NO_COMPANY: ShopOwnerView = { shopsOk: true, shopsMessage: '', shops: [], people: [] }
const NO_TASKS: ShopTaskPage = { items: [], total: 0, next: null }

/**
 * `scope.company` decides what is loaded: shops and tasks are requested separately for it and
 * joined in `rows` by shop code. Rows therefore appear before the tasks have arrived. `nudgeShop`
 * and `edit` act on this loaded data, and their results end up in `state.notice`.
 */
export function createOwners(deps: OwnersDeps) {
  const { owners, todos, view, now, toast, who, changed } = deps
  // Only assignments to the top-level properties are noticed, so `counts` has to be replaced as a
  // whole, not changed in place.
  const state = shallowReactive({
    /** The company that head office has chosen here while the top bar shows the whole group. */
    picked: '',
    counts: {} as Readonly<Record<string, number | null>>,
    edit: null as OwnerEdit | null,
    /** The result of the last action. */
    notice: '',
  })
  const scope = createTeamScope(deps, () => state.picked)

  const isHq = computed(() => scope.role === 'hq')
  const isOpen = computed(() => isHq.value || scope.role === 'boss')
  // The choice has to be cleared synchronously. If the top bar went from the whole group to SH01
  // and back within one tick, a deferred watcher would see no change and the old choice would
  // apply again.
  watch(
    () => view.company,
    () => (state.picked = ''),
    { flush: 'sync' },
  )
  // An open form belongs to the company it was opened for, so it closes when the company changes,
  // whether through the top bar or through `picked`.
  watch(
    () => scope.company,
    () => {
      state.notice = ''
      state.edit?.form.close()
    },
  )

  const companies = createLoad({
    scope: who,
    // Other roles get a 403 without a request, which `isForbidden` then treats like a refusal by
    // the service.
    ask: async () =>
      isOpen.value
        ? readResponse(await owners.companies(), companiesWithShops, failureTextOf)
        : failed(FORBIDDEN, 403),
  })
  // Head office sees the complete list only while the top bar shows the whole group; otherwise the
  // list shrinks to the current company.
  const visible = computed(() =>
    (companies.state.data ?? []).filter(({ id }) =>
      isHq.value && view.company === '' ? true : id === scope.company,
    ),
  )

  const shops = createLoad({
    scope: () => scope.company,
    async ask(id) {
      if (!isOpen.value) return failed(FORBIDDEN, 403)
      // Head office starts without a company, so this is an empty result and not an error.
      if (id === '') return loaded(NO_COMPANY)
      const response = readResponse(await owners.view(id), shopOwnerViewOf, failureTextOf)
      const { data } = response
      // Remembers the number of shops for each company viewed so far. Without the directory only
      // shops with owners are listed, so their number would be too low and null is stored. A
      // failed request leaves the earlier number in place.
      if (data) state.counts = { ...state.counts, [id]: data.shopsOk ? data.shops.length : null }
      return response
    },
  })
  // A role without access gets an empty page here, not a 403; `isForbidden` looks at companies and
  // shops instead.
  const tasks = createLoad({
    scope: () => scope.company,
    ask: async (id) =>
      id === '' || !isOpen.value
        ? loaded(NO_TASKS)
        : readPages<ShopTaskPage>({
            ask: (cursor) =>
              todos.list({
                scope: 'all',
                status: OPEN_STATUSES,
                limit: PAGE_SIZE,
                company: id,
                ...(cursor !== null && { cursor }),
              }),
            read: shopTaskPageOf,
            failureText: failureTextOf,
          }),
  })

  const stats = computed(() => tasks.state.data && taskStats(tasks.state.data.items))
  // Once tasks have loaded, a shop without an entry in `stats` gets zeros; before that, `counts`
  // is null. A shop whose only task has no owner therefore shows 0 and 0.
  const rows = computed((): OwnerRow[] =>
    (shops.state.data?.shops ?? []).map((shop) => ({
      ...shop,
      counts: stats.value && (stats.value.get(shop.shopCode) ?? { doing: 0, overdue: 0 }),
    })),
  )

  const isForbidden = computed(
    () => !isOpen.value || [companies, shops].some(({ state: load }) => load.status === 403),
  )

  /** The shop with the most overdue tasks; null unless all shops and open tasks have loaded. */
  const worst = computed(() => {
    const page = tasks.state.data
    // A `total` of null never equals the number of items, so an unknown total also gives null.
    if (!shops.state.data?.shopsOk || !page || page.total !== page.items.length) return null
    // The sort is stable, so of two shops with equally many overdue tasks the one listed first
    // wins.
    return (
      rows.value.toSorted((a, b) => (b.counts?.overdue ?? 0) - (a.counts?.overdue ?? 0))[0] ?? null
    )
  })

  const { nudge } = createNudging({ ...deps, readOnly: () => scope.readOnly })
  async function nudgeShop({ shopCode }: ShopOwnerRow) {
    const page = tasks.state.data
    if (page === null) return toast.info('这家店的在办行暂时没有取到，稍后刷新再催')
    const ids = page.items.filter((task) => task.shopCode === shopCode).map(({ id }) => id)
    if (ids.length === 0 && !scope.readOnly) return toast.info('这家店现在没有未结束的行')
    // `nudge` can return null, and the previous notice then stays.
    state.notice = (await nudge(ids)) ?? state.notice
  }

  function saved(message: string) {
    state.notice = message
    changed()
  }
  function edit(shop: ShopOwnerRow, mode: EditMode) {
    if (scope.readOnly) return toast.error('只读视角，不能维护店铺负责人')
    const people = shops.state.data?.people ?? []
    // The company is passed as a value, so the form keeps the one it was opened for.
    state.edit = createOwnerEdit({ shop, people, mode }, scope.company, { ...deps, saved })
  }

  // `reactive` unwraps the computed values, so callers read `model.rows` without `.value`.
  return reactive({
    scope,
    state,
    companies,
    visible,
    shops,
    tasks,
    rows,
    isForbidden,
    worst,
    /** The number of shops with a main owner; null until the complete list of shops has loaded. */
    owned: computed(() =>
      shops.state.data?.shopsOk ? rows.value.filter(({ primary }) => primary).length : null,
    ),
    nudgeShop,
    edit,
    exportRows() {
      const isComplete = shops.state.data?.shopsOk
      // `??` replaces just missing counts; a real 0 is exported as 0.
      const countOf = (key: keyof ShopCounts) => (row: OwnerRow) => row.counts?.[key] ?? MISSING
      saveRows<OwnerRow>(deps, {
        name: `店铺负责人_${shanghaiDate(0, now())}`,
        rows: rows.value,
        columns: [
          ['店铺编号', ({ shopCode }) => shopCode],
          ['店铺', ({ shopName }) => shopName],
          ['公司', () => companyLabel(scope.company)],
          ['负责人', ownerText],
          ['主负责人', primaryText],
          ['在办', countOf('doing')],
          ['逾期', countOf('overdue')],
        ],
        emptyText: '现在没有可导出的店铺',
        // Without the shop directory the exported rows are just the shops with owners, so the
        // message says that the real total is unknown.
        done: (count) =>
          isComplete
            ? `已导出 ${count} 家店`
            : `店铺目录未取全；已导出已配置的 ${count} 家，实际总数未知`,
      })
    },
  })
}
