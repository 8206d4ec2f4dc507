/** Counts entries of the operation log. A count is null if an entry lacks the value to count. */
import { compareTexts } from '../../../../core/tools/collation'
import type { LogEntry } from '../../manage/shared/log_entry'

type Counted = Pick<LogEntry, 'human' | 'failed'>

function countOf(values: readonly (boolean | null)[], wanted: boolean): number | null {
  return values.includes(null) ? null : values.filter((value) => value === wanted).length
}

export function logCounts(entries: readonly Counted[]) {
  const human = entries.map((entry) => entry.human)
  const failed = entries.map((entry) => entry.failed)
  return {
    people: countOf(human, true),
    system: countOf(human, false),
    failed: countOf(failed, true),
  }
}

const MOST_RECENT = 8

/** The latest entries, newest first. */
export const recentLogs = <T extends Pick<LogEntry, 'time'>>(entries: readonly T[]): T[] =>
  entries.toSorted((a, b) => compareTexts(b.time, a.time)).slice(0, MOST_RECENT)
