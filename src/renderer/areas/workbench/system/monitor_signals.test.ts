/*
 * Covers the naming of system checks, the recognition of empty heartbeats, and the counting and
 * sorting of log entries. The functions under test are pure, so each case passes plain values and
 * needs no model.
 */
import { expect, test } from 'vitest'
import { logCounts, recentLogs } from './log_counts'
import { missingHeartbeat, signalName } from './monitor_signals'

test('a system check is named after its key or a known label, and any other check is called 其他监控项', () => {
  // Every plain object inherits `constructor`, so this key shows that only the table's own names
  // are found.
  const named = [signalName('db', 'x'), signalName('q9', '调度'), signalName('constructor', 'x')]
  expect(named).toEqual(['库健康', '调度', '其他监控项'])
})

// A heartbeat is missing only if it has a time field and none is filled. An absent field alone
// doesn't count.
test.each([
  ['a heartbeat with empty times', 'heartbeat', { age_seconds: null, expires_at: '' }, true],
  ['a heartbeat with an age', 'heartbeat', { age_seconds: 3 }, false],
  ['a heartbeat with an expiry', 'local_heartbeat', { expires_at: '2026-03-02' }, false],
  ['a heartbeat without time fields', 'heartbeat', {}, false],
  ['a heartbeat without a sample', 'heartbeat', null, false],
  ['another check with an empty time', 'db', { age_seconds: null }, false],
])('missingHeartbeat for %s returns $3', (_, key, sample, missing) => {
  expect(missingHeartbeat(key, sample)).toBe(missing)
})

test('a log entry without a value makes only the counts of that value unknown', () => {
  const entry = (time: string, human: boolean | null, failed: boolean) => ({ time, human, failed })
  // The null belongs to `human`, which both `people` and `system` are counted from, so both become
  // null.
  const entries = [entry('01', true, true), entry('03', null, false), entry('02', false, true)]
  expect(logCounts(entries)).toEqual({ people: null, system: null, failed: 2 })
  expect(logCounts(entries.filter(({ human }) => human !== null))).toMatchObject({
    people: 1,
    system: 1,
  })
  expect(recentLogs(entries).map(({ time }) => time)).toEqual(['03', '02', '01'])
})
