/** Texts of the acceptance screen. */
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { CheckRow } from '../supervision/acceptance_row'
import { countGroupsOf, countText } from '../supervision/team_texts'
import { ALL_LISTS } from './waiting'

/** Why the batch button is disabled, or how many tasks it would accept. */
export function batchNote(rows: readonly CheckRow[], ready: number, isComplete: boolean): string {
  // An empty list has to be handled before `hasAutoCheck`, which is false for no rows and would
  // blame a disabled feature.
  if (rows.length === 0)
    return isComplete ? '现在没有待验收的单，暂时不能批量通过。' : '还没有取到待验收的单。'
  if (!hasAutoCheck(rows)) return '程序核对功能还没开通，暂时不能批量通过。'
  return ready === 0
    ? '选中的行里还没有程序已核对过的；只通过程序已核对的行。'
    : `这次会通过 ${ready} 件；其余行留着手动验收或退回。`
}

/** Whether the service has the automatic check, judging by the rows that it has sent. */
export const hasAutoCheck = (rows: readonly CheckRow[]) => rows.some(({ program }) => program.known)

/**
 * Groups the rows by list name under an entry for all lists. Counts stay null until the rows are
 * complete, so a partial load doesn't pass for a total.
 */
export const listOptions = (rows: readonly CheckRow[], isComplete: boolean): SideOption[] => [
  { value: ALL_LISTS, label: '全部待验收', count: countText(isComplete ? rows.length : null) },
  ...countGroupsOf(rows.map(({ list }) => list)).map(({ key, count }) => ({
    value: key,
    label: key,
    count: countText(isComplete ? count : null),
  })),
]

function checkedNote(rows: readonly CheckRow[], isComplete: boolean): string {
  if (!isComplete) return '统计暂时取不到'
  if (rows.length === 0) return '还没有待验收的单'
  return hasAutoCheck(rows) ? '一次最多 100' : '这项功能还没开通'
}

/**
 * The second and third tiles split the rows by `program.ready`, so they add up to the first, while
 * the overdue tile overlaps them. Five rows with two ready and one overdue give 5, 2, 3 and 1. All
 * values are null while the rows are incomplete.
 */
export function acceptanceTiles(rows: readonly CheckRow[], isComplete: boolean): StatTile[] {
  const tile = (key: string, label: string, matches: (row: CheckRow) => boolean, note: string) => ({
    key,
    label,
    value: isComplete ? String(rows.filter(matches).length) : null,
    unit: '件',
    note,
  })
  // The danger tone added below looks at the rows fetched so far, so the tile can already warn
  // while its value is still null.
  const late = tile('late', '逾期未验收', ({ overdue }) => overdue, '超了期限还没验 · 先处理')
  return [
    tile('all', '待验收', () => true, '员工说办完了 · 逐件看'),
    tile(
      'checked',
      '程序已核对',
      ({ program }) => program.ready,
      `可以批量通过 · ${checkedNote(rows, isComplete)}`,
    ),
    tile(
      'unchecked',
      '还没核对值',
      ({ program }) => !program.ready,
      '暂时没有核对结果 · 等数据核对回来',
    ),
    rows.some(({ overdue }) => overdue) ? { ...late, tone: 'danger' } : late,
  ]
}
