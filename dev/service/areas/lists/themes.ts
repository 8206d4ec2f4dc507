import { count, idOf } from '../../../../src/core/tools/readers'
import { seesAll } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { csvReply } from '../../csv'
import { notFound } from '../../router'
import type { Routes } from '../../router'
import { dayOf } from '../../time'
import { STATUS_LABELS } from '../tasks/todo_steps'
import { isOver, ownerOf, rowStatus } from './theme_list'
import type { ThemeList, ThemeRow } from './theme_list'
import type { ThemeStore } from './theme_store'
import { isLate, listWire, rowWire, tierCounts } from './theme_wire'

const PAGE_MAX = 200
const RANKS = ['must', 'week', 'info']

/** Only people of the company 墨棠 get the card layout of the lists. */
const seesCards = (viewer: Viewer) => !seesAll(viewer) && viewer.company === 'SH04'

/** Routes that read the daily lists. */
export function createThemeRoutes(now: () => number, themes: ThemeStore): Routes<Call> {
  const wireList = (list: ThemeList, rows: readonly ThemeRow[]) =>
    listWire(list, rows, dayOf(now()))

  const wireRow = ({ viewer }: Call, list: ThemeList, row: ThemeRow) =>
    rowWire(list, row, dayOf(now()), seesCards(viewer), themes.isShared(list, row))

  function sorted(call: Call, list: ThemeList) {
    const order = call.query.get('sort_dir') === 'asc' ? -1 : 1
    return themes
      .rowsOf(call, list)
      .sort((one, other) => order * (RANKS.indexOf(one.tier) - RANKS.indexOf(other.tier)))
  }

  /** Leaves out lists in which no row matches the request's filters. */
  const listed = (call: Call, lists: readonly ThemeList[]) =>
    lists.flatMap((list) => {
      const rows = themes.rowsOf(call, list)
      return rows.length > 0 ? [wireList(list, rows)] : []
    })

  function summaryOf(list: ThemeList, rows: readonly ThemeRow[]) {
    const left = rows.filter(({ works }) => !works.every(isOver))
    const late = left.filter((row) => isLate(row, dayOf(now()))).length
    const first = left.find(({ tier }) => tier === 'must') ?? left[0]
    const begin = first ? `，先办「${String(Object.values(first.columns)[0])}」` : ''
    return `${list.theme.label}还有 ${String(left.length)} 行没办，其中 ${String(late)} 行逾期${begin}。`
  }

  return {
    'GET /api/plan/theme-lists': (call) => ({
      items: listed(call, themes.visible(call.viewer)),
      compact_view: seesCards(call.viewer),
    }),

    'GET /api/plan/theme-lists/history': (call) => ({ items: listed(call, themes.issues(call)) }),

    'GET /api/plan/theme-lists/:id': (call, id = '') => {
      const list = themes.find(call.viewer, id)
      const rows = themes.rowsOf(call, list)
      return { ...wireList(list, rows), list_summary: { text: summaryOf(list, rows) } }
    },

    'GET /api/plan/theme-lists/:id/rows': (call, id = '') => {
      const list = themes.find(call.viewer, id)
      const rows = sorted(call, list)
      const size = Math.min(idOf(Number(call.query.get('page_size'))) ?? 20, PAGE_MAX)
      const page = Math.max(1, count(Number(call.query.get('page'))))
      return {
        items: rows.slice((page - 1) * size, page * size).map((row) => wireRow(call, list, row)),
        group_headers: [],
        total: rows.length,
        page,
        page_size: size,
        pages: Math.ceil(rows.length / size),
        group_header_count: 0,
        filter_counts: {},
        tier_counts: tierCounts(rows),
      }
    },

    'GET /api/plan/theme-lists/:id/rows/:row': (call, id = '', row = '') => {
      const list = themes.find(call.viewer, id)
      const found = list.rows.find((each) => each.id === Number(row))
      if (!found) throw notFound()
      return wireRow(call, list, found)
    },

    'GET /api/plan/theme-lists/:id/export': (call, id = '') => {
      const list = themes.find(call.viewer, id)
      return csvReply([
        [...Object.keys(list.theme.columns), '负责人', '状态', '期限'],
        ...sorted(call, list).map((row) => [
          ...Object.values(row.columns),
          row.works.map((work) => ownerOf(work)?.name ?? '未分配')[0],
          STATUS_LABELS[rowStatus(row)],
          row.due,
        ]),
      ])
    },
  }
}
