import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { personOf } from '../../../base/model_kit/testing'
import { openMyLists, rawList, rawRow, rawTask } from './testing'

const many = (count: number, from = 1000) =>
  Array.from({ length: count }, (_, at) => rawRow(from + at))

test('of each kind the newest list counts, and those that are behind are named', async () => {
  const { choice, figures, load, service, shown } = openMyLists()
  service.lists = [
    rawList(1),
    rawList(2, { data_day: '2026-03-01' }),
    rawList(3, { theme_key: 'theme1', data_day: '2026-03-01' }),
  ]
  await load()
  expect(choice.latest.map(({ id }) => id)).toEqual([1])
  expect(figures.behindNotice).toBe(
    '合计仅含 2026-03-02 有数的清单；未计入：素岩清单2只有 2026-03-01 的数',
  )
  expect(shown()).toEqual([11, 12])
})

test('in the morning the new lists wait until nothing is ticked, and the choice goes on', async () => {
  const { choice, load, rowChoice, service } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  await load()
  rowChoice.tick([11])
  service.lists = [rawList(7, { theme_key: 'theme1', data_day: '2026-03-03' }), ...service.lists]
  await load()
  expect([choice.chosen?.id, choice.isPast]).toEqual([1, false])
  rowChoice.tick([])
  expect([choice.chosen?.id, choice.isPast]).toEqual([7, false])
})

test('a reread that fails leaves rows and ticks; what somebody else has done loses its tick', async () => {
  const { load, rowChoice, rows, service, shown } = openMyLists()
  await load()
  rowChoice.tick([11, 12])
  service.instead.rows = () => errorResponse(500)
  await load()
  expect([shown(), rowChoice.selected.length, rows.state.text]).toEqual([
    [11, 12, 21],
    2,
    '数据服务暂时不可用',
  ])
  service.instead = {}
  service.rows[1] = [rawRow(11), rawRow(12, { tasks: [rawTask(12, { status: 'done' })] })]
  await load()
  expect(rowChoice.selected.map(({ row }) => row.id)).toEqual([11])
})

test('a service that knows no tiers is asked without, and the table picks the rows', async () => {
  const { choice, exporting, handling, load, rowChoice, sent, service, shown } = openMyLists()
  service.rows[1] = [rawRow(11, { tier: 'must' }), rawRow(12)]
  await load()
  const refuse = ({ tier }: { tier: string }) => (tier ? errorResponse(422) : undefined)
  service.instead = { list: refuse, rows: (_: number, wanted: { tier: string }) => refuse(wanted) }
  sent.length = 0
  rowChoice.setTier('must')
  await load()
  expect([shown(), sent.some(([name]) => name === 'list')]).toEqual([[11], true])

  // Whatever else goes along with the view doesn't name them either.
  choice.choose(choice.latest[0] ?? null)
  await load()
  const [list] = choice.latest
  if (list) await exporting.exportList(list)
  await handling.confirmList()
  const asked = sent.filter(([name]) => name === 'export' || name === 'confirm')
  expect(asked.map(([, , wanted]) => wanted)).toEqual(
    Array(2).fill({ scope: 'mine', shop: '', tier: '' }),
  )
})

test('what is searched for can be the number of a task, as people read it', async () => {
  const { load, rowChoice, service, shown } = openMyLists()
  service.rows[1] = [
    rawRow(11, { tasks: [rawTask(1), rawTask(2, { todo_id: 20119 })] }),
    rawRow(12),
  ]
  await load()
  rowChoice.filters.keyword = 'T-20119'
  expect(shown()).toEqual([11])
})

test('of one list five pages are read, of all the first, and of cards everything', async () => {
  const { choice, figures, load, rowChoice, service } = openMyLists()
  service.lists = [rawList(1, { row_count: 1700 })]
  service.rows[1] = many(1700)
  await load()
  const loaded = [rowChoice.entries.length]
  choice.choose(choice.latest[0] ?? null)
  await load()
  loaded.push(rowChoice.entries.length)
  expect(figures.exportNotice).toContain('未载入 700 行')
  service.compactView = true
  await load()
  expect([...loaded, rowChoice.entries.length]).toEqual([200, 1000, 1700])
})

test('of several lists those that came are shown, and of the others what was there', async () => {
  const { load, rows, service, shown } = openMyLists()
  service.instead.rows = (id: number) => (id === 1 ? errorResponse(500) : undefined)
  await load()
  expect([shown(), rows.state.text]).toEqual([[21], '有 1 份清单暂时没取到，表里只显示取到的。'])
  service.instead = {}
  await load()
  service.instead.rows = (id: number) => (id === 2 ? errorResponse(500) : undefined)
  await load()
  expect(shown()).toEqual([11, 12, 21])
})

test('a list that goes meanwhile takes no ticks away, nor the rows while they are read', async () => {
  const { load, lists, rowChoice, rows, service, shown } = openMyLists()
  await load()
  rowChoice.tick([11])
  service.lists = [rawList(1)]
  await lists.lists.load()
  expect([shown(), rows.state.kind]).toEqual([[11, 12, 21], 'ready'])
  await expect.poll(() => shown()).toEqual([11, 12])
  expect(rowChoice.selected.length).toBe(1)
})

test('a list without rows to show is empty, and no earlier issue', async () => {
  const { choice, figures, load, service } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  service.lists = [rawList(2)]
  service.rows[1] = []
  await load()
  expect([choice.chosen?.id, choice.locked, figures.counts.all]).toEqual([1, false, 0])
})

test('filters go with the rows of a list, and stay when another shop comes into view', async () => {
  const { choice, load, rowChoice, view } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  rowChoice.filters.keyword = '杭州'
  view.shop = 'S1'
  const kept = [choice.chosen, rowChoice.filters.keyword]
  await load()
  choice.choose(choice.latest[0] ?? null)
  expect([...kept, rowChoice.filters.keyword]).toEqual([null, '杭州', ''])
})

test('choosing the same once more takes the filters back, and no ticks without them', async () => {
  const { choice, load, rowChoice } = openMyLists()
  await load()
  rowChoice.filters.keyword = '客户 11'
  choice.choose(null)
  expect(rowChoice.filters.keyword).toBe('')
  rowChoice.tick([11])
  choice.choose(null)
  expect(rowChoice.selected.length).toBe(1)
})

test('an export without rows says whether they are still to come, failed, or are none', async () => {
  const early = openMyLists()
  await early.rows.load()
  void early.exporting.exportShown()
  expect(early.noted).toEqual(['info: 正在读取，请稍候'])

  const { exporting, lists, load, noted, rows, service } = openMyLists()
  await lists.lists.load()
  void exporting.exportShown()
  service.instead.rows = () => errorResponse(500)
  await rows.load()
  void exporting.exportShown()
  service.instead = {}
  service.rows = {}
  await load()
  void exporting.exportShown()
  expect(noted).toEqual([
    'info: 正在读取，请稍候',
    'error: 数据服务暂时不可用',
    'info: 现在没有可导出的行',
  ])
})

test('nobody reads what became of the work of the person before them', async () => {
  const { choice, exporting, feedback, handling, load, noted, saved, service, world } =
    openMyLists('branch_boss')
  await load()
  choice.choose(choice.latest[0] ?? null)
  const [list] = choice.latest
  if (!list) throw new Error('no list')
  const opinions = feedback.actionFor({ list: 1, about: '清单1' }).choices ?? []
  const begun = () => [exporting.exportList(list), handling.confirmList(), opinions[0]?.run?.()]
  const late = begun()
  world.me = personOf('operator', { person_no: 'P2' })
  await Promise.all(late)
  world.me = personOf('branch_boss')
  const refusals = begun()
  for (const name of ['export', 'confirm', 'opinion'])
    service.instead[name] = () => errorResponse(500)
  refusals.push(...begun())
  world.me = personOf('operator', { person_no: 'P2' })
  await Promise.all(refusals)
  expect([noted, saved]).toEqual([[], []])
})

test('an operator only looks at what the others have, and at earlier days', async () => {
  const { choice, lists, load, lookingBack, rowChoice, sent, service } = openMyLists()
  await load()
  const locks = [choice.locked]
  choice.choose(choice.latest[0] ?? null)
  service.instead.history = () =>
    okResponse({ items: [rawList(5, { theme_key: 'theme1', data_day: '2026-03-01' })] })
  lookingBack.state.day = '2026-03-01'
  rowChoice.setTier('week')
  await lookingBack.look()
  expect(sent.at(-1)?.at(-1)).toMatchObject({ tier: 'week' })
  locks.push(choice.locked)
  lookingBack.backToLatest()
  locks.push(choice.locked)
  lists.setScope('company')
  expect([...locks, choice.locked, choice.chosen]).toEqual([false, true, false, true, null])
})

test('a late answer throws nobody out of the list chosen meanwhile', async () => {
  const { choice, load, lookingBack, service } = openMyLists()
  await load()
  choice.choose(choice.latest[0] ?? null)
  service.instead.history = () => okResponse({ items: [rawList(5, { theme_key: 'theme1' })] })
  const looking = lookingBack.look()
  choice.choose(choice.latest[1] ?? null)
  await looking
  expect(choice.chosen?.id).toBe(2)
})
