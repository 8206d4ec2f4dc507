import { addDays } from '../../../../src/core/tools/days'
import { seesAll } from '../../calls'
import type { Viewer } from '../../calls'
import { createChance, seedOf } from '../../data/chance'
import type { Chance } from '../../data/chance'
import { COMPANIES } from '../../data/companies'
import type { Company, Shop } from '../../data/companies'
import { createFiller } from '../../data/filler'
import { colleagueOf } from '../../data/staff'
import type { Colleague } from '../../data/staff'
import { notFound } from '../../router'
import { dayOf, momentOf, stamp } from '../../time'
import { MARKS, THEMES } from './theme_kinds'
import type { Theme } from './theme_kinds'

export interface ThemeRow {
  readonly id: number
  readonly shop: Shop
  readonly columns: Readonly<Record<string, string | number>>
  readonly evidence: string
  readonly mark: (typeof MARKS)[number]
  readonly urgent: boolean
  readonly due: string
  owner: Colleague | null
  status: 'open' | 'in_progress' | 'done' | 'dropped'
  result: string
  updatedAt: number
}

export interface ThemeList {
  readonly id: number
  readonly theme: Theme
  readonly company: Company
  readonly day: string
  readonly rows: readonly ThemeRow[]
  confirmedAt: number | null
}

const DAYS = 3
const STATUSES = ['open', 'open', 'open', 'in_progress', 'done'] as const

/** A text that is nothing but a number becomes one. */
const cellOf = (text: string) => (/^\d+$/.test(text) ? Number(text) : text)

function rowOf(chance: Chance, id: number, theme: Theme, company: Company, day: string): ThemeRow {
  const shop = chance.pick(company.shops)
  const fill = createFiller(chance, company, shop)
  const status = chance.pick(STATUSES)
  return {
    id,
    shop,
    columns: Object.fromEntries(
      Object.entries(theme.columns).map(([name, text]) => [name, cellOf(fill(text))]),
    ),
    evidence: fill(theme.evidence),
    mark: chance.pick(MARKS),
    urgent: chance.happens(0.3),
    due: addDays(day, chance.whole(-1, 5)),
    owner: chance.happens(0.2) ? null : colleagueOf('operator', company.id),
    status,
    result: '',
    updatedAt: momentOf(day, '06:30'),
  }
}

function writeLists(now: number): ThemeList[] {
  let lastId = 0
  const days = Array.from({ length: DAYS }, (_, ago) => addDays(dayOf(now), -ago))
  return days.flatMap((day) =>
    COMPANIES.flatMap((company) =>
      THEMES.map((theme) => {
        const chance = createChance(seedOf(theme.key + company.id + day))
        const id = (lastId += 1)
        const size = chance.whole(4, 34)
        return {
          id,
          theme,
          company,
          day,
          rows: Array.from({ length: size }, (_, index) =>
            rowOf(chance, id * 100 + index, theme, company, day),
          ),
          confirmedAt: null,
        }
      }),
    ),
  )
}

export const isEnded = ({ status }: ThemeRow) => status === 'done' || status === 'dropped'

const tierOf = ({ urgent }: ThemeRow) => (urgent ? 'must' : 'week')

const LABELS = { open: '待办理', in_progress: '办理中', done: '已完成', dropped: '不做' }

/** The lists of the last days, with everybody's answers to their rows. */
export function createThemeBook(now: () => number) {
  const lists = writeLists(now())
  const isLate = (row: ThemeRow) => !isEnded(row) && row.due < dayOf(now())
  const waits = (list: ThemeList) => list.theme.confirmed && list.confirmedAt === null
  const countOf = (rows: readonly ThemeRow[], wanted: (row: ThemeRow) => boolean) =>
    rows.filter(wanted).length

  const tierCounts = (rows: readonly ThemeRow[]) => ({
    must: countOf(rows, (row) => tierOf(row) === 'must'),
    week: countOf(rows, (row) => tierOf(row) === 'week'),
    info: 0,
  })

  return Object.freeze({
    visible: (viewer: Viewer) =>
      viewer.role === null
        ? []
        : lists.filter(({ company }) => seesAll(viewer) || company.id === viewer.company),

    find(viewer: Viewer, id: string) {
      const list = this.visible(viewer).find((each) => each.id === Number(id))
      if (!list) throw notFound()
      return list
    },

    isLate,
    tierOf,
    tierCounts,

    wireList: (list: ThemeList) => ({
      id: list.id,
      company_id: list.company.id,
      theme_key: list.theme.key,
      label: list.theme.label,
      data_day: list.day,
      batch: 'midday',
      row_count: list.rows.length,
      pending_rows: countOf(list.rows, (row) => !isEnded(row)),
      overdue_rows: countOf(list.rows, isLate),
      urgent_rows: countOf(list.rows, ({ urgent }) => urgent),
      new_rows: countOf(list.rows, ({ mark }) => mark === 'new'),
      worsened_rows: countOf(list.rows, ({ mark }) => mark === 'worsened'),
      group_header_count: 0,
      requires_confirmation: waits(list),
      confirmed_at: list.confirmedAt === null ? null : stamp(list.confirmedAt),
      tier_counts: tierCounts(list.rows),
    }),

    wireRow: (list: ThemeList, row: ThemeRow) => ({
      id: row.id,
      business_key: `row:${String(row.id)}`,
      columns: row.columns,
      status: row.status,
      owner_names: row.owner ? [row.owner.name] : [],
      urgency: row.urgent ? 'urgent' : 'normal',
      tier: tierOf(row),
      overdue: isLate(row),
      change_marker: row.mark,
      requires_confirmation: waits(list),
      is_group_header: false,
      updated_at: stamp(row.updatedAt),
      evidence: [row.evidence],
      changes: [],
      task_count: 1,
      tasks: [
        {
          id: row.id,
          rule_id: list.theme.rule,
          event_key: list.theme.key,
          status: row.status,
          status_label: LABELS[row.status],
          change_marker: row.mark,
          assignee_id: row.owner?.id ?? null,
          assignee_name: row.owner?.name ?? null,
          due_date: row.due,
          shop_code: row.shop.code,
          urgency: row.urgent ? 'urgent' : 'normal',
          requires_confirmation: waits(list),
          batch_decision: waits(list) ? 'pending' : '',
          evidence_summary: row.evidence,
          action: list.theme.action,
          todo_id: null,
          row_key: '',
          has_rows: false,
          need_recall: false,
          need_outcome: false,
          recall_trigger: null,
        },
      ],
    }),
  })
}

export type ThemeBook = ReturnType<typeof createThemeBook>
