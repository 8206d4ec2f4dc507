/*
 * Tests the parsing of the operation log and the model of its screen. `openLog` builds a model on
 * a fake service with two pages of one entry each, and collects the list and export queries in one
 * array. The tests check that array to see when the model sends a request and with which filters.
 * The clock, the company and the saved files come from the shared test dependencies.
 */
import { expect, test } from 'vitest'
import { createTestDeps } from '../../../base/model_kit/testing'
import { dataResponse } from '../records/testing'
import { actionTone, oplogOptionsOf, oplogPageOf } from './oplog_entries'
import { createOplog } from './oplog_model'

/**
 * `more` comes last, so it can replace a default such as `result`.
 */
const entry = (id: string, more: object = {}) => ({ id, action: '登录', result: 'ok', ...more })

function openLog(file = dataResponse(new Uint8Array([1]))) {
  const queries: unknown[] = []
  const { deps, world, view, recorded: toasts, saved } = createTestDeps()
  const model = createOplog({
    ...deps,
    requests: {
      options: () => Promise.resolve(dataResponse({ can_export: true })),
      list(query) {
        queries.push(query)
        // A request without `before` gets the first page, whose cursor 'b' then has to come back
        // as `before` in the request for the second.
        const isFirst = query.before === undefined
        const items = isFirst
          ? [entry('b', { actor_name: '沈书岚', actor_roles: '总部、运营' })]
          : [entry('a', { result: 'OK' })]
        return Promise.resolve(dataResponse({ items, next_before: isFirst ? 'b' : '' }))
      },
      file(query) {
        queries.push(query)
        return Promise.resolve(file)
      },
    },
  })
  return { model, queries, world, view, toasts, saved }
}

test('log entries get defaults for missing fields, and a colour by their action', () => {
  // The 7 among the items and the null and 3 among the details are dropped without rejecting the
  // rest. A detail without a value gets an empty one.
  const [first] =
    oplogPageOf({ items: [entry('a', { detail: [null, 3, { label: 'x' }] }), 7] })?.items ?? []
  if (!first) throw new Error('test data not parsed')
  expect(first).toMatchObject({ isOk: true, details: [{ label: 'x', value: '' }] })
  const nameless = { items: [{ action: '登录' }, { action: '退出' }] }
  // Entries that arrive without an id must still get different ones.
  expect(new Set(oplogPageOf(nameless)?.items.map(({ id }) => id)).size).toBe(2)
  const tones = ['批量删除', '解绑机器人', '导出日志', '查看'].map((action) =>
    actionTone({ ...first, action }),
  )
  expect(tones).toEqual(['danger', 'danger', 'primary', 'default'])
  // Only the boolean true permits the export, so the text 'true' doesn't. An action without a
  // label is left out.
  const options = oplogOptionsOf({ can_export: 'true', actions: [{ value: 'x', label: '' }] })
  expect(options).toEqual({ actions: [], canExport: false, retention: null, coversAll: false })
})

test('older pages are added to the log, and the role filter applies at once', async () => {
  const { model, queries, view } = openLog()
  await model.log.load()
  await model.log.more()
  expect(queries).toEqual([
    { start: '2026-02-24', end: '2026-03-02', limit: 50 },
    { start: '2026-02-24', end: '2026-03-02', limit: 50, before: 'b' },
  ])
  // Entry 'b' has an actor and counts as a person; 'a' has none and counts as the system. 'a' is
  // also the failed one, since its 'OK' isn't the exact 'ok'.
  expect(model.counts).toEqual({ all: 2, people: 1, system: 1, failed: 1 })
  // The role narrows the loaded entries without a request. The keyword has no effect until
  // `search` trims it to '岚' and applies it.
  model.state.filters = { role: '运营', action: '', keyword: ' 岚 ' }
  expect(model.shown.map(({ id }) => id)).toEqual(['b'])

  view.company = 'SH03'
  model.search()
  await model.log.load()
  expect(queries.at(-1)).toMatchObject({ q: '岚', role: '运营', company_id: 'SH03' })
})

test('repeating a search or a reset reloads the log, and the date range shown is the latest requested', async () => {
  const { model, queries, world } = openLog()
  await model.log.load()
  // Neither this call nor the reset alters the query, so each reloads: one load and two repeats
  // make three queries.
  model.searchAgain()
  model.reset()
  expect(queries).toHaveLength(3)
  expect(model.state.days).toMatchObject({ end: '2026-03-02' })
  // One day in milliseconds, which moves the end of the range from 2026-03-02 to 2026-03-03.
  world.now += 86_400_000
  await model.log.load()
  expect(model.state.days).toMatchObject({ end: '2026-03-03' })
  // A reset that changes the filters sends no request: the screen reloads on such a change.
  model.state.filters = { role: '运营', action: '', keyword: '' }
  model.reset()
  // Still the three queries from before plus the load on the next day.
  expect(queries).toHaveLength(4)
})

test('the log export applies a keyword that was just typed, and saves the file or reports that it is missing', async () => {
  const { model, queries, saved, toasts } = openLog()
  // Typed but not searched, so the query has '沈' only because the export applies it first.
  model.state.filters = { role: '', action: '', keyword: '沈' }
  await model.exportLog()
  expect(queries).toMatchObject([{ q: '沈' }])
  expect(saved).toEqual([['操作日志_20260224-20260302.csv', new Uint8Array([1])]])
  // The request succeeds but has no bytes, which must lead to an error and not to an empty file.
  const without = openLog(dataResponse(null))
  await without.model.exportLog()
  expect([...toasts, ...without.toasts]).toEqual([
    'success: 已导出操作日志',
    'error: 导出没有取到，请稍后重试',
  ])
})
