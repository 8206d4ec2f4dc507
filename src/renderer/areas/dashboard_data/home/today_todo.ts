/** The suggested tasks for today, this week and later, ranked by the service. */
import { isoDate } from '../../../../core/tools/days'
import { count, nonBlank, int, num, str } from '../../../../core/tools/readers'
import { from, listOf, shape, text, isTrue } from '../../../../core/tools/shapes'
import { parseDigest } from './digest'
import { parseScope, safeLinkPath } from './small_readers'

const GROUPS = ['today', 'week', 'later'] as const

const readItem = shape(
  { rank: int, title: nonBlank },
  {
    score: num,
    reason: text,
    kind: (value) => str(value) ?? 'other',
    kindText: (value) => str(value) ?? '其他',
    linkPath: safeLinkPath,
    companyId: str,
    companyName: str,
    top: isTrue,
    aiText: from('text_source', (value) => value === 'ai'),
    group: (value) => GROUPS.find((group) => group === value) ?? 'later',
    urgencyText: text,
  },
)

/** Whether the AI wrote the texts; false if the service generated them, null if unknown. */
const aiText = (value: unknown) => (value === 'ai' ? true : value === 'program' ? false : null)

/** Null for a missing or negative number; all groups are then counted from the items. */
const countOrNull = (value: unknown) => ((num(value) ?? -1) < 0 ? null : count(value))

const readTodo = shape(
  { items: listOf(readItem, 200) },
  {
    asOf: isoDate,
    total: count,
    offset: count,
    limit: count,
    topN: int,
    aiText: from('text_source', aiText),
    workbenchPath: safeLinkPath,
    scope: parseScope,
    groupCounts: shape({ today: countOrNull, week: countOrNull, later: countOrNull }),
    digest: parseDigest,
  },
)

export function parseTodayTodo(value: unknown) {
  const todo = readTodo(value)
  if (todo === null) return null
  const inGroup = (group: (typeof GROUPS)[number]) =>
    todo.items.filter((item) => item.group === group).length
  const groupCounts = todo.groupCounts ?? {
    today: inGroup('today'),
    week: inGroup('week'),
    later: inGroup('later'),
  }
  return Object.freeze({ ...todo, groupCounts })
}
