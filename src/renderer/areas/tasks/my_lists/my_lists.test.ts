/*
 * Exercises the connected models of the screen against a fake service whose lists, rows and
 * responses each test can change. Most tests take the same path: prepare the service, await
 * `load`, act on the choice or the rows, and compare ids, notices, messages or requests. A load
 * has to follow a change to the service before the models can show it. Where a test is about
 * timing, it starts requests without awaiting them, and changes the user or the choice while they
 * are pending.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse, responseOf } from '../../../../shared/testing'
import { personOf } from '../../../base/model_kit/testing'
import { openMyLists, rawList, rawRow, rawTask } from './testing'

/**
 * Ids count up from `from`: `many(3)` gives rows 1000, 1001 and 1002.
 */
const many = (count: number, from = 1000) =>
  Array.from({ length: count }, (_, at) => rawRow(from + at))

test('only lists of the newest day are shown, and a notice names lists that have only older data', async () => {
  const { choice, figures, load, service, shown } = openMyLists()
  service.lists = [
    rawList(1),
    rawList(2, { data_day: '2026-03-01' }),
    rawList(3, { theme_key: 'theme1', data_day: '2026-03-01' }),
  ]
  await load()
  expect(choice.latest.map(({ id }) => id)).toEqual([1])
  // List 3 is as old as list 2 but isn't named, because its theme already has a list of the newest
  // day, list 1.
  expect(figures.behindNotice).toBe(
    '合计仅含 2026-03-02 有数的清单；未计入：素岩清单2只有 2026-03-01 的数',
  )
  expect(shown()).toEqual([11, 12])
})

test('the list of a new day replaces the chosen list only once no row is ticked', async () => {
  const { choice, load, rowChoice, service } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  await load()
  rowChoice.tick([11])
  service.lists = [rawList(7, { theme_key: 'theme1', data_day: '2026-03-03' }), ...service.lists]
  await load()
  // List 7 has the theme of the chosen list and a later day, but the tick on row 11 holds the
  // switch back. Until then list 1 must not count as past either, or the user could not finish the
  // ticked rows.
  expect([choice.chosen?.id, choice.isPast]).toEqual([1, false])
  // Removing the last tick is enough to switch to list 7; there is no further load in between.
  rowChoice.tick([])
  expect([choice.chosen?.id, choice.isPast]).toEqual([7, false])
})

test('a failed reload keeps rows and ticks, and a successful one unticks rows handled by a colleague', async () => {
  const { load, rowChoice, rows, service, shown } = openMyLists()
  await load()
  rowChoice.tick([11, 12])
  service.overrides.rows = () => errorResponse(500)
  await load()
  // The error text stands beside the old data: all three rows and both ticks survive the failure.
  expect([shown(), rowChoice.selected.length, rows.state.text]).toEqual([
    [11, 12, 21],
    2,
    '数据服务暂时不可用',
  ])
  service.overrides = {}
  // Row 12 comes back with its only task done, so it loses its tick, while row 11, still open,
  // keeps its own.
  service.rows[1] = [rawRow(11), rawRow(12, { tasks: [rawTask(12, { status: 'done' })] })]
  await load()
  expect(rowChoice.selected.map(({ row }) => row.id)).toEqual([11])
})

test('if the service refuses tiers, requests leave out the tier and the table filters the rows by tier', async () => {
  const { choice, exporting, handling, load, rowChoice, sent, service, shown } = openMyLists()
  service.rows[1] = [rawRow(11, { tier: 'must' }), rawRow(12)]
  await load()
  const refusal = responseOf(422, { data: { detail: '没有这个参数' } })
  // Only requests that carry a tier are refused. For an empty tier this returns undefined, and the
  // fake service answers as usual, so a repeated request without the tier succeeds.
  const refuse = ({ tier }: { tier: string }) => (tier ? refusal : undefined)
  service.overrides = {
    list: refuse,
    rows: (_: number, wanted: { tier: string }) => refuse(wanted),
  }
  // Empties the array in place, because the fake service keeps adding to this same array. Requests
  // from the first load would otherwise be searched as well.
  sent.length = 0
  rowChoice.setTier('must')
  await load()
  const untiered = { scope: 'mine', shop: '', tier: '' }
  // The service now returns rows of every tier, so row 12 is missing here only because the table
  // filters by `must` itself.
  expect([shown(), sent.findLast(([name]) => name === 'list')]).toEqual([[11], ['list', untiered]])

  // Exporting and confirming a list leave out the tier, too.
  choice.choose(choice.latest[0] ?? null)
  await load()
  const [list] = choice.latest
  if (list) await exporting.exportList(list)
  await handling.confirmList()
  const requests = sent.filter(([name]) => name === 'export' || name === 'confirm')
  expect(requests.map(([, , wanted]) => wanted)).toEqual([untiered, untiered])
})

test('rows can be searched by task number', async () => {
  const { load, rowChoice, service, shown } = openMyLists()
  service.rows[1] = [
    rawRow(11, { tasks: [rawTask(1), rawTask(2, { todo_id: 20119 })] }),
    rawRow(12),
  ]
  await load()
  rowChoice.filters.keyword = 'T-20119'
  expect(shown()).toEqual([11])
})

test('one page of rows is loaded per list, five pages of a chosen list, and all pages for the card layout', async () => {
  const { choice, figures, load, rowChoice, service } = openMyLists()
  service.lists = [rawList(1, { row_count: 1700 })]
  service.rows[1] = many(1700)
  await load()
  const loaded = [rowChoice.entries.length]
  choice.choose(choice.latest[0] ?? null)
  await load()
  loaded.push(rowChoice.entries.length)
  // Five pages of 200 rows make 1000 of the 1700 rows, which leaves the 700 that the notice
  // mentions.
  expect(figures.exportNotice).toContain('未载入 700 行')
  // The model reads this setting from the response, so it takes another load before all 1700 rows
  // are there.
  service.compactView = true
  await load()
  expect([...loaded, rowChoice.entries.length]).toEqual([200, 1000, 1700])
})

test('if one list fails to load, the other lists are shown, together with any old rows of the failed list', async () => {
  const { load, rows, service, shown } = openMyLists()
  service.overrides.rows = (id: number) => (id === 1 ? errorResponse(500) : undefined)
  await load()
  // List 1 has never loaded at this point, so there are no old rows to keep, and only row 21 of
  // list 2 is shown.
  expect([shown(), rows.state.text]).toEqual([[21], '有 1 份清单暂时没取到，表里只显示取到的。'])
  service.overrides = {}
  // This complete load provides row 21, the old row that must remain when list 2 fails in the next
  // load.
  await load()
  service.overrides.rows = (id: number) => (id === 2 ? errorResponse(500) : undefined)
  await load()
  expect(shown()).toEqual([11, 12, 21])
})

test('when a list disappears, its rows stay until the rows reload, and ticks in other lists are kept', async () => {
  const { load, lists, rowChoice, rows, service, shown } = openMyLists()
  await load()
  rowChoice.tick([11])
  service.lists = [rawList(1)]
  // Loads the lists alone, so that the moment between the new lists and the new rows can be
  // checked.
  await lists.lists.load()
  expect([shown(), rows.state.kind]).toEqual([[11, 12, 21], 'ready'])
  // The rows reload by themselves after the lists have changed. The test has no promise for that,
  // so it polls until row 21 is gone.
  await expect.poll(() => shown()).toEqual([11, 12])
  expect(rowChoice.selected.length).toBe(1)
})

test('a chosen list that is missing after a reload is shown as empty, but not locked', async () => {
  const { choice, figures, load, service } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  service.lists = [rawList(2)]
  service.rows[1] = []
  await load()
  // List 1 stays chosen with a count of 0, instead of the choice falling back to the remaining
  // list or to all lists.
  expect([choice.chosen?.id, choice.locked, figures.counts.all]).toEqual([1, false, 0])
})

test('filters are cleared when a list is chosen, and kept when the shop changes', async () => {
  const { choice, load, rowChoice, view } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  rowChoice.filters.keyword = '杭州'
  view.shop = 'S1'
  // Read before the next load: changing the shop drops the chosen list at once, but leaves the
  // keyword alone.
  const kept = [choice.chosen, rowChoice.filters.keyword]
  await load()
  choice.choose(choice.latest[0] ?? null)
  expect([...kept, rowChoice.filters.keyword]).toEqual([null, '杭州', ''])
})

test('choosing the same list again clears the filters, or keeps the ticks if no filter is set', async () => {
  const { choice, load, rowChoice } = openMyLists()
  await load()
  rowChoice.filters.keyword = '客户 11'
  // Null, meaning no single list, is already the current choice, so this call has only the filter
  // to reset.
  choice.choose(null)
  expect(rowChoice.filters.keyword).toBe('')
  rowChoice.tick([11])
  // Now no filter is set, so repeating the choice has nothing to clear, and the tick on row 11
  // stays.
  choice.choose(null)
  expect(rowChoice.selected.length).toBe(1)
})

test('an export without rows reports whether the rows are loading, failed to load or do not exist', async () => {
  const early = openMyLists()
  // Only the rows are loaded. The lists still have no data, so the message comes from the state of
  // the lists.
  await early.rows.load()
  void early.exporting.exportShown()
  expect(early.recorded).toEqual(['info: 正在读取，请稍候'])

  const { exporting, lists, load, recorded, rows, service } = openMyLists()
  await lists.lists.load()
  // With the lists loaded, the state of the rows decides the message: here still loading, then
  // failed, and finally loaded without any row.
  void exporting.exportShown()
  service.overrides.rows = () => errorResponse(500)
  await rows.load()
  void exporting.exportShown()
  service.overrides = {}
  service.rows = {}
  await load()
  void exporting.exportShown()
  expect(recorded).toEqual([
    'info: 正在读取，请稍候',
    'error: 数据服务暂时不可用',
    'info: 现在没有可导出的行',
  ])
})

test('results of requests by the previous user are not shown to the next user', async () => {
  const { choice, exporting, feedback, handling, load, recorded, saved, service, world } =
    openMyLists('branch_boss')
  await load()
  choice.choose(choice.latest[0] ?? null)
  const [list] = choice.latest
  if (!list) throw new Error('no list')
  const opinions = feedback.actionFor({ list: 1, about: '清单1' }).choices ?? []
  // Each call starts an export, a confirmation and an opinion without awaiting them, so the user
  // can change while they are pending.
  const begun = () => [exporting.exportList(list), handling.confirmList(), opinions[0]?.run?.()]
  const late = begun()
  // The requests now finish for a different user. Even their successes must add nothing to
  // `recorded` or `saved`.
  world.me = personOf('operator', { person_no: 'P2' })
  await Promise.all(late)
  world.me = personOf('branch_boss')
  const refusals = begun()
  // The batch above started before these overrides and the next one starts after them, so failed
  // requests are covered too.
  for (const name of ['export', 'confirm', 'opinion'])
    service.overrides[name] = () => errorResponse(500)
  refusals.push(...begun())
  world.me = personOf('operator', { person_no: 'P2' })
  await Promise.all(refusals)
  expect([recorded, saved]).toEqual([[], []])
})

test("operators can view, but not handle, colleagues' rows and lists of earlier days", async () => {
  const { choice, lists, load, history, rowChoice, sent, service } = openMyLists()
  await load()
  const locks = [choice.locked]
  choice.choose(choice.latest[0] ?? null)
  service.overrides.history = () =>
    okResponse({ items: [rawList(5, { theme_key: 'theme1', data_day: '2026-03-01' })] })
  history.state.day = '2026-03-01'
  rowChoice.setTier('week')
  await history.openDay()
  expect(sent.at(-1)?.at(-1)).toMatchObject({ tier: 'week' })
  locks.push(choice.locked)
  history.backToLatest()
  locks.push(choice.locked)
  lists.setScope('company')
  // In order: the newest list is open to work, the earlier day is locked, going back unlocks it,
  // and the company scope locks again and drops the chosen list.
  expect([...locks, choice.locked, choice.chosen]).toEqual([false, true, false, true, null])
})

test('a late response for an earlier day does not replace a list chosen since', async () => {
  const { choice, load, history, service } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  service.overrides.history = () => okResponse({ items: [rawList(5, { theme_key: 'theme1' })] })
  // Not awaited, so that list 2 is chosen while the response with list 5 is still pending.
  const looking = history.openDay()
  choice.choose(choice.latest[1] ?? null)
  await looking
  expect(choice.chosen?.id).toBe(2)
})
