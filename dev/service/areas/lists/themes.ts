import { kept, count, filled, idOf, own, str, whole } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { csvReply } from '../../csv'
import { colleagueOf } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { isEnded } from './theme_book'
import type { ThemeBook, ThemeList, ThemeRow } from './theme_book'

const PAGE_MAX = 200

/** The daily lists: reading, filtering, handing out and answering their rows. */
export function createThemeRoutes(now: () => number, book: ThemeBook): Routes<Call> {
  const self = ({ viewer }: Call) => colleagueOf(viewer.role, viewer.company)

  function rowsOf(call: Call, list: ThemeList) {
    const { query } = call
    const wants = (name: string, value: unknown) => {
      const wanted = filled(query.get(name))
      return wanted === null || wanted === String(value)
    }
    const mine = query.get('scope') === 'mine'
    const found = list.rows.filter(
      (row) =>
        (!mine || row.owner?.id === self(call).id) &&
        wants('status', row.status) &&
        wants('shop_code', row.shop.code) &&
        wants('urgency', row.urgent ? 'urgent' : 'normal') &&
        wants('change_marker', row.mark) &&
        wants('owner_id', row.owner?.id) &&
        wants('tier', book.tierOf(row)),
    )
    const order = query.get('sort_dir') === 'asc' ? 1 : -1
    return found.sort((one, other) => order * (Number(one.urgent) - Number(other.urgent)))
  }

  function listOf({ viewer }: Call, id: string) {
    return book.find(viewer, id)
  }

  function rowOf(list: ThemeList, id: string) {
    const row = list.rows.find((each) => each.id === Number(id))
    if (!row) throw notFound()
    return row
  }

  /** Changes the rows that a request names and that are still open. */
  function change(call: Call, id: string, apply: (row: ThemeRow) => void) {
    const asked = kept(call.body.task_ids, whole)
    const rows = listOf(call, id).rows.filter((row) => asked.includes(row.id) && !isEnded(row))
    if (rows.length === 0) throw new Refusal(409, '这些行已经有人办了，请刷新')
    for (const row of rows) {
      apply(row)
      row.updatedAt = now()
    }
    return { ok: true, changed: rows.length }
  }

  return {
    'GET /api/plan/theme-lists': ({ viewer }) => ({
      items: book.visible(viewer).map(book.wireList),
    }),

    'GET /api/plan/theme-lists/history': ({ viewer, query }) => ({
      items: book
        .visible(viewer)
        .filter(
          ({ theme, day, company }) =>
            theme.key === query.get('theme_key') &&
            day === (filled(query.get('data_day')) ?? day) &&
            company.id === (filled(query.get('company')) ?? company.id),
        )
        .map(book.wireList),
    }),

    'GET /api/plan/theme-lists/:id': (call, id = '') => {
      const list = listOf(call, id)
      const pending = list.rows.filter((row) => !isEnded(row)).length
      return {
        ...book.wireList(list),
        summary: `${list.theme.label}还有 ${String(pending)} 行没办`,
      }
    },

    'GET /api/plan/theme-lists/:id/rows': (call, id = '') => {
      const list = listOf(call, id)
      const rows = rowsOf(call, list)
      const size = Math.min(idOf(Number(call.query.get('page_size'))) ?? 20, PAGE_MAX)
      const page = Math.max(1, count(Number(call.query.get('page'))))
      return {
        items: rows.slice((page - 1) * size, page * size).map((row) => book.wireRow(list, row)),
        group_headers: [],
        total: rows.length,
        page,
        page_size: size,
        pages: Math.ceil(rows.length / size),
        group_header_count: 0,
        filter_counts: {},
        tier_counts: book.tierCounts(rows),
      }
    },

    'GET /api/plan/theme-lists/:id/export': (call, id = '') => {
      const list = listOf(call, id)
      const names = Object.keys(list.theme.columns)
      const rows = rowsOf(call, list).map((row) => names.map((name) => own(row.columns, name)))
      return csvReply([names, ...rows])
    },

    'GET /api/plan/theme-lists/:id/rows/:row': (call, id = '', row = '') => {
      const list = listOf(call, id)
      return book.wireRow(list, rowOf(list, row))
    },

    'POST /api/plan/theme-lists/:id/rows/:row/skip': (call, id = '', row = '') => {
      const skipped = rowOf(listOf(call, id), row)
      skipped.status = 'dropped'
      skipped.result = str(call.body.note) ?? ''
      skipped.updatedAt = now()
      return { ok: true }
    },

    'POST /api/plan/theme-lists/:id/handle': (call, id = '') =>
      change(call, id, (row) => {
        row.status = 'done'
        row.result = str(call.body.result) ?? ''
      }),

    'POST /api/plan/theme-lists/:id/assign': (call, id = '') => {
      const { company } = listOf(call, id)
      const person = (['operator', 'branch_boss', 'service'] as const)
        .map((role) => colleagueOf(role, company.id))
        .find((each) => each.id === call.body.person_id)
      if (!person) throw new Refusal(422, '请选一位同事')
      return change(call, id, (row) => {
        row.owner = person
      })
    },

    'POST /api/plan/theme-lists/:id/confirm': (call, id = '') => {
      const list = listOf(call, id)
      list.confirmedAt ??= now()
      return { ok: true }
    },
  }
}
