import { nonBlank, lookup } from '../../../../src/core/tools/readers'
import { seesAll } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { companyOf } from '../../data/companies'
import { notFound } from '../../router'
import { supervises } from '../tasks/rights'
import { ownerOf, rowStatus } from './theme_list'
import type { ThemeList, ThemeRow } from './theme_list'
import { groupKeyOf } from './theme_wire'

const MINE = 'mine'

/** The filters of a list. Each query parameter is compared with this value of a row. */
const FILTERS: Readonly<Record<string, (row: ThemeRow) => unknown>> = {
  status: rowStatus,
  shop_code: ({ shop }) => shop.code,
  urgency: ({ tier }) => (tier === 'must' ? 'urgent' : 'normal'),
  change_marker: ({ mark }) => mark,
  tier: ({ tier }) => tier,
}

const nameIn = (list: ThemeList, row: ThemeRow) =>
  [list.company.id, list.day, groupKeyOf(list, row)].join()

/** Decides who sees which lists, and which of their rows. */
export function createThemeStore(lists: readonly ThemeList[]) {
  const visible = (viewer: Viewer) =>
    viewer.role === null
      ? []
      : lists.filter(({ company }) => seesAll(viewer) || company.id === viewer.company)

  const names = lists.flatMap((list) => list.rows.map((row) => nameIn(list, row)))
  const counts = new Map<string, number>()
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1)

  const isOf = (row: ThemeRow, person: unknown) =>
    row.works.some((work) => String(ownerOf(work)?.id) === String(person))

  function rowsOf({ viewer, query }: Call, list: ThemeList) {
    const wanted = [...query].filter(([name, value]) => lookup(FILTERS, name) && nonBlank(value))
    const owner = nonBlank(query.get('owner_id'))
    // Without a scope, supervisors get all rows and everybody else their own.
    const scope = query.get('scope') ?? (supervises(viewer) ? null : MINE)
    return list.rows.filter(
      (row) =>
        (scope !== MINE || isOf(row, viewer.self.id)) &&
        (owner === null || isOf(row, owner)) &&
        wanted.every(([name, value]) => lookup(FILTERS, name)?.(row) === value),
    )
  }

  return Object.freeze({
    visible,
    rowsOf,

    /** Whether the company has another row about the same customer or product on that day. */
    isShared: (list: ThemeList, row: ThemeRow) => (counts.get(nameIn(list, row)) ?? 0) > 1,

    find(viewer: Viewer, id: string) {
      const list = visible(viewer).find((each) => each.id === Number(id))
      if (!list) throw notFound()
      return list
    },

    /** The lists of a theme, for one day or company if the request names it. */
    issues: ({ viewer, query }: Call) =>
      visible(viewer).filter(
        ({ theme, day, company }) =>
          theme.key === query.get('theme_key') &&
          day === (nonBlank(query.get('data_day')) ?? day) &&
          company === (companyOf(query.get('company')) ?? company),
      ),
  })
}

export type ThemeStore = ReturnType<typeof createThemeStore>
