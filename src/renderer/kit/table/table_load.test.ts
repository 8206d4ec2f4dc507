/*
 * Checks how the states of several loads are merged into one reason for an empty table and one
 * message, and which loads a retry starts again. The states are constants, so nothing is really
 * loaded.
 */
import { expect, test } from 'vitest'
import { combineLoads } from './table_load'
import type { TableLoad } from './table_load'

const READY = { data: null, kind: 'ready', text: '', busy: false } as const
const FIRST = { data: null, kind: 'loading', text: '', busy: true } as const
const PART = { data: null, kind: 'partial', text: '', busy: true } as const
/**
 * Unlike `PART`, it has a text, so it counts as `unsure` instead of `waiting` and is included in a
 * retry.
 */
const OLD = { data: null, kind: 'partial', text: '没更新', busy: false } as const
const FAILED = { data: null, kind: 'failed', text: '没取到', busy: false } as const

// In the last case, the failed load decides the reason, but the text comes from the first load
// that has one, here `OLD`.
test.each<[string, string, TableLoad['state'][], string]>([
  ['empty', 'it has no loads', [], ''],
  ['empty', 'complete data are reloading', [{ ...READY, busy: true }], ''],
  ['waiting', 'the first load is running', [FIRST], ''],
  ['waiting', 'only a part has loaded', [PART], ''],
  ['waiting', 'one of two loads is running', [READY, FIRST], ''],
  ['waiting', 'one load is outdated and one is running', [OLD, FIRST], '没更新'],
  ['unsure', 'one of two loads is outdated', [READY, OLD], '没更新'],
  ['failed', 'a failed load is retried', [{ ...FAILED, busy: true }], '没取到'],
  ['failed', 'one of several loads has failed', [OLD, FIRST, FAILED], '没更新'],
])('a table without rows counts as %s if %s', (none, _, states, text) => {
  const summary = combineLoads(states.map((state) => ({ state, load: () => null })))
  expect([summary.none, summary.text]).toEqual([none, text])
})

test('retry reloads only failed and outdated loads', () => {
  const reloaded: number[] = []
  // Each load records its own index, so `[1, 2]` below proves that `READY` at 0 was left alone.
  const loads = [READY, FAILED, OLD].map((state, at) => ({ state, load: () => reloaded.push(at) }))
  combineLoads(loads).retry()
  expect(reloaded).toEqual([1, 2])
})
