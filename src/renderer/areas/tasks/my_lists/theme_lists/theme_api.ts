import { api } from '../../../../base/requests/api'
import type { Params } from '../../../../base/requests/api'
import type { Tier } from '../../shared/tiers'
import type { ThemeList } from './theme_list'

/** Maximum length of a note, in characters. */
export const NOTE_MAX = 400

const BASE = '/api/plan/theme-lists'

/** Filters of the requests. An empty shop or tier is left out. */
export interface ThemeView {
  readonly scope: 'mine' | 'company'
  readonly shop: string
  readonly tier: Tier | ''
}

const rowsQuery = ({ scope, shop, tier }: ThemeView): Params => ({
  scope,
  ...(shop && { shop_code: shop }),
  sort_by: 'urgency',
  sort_dir: 'desc',
  filters: '{}',
  ...(tier && { tier }),
})

/** The shop and tier filters, which the service also expects with writes. */
const inView = ({ shop, tier }: Omit<ThemeView, 'scope'>): Params => ({
  ...(shop && { shop_code: shop }),
  ...(tier && { tier }),
})

/** Requests for the theme lists: daily lists of problems that were found in the data. */
export const themeApi = Object.freeze({
  list: (view: ThemeView) => api.get(BASE, { scope: view.scope, ...inView(view) }),
  detail: (id: number, view: ThemeView) =>
    api.get(`${BASE}/${id}`, { scope: view.scope, ...inView(view) }),
  rows: (id: number, view: ThemeView, page: number, size: number) =>
    api.get(`${BASE}/${id}/rows`, { ...rowsQuery(view), page, page_size: size }),
  row: (id: number, row: number, scope: ThemeView['scope']) =>
    api.get(`${BASE}/${id}/rows/${row}`, { scope }),
  /** The lists of the same company and kind from a given day. */
  history: (
    { themeKey, companyId }: Pick<ThemeList, 'themeKey' | 'companyId'>,
    day: string,
    view: ThemeView,
  ) =>
    api.get(`${BASE}/history`, {
      theme_key: themeKey,
      data_day: day,
      company: companyId,
      ...inView(view),
    }),
  export: (id: number, view: ThemeView) => api.bytes(`${BASE}/${id}/export`, rowsQuery(view)),

  assign: (id: number, tasks: readonly number[], person: number) =>
    api.post(`${BASE}/${id}/assign`, { task_ids: tasks, person_id: person }),
  handle: (id: number, tasks: readonly number[], body: object, view: ThemeView) =>
    api.post(`${BASE}/${id}/handle`, { ...body, task_ids: tasks }, inView(view)),
  confirm: (id: number, view: ThemeView) =>
    api.post(`${BASE}/${id}/confirm`, undefined, inView(view)),
  skip: (id: number, row: number, note: string, view: ThemeView) =>
    api.post(`${BASE}/${id}/rows/${row}/skip`, { note }, inView(view)),
})
export type ThemeApi = typeof themeApi
