/** Counts over the operation log. Where one entry is undecided, so is the count. */
import { compareTexts } from '../../../../core/tools/collation'
import type { LogEntry } from '../../manage/shared/log_entry'

type Counted = Pick<LogEntry, 'human' | 'failed'>

function countOf(answers: readonly (boolean | null)[], wanted: boolean): number | null {
  return answers.includes(null) ? null : answers.filter((answer) => answer === wanted).length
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

/** The newest entries, the latest first. */
export const recentLogs = <T extends Pick<LogEntry, 'time'>>(entries: readonly T[]): T[] =>
  entries.toSorted((a, b) => compareTexts(b.time, a.time)).slice(0, MOST_RECENT)
