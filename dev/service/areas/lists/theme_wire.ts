/** Formats lists and their rows for a response. */
import { stamp } from '../../time'
import { STATUS_LABELS } from '../tasks/todo_steps'
import { isOver, isWaiting, ownerOf, rowStatus, statusOf } from './theme_list'
import type { ThemeList, ThemeRow, Work } from './theme_list'

const count = (rows: readonly ThemeRow[], wanted: (row: ThemeRow) => boolean) =>
  rows.filter(wanted).length

export const isLate = (row: ThemeRow, today: string) =>
  row.tier !== 'info' && row.due < today && !row.works.every(isOver)

export const tierCounts = (rows: readonly ThemeRow[]) => ({
  must: count(rows, ({ tier }) => tier === 'must'),
  week: count(rows, ({ tier }) => tier === 'week'),
  info: count(rows, ({ tier }) => tier === 'info'),
})

const waits = ({ works }: ThemeRow) => works.some(isWaiting)

/** A list with the counts of the given rows. */
export function listWire(list: ThemeList, rows: readonly ThemeRow[], today: string) {
  const approved = list.rows[0]?.works[0]?.todo?.trail.find(({ action }) => action === 'approve')
  return {
    id: list.id,
    company_id: list.company.id,
    theme_key: list.theme.key,
    label: list.theme.label,
    data_day: list.day,
    batch: 'midday',
    row_count: rows.length,
    pending_rows: count(rows, ({ works }) => !works.every(isOver)),
    overdue_rows: count(rows, (row) => isLate(row, today)),
    urgent_rows: count(rows, ({ tier }) => tier === 'must'),
    new_rows: count(rows, ({ mark }) => mark === 'new'),
    worsened_rows: count(rows, ({ mark }) => mark === 'worsened'),
    group_header_count: 0,
    requires_confirmation: rows.some(waits),
    confirmed_at: approved?.at ?? null,
    tier_counts: tierCounts(rows),
  }
}

function taskWire(work: Work, { mark, tier, due, shop, sections }: ThemeRow) {
  const { id, todo, row, rule, action } = work
  const asks = row?.asks ?? todo?.asks ?? {}
  const owner = ownerOf(work)
  return {
    id,
    rule_id: rule,
    event_key: rule,
    status: statusOf(work),
    status_label: STATUS_LABELS[statusOf(work)],
    change_marker: mark,
    assignee_id: owner?.id ?? null,
    assignee_name: owner?.name ?? null,
    due_date: todo && !row ? todo.due : due,
    shop_code: shop.code,
    urgency: tier === 'must' ? 'urgent' : 'normal',
    tier,
    requires_confirmation: isWaiting(work),
    batch_decision: isWaiting(work) ? 'pending' : '',
    evidence_summary: sections.evidence,
    action,
    todo_id: todo?.id ?? null,
    row_key: row?.key ?? '',
    has_rows: todo ? row !== null : null,
    need_recall: asks.recall !== undefined,
    need_outcome: asks.outcome === true,
    recall_trigger: asks.recall ?? null,
  }
}

/** Identifies the customer or product of a row, so that rows about the same one can be grouped. */
export const groupKeyOf = ({ theme }: ThemeList, { columns }: ThemeRow) =>
  `${theme.about}:${String(Object.values(columns)[0]).replaceAll(' ', '')}`

export function rowWire(
  list: ThemeList,
  row: ThemeRow,
  today: string,
  compact: boolean,
  isShared: boolean,
) {
  const { works, columns, sections, mark, tier } = row
  const changed = Math.max(...works.map(({ todo }) => todo?.updatedAt ?? 0))
  const at = changed > 0 ? stamp(changed) : `${list.day}T06:30:00+08:00`
  const owners = works.flatMap((work) => ownerOf(work)?.name ?? [])
  return {
    id: row.id,
    business_key: row.name,
    columns,
    detail_sections: sections,
    compact_view: compact,
    sort_score: row.score,
    group_key: isShared ? groupKeyOf(list, row) : null,
    status: isLate(row, today) ? '已逾期' : STATUS_LABELS[rowStatus(row)],
    owner_names: [...new Set(owners)],
    urgency: tier === 'must' ? 'urgent' : 'normal',
    tier,
    overdue: isLate(row, today),
    change_marker: mark,
    requires_confirmation: waits(row),
    is_group_header: false,
    updated_at: at,
    evidence: [sections.evidence],
    changes:
      mark === 'new'
        ? []
        : [{ event_key: list.theme.rule, previous_marker: 'new', change_marker: mark, at }],
    task_count: works.length,
    tasks: works.map((work) => taskWire(work, row)),
  }
}
