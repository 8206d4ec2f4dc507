import { expect, test } from 'vitest'
import { logCounts, recentLogs } from './log_counts'
import { missingHeartbeat, signalName } from './monitor_signals'

test('known checks get a fixed name, and unknown ones are called 其他监控项', () => {
  const named = [signalName('db', 'x'), signalName('q9', '调度'), signalName('constructor', 'x')]
  expect(named).toEqual(['库健康', '调度', '其他监控项'])
})

test.each([
  ['heartbeat', { age_seconds: null, expires_at: '' }, true],
  ['heartbeat', { age_seconds: 3 }, false],
  ['local_heartbeat', { expires_at: '2026-03-02' }, false],
  ['heartbeat', {}, false],
  ['heartbeat', null, false],
  ['db', { age_seconds: null }, false],
])('%s with the sample %j lacks a heartbeat: %s', (key, sample, missing) => {
  expect(missingHeartbeat(key, sample)).toBe(missing)
})

test('a log entry without a value makes the counts of this value unknown, but no others', () => {
  const entry = (time: string, human: boolean | null, failed: boolean) => ({ time, human, failed })
  const entries = [entry('01', true, true), entry('03', null, false), entry('02', false, true)]
  expect(logCounts(entries)).toEqual({ people: null, system: null, failed: 2 })
  expect(logCounts(entries.filter(({ human }) => human !== null))).toMatchObject({
    people: 1,
    system: 1,
  })
  expect(recentLogs(entries).map(({ time }) => time)).toEqual(['03', '02', '01'])
})
