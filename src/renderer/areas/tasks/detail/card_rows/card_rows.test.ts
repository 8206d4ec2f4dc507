/*
 * Checks the model for a task's rows without rendering a table. `screen` builds the model over a
 * page object that tests can change, and records messages and requested actions. Tests set filters
 * or ticks, replace `page.task` to imitate a reload or another task, and then read the computed
 * results. Two screens share a sort order only if a test passes the same `order` to both.
 */
import { expect, test } from 'vitest'
import { shallowReactive } from 'vue'
import type { Rec } from '../../../../../core/tools/readers'
import { createTestDeps } from '../../../../base/model_kit/testing'
import { createCardRows, createRowOrder, tableKeyOf } from './card_rows_model'
import { sampleSplit, splitRows } from './testing'

/** Opens a task with rows 0 to 6: rows 2 and 5 can be handled, 1 and 4 accepted or rejected. */
function screen(order = createRowOrder()) {
  const { deps, recorded, saved } = createTestDeps()
  // Shallow reactivity tracks only the assignment of `task` and `readOnly`. A test must therefore
  // assign a new task; changing a row in place would not update the model.
  const page = shallowReactive({ task: sampleSplit(7), readOnly: false })
  const model = createCardRows({
    ...deps,
    // Passed as a function, so that the model reads the current task after each reload.
    task: () => page.task,
    order,
    readOnly: () => page.readOnly,
    act: (action, rows) =>
      void recorded.push(`${action} ${rows.map(({ rowKey }) => rowKey).join()}`),
  })
  const rowAt = (at: number) => {
    const row = model.rows[at]
    if (!row) throw new Error(`no row ${at}`)
    return row
  }
  // Ticks by position in the unfiltered list and replaces all earlier ticks, as the table does by
  // passing the full set of keys.
  const tick = (...places: number[]) =>
    model.tick(new Set(places.map((at) => tableKeyOf(rowAt(at)))))
  const labels = () =>
    model.batch.map(({ label, disabledReason }) =>
      disabledReason ? `${label}: ${disabledReason}` : label,
    )
  return { page, model, recorded, saved, rowAt, tick, labels }
}

/** The reloaded task, after a colleague has handled one of its rows. */
const reloadedTask = (handled: number) => {
  // The new revision and status stand for the handled row, while its key and stage stay the same.
  // All other rows are unchanged, so their ticks must survive.
  const row = (raw: Rec, at: number) =>
    at === handled ? { ...raw, revision: 2, status: 'check', actions: [] } : raw
  return sampleSplit(7, { rows: splitRows(7).map(row) })
}

test('the batch bar offers the actions that all ticked rows allow', () => {
  const { model, recorded, tick, labels } = screen()
  // With nothing ticked, the bar lists each action that some row allows, but disabled with a hint.
  expect(labels()).toEqual([
    '填写结果: 请先勾选要办理的行',
    '验收通过: 请先勾选要办理的行',
    '退回重办: 请先勾选要办理的行',
  ])
  // Row 1 can be accepted or rejected and row 2 can only be handled, so they have no action in
  // common.
  tick(1, 2)
  expect(labels()).toEqual([])
  tick(4, 1)
  expect(labels()).toEqual(['验收通过', '退回重办'])
  model.batch[0]?.run?.()
  // The rows arrive in the order of the task, not in the order 4, 1 in which they were ticked.
  expect(recorded).toEqual(['accept row1,row4'])
})

test('ticking a row leaves another stage of the same row unticked', () => {
  const { page, model, tick } = screen()
  const row = splitRows(2)[1]
  // Both rows have the same row key, so only the stage tells them apart.
  page.task = sampleSplit(0, { rows: [row, { ...row, stage: 2 }] })
  tick(1)
  expect(model.picked).toMatchObject([{ stage: 2 }])
  expect(model.ticked.size).toBe(1)
})

test('a reload keeps filters, ticks and the open row, and unticks a row that a colleague has handled', () => {
  const { page, model, rowAt, tick } = screen()
  model.filters = { ...model.filters, status: 'open', sort: '商品' }
  tick(2, 5)
  model.open(rowAt(2))
  page.task = reloadedTask(2)
  // The filter is not the cause: ticks are computed from all rows, and row 2 lost its tick because
  // it was handled.
  expect(model.picked.map(({ rowKey }) => rowKey)).toEqual(['row5'])
  expect(model.shown.map(({ rowKey }) => rowKey)).toEqual(['row5'])
  // The handled row has left the filtered list, but the drawer still finds its new version by row
  // key and stage.
  expect(model.opened).toMatchObject({ rowKey: 'row2', status: 'check' })
})

test('the next task keeps the sort order, or is sorted by row name if it lacks the sorted column', () => {
  const order = createRowOrder()
  const { model } = screen(order)
  model.filters = { ...model.filters, query: '凳', sort: '商品', direction: 'desc' }
  const next = screen(order)
  // The search text belongs to one model and starts empty, while sort and direction are stored in
  // the shared `order`.
  expect(next.model.filters).toMatchObject({ query: '', sort: '商品', direction: 'desc' })
  // This task has no columns, so 商品 is not among its sort options. The direction does not depend
  // on columns and is kept.
  next.page.task = sampleSplit(0, { rows: [{ row_key: 'a', columns: {}, actions: [] }] })
  expect(next.model.filters).toMatchObject({ sort: 'row_key', direction: 'desc' })
})

test('unnamed rows keep their number in a filtered list, and ticked rows that are filtered out are counted', () => {
  const { page, model } = screen()
  const rows = [1, 2, 3].map((key) => ({ row_key: `k${key}`, columns: {}, actions: ['handle'] }))
  page.task = sampleSplit(0, { rows })
  model.filters = { ...model.filters, query: '第 3 行' }
  // Numbers come from the position in the whole task. Counting in the filtered list would give 第 1
  // 行.
  expect(model.shown.map(model.labelOf)).toEqual(['第 3 行'])
  model.tick(new Set(model.rows.map(tableKeyOf)))
  // All three rows stay ticked although the search shows one, so two are reported as hidden.
  expect([model.picked.length, model.hidden]).toEqual([3, 2])
})

test('only rows that match the filters are exported, and no file is saved if none matches', async () => {
  const { model, recorded, saved } = screen()
  model.filters = { ...model.filters, query: '浴室凳' }
  await model.exportShown()
  model.filters = { ...model.filters, query: '没有这样的' }
  await model.exportShown()
  expect(recorded).toEqual(['success: 已导出当前筛选的 2 行', 'info: 当前筛选下没有可导出的行'])
  expect(saved).toMatchObject([['滞销商品：清仓、调拨或保留_明细.csv', { length: 23 }, {}, {}]])
})

test('a read-only user can tick no rows and sees why the row actions are disabled', () => {
  const { page, model, rowAt } = screen()
  page.readOnly = true
  expect(model.canTick).toBe(false)
  // The actions remain listed with a reason instead of disappearing, although no row can be
  // ticked.
  expect(model.actionsOf(rowAt(1)).map(({ disabledReason }) => disabledReason)).toEqual([
    '只读视角，不能验收',
    '只读视角，不能退回',
  ])
})
