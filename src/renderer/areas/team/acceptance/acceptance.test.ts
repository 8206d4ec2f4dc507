/*
 * Tests the acceptance model against an in-memory service, from loading to decisions and export.
 * `open` wires the model to a `service` object that the tests change between loads to add pages,
 * fail one or take the board away. Write requests end up in `sent` and take their answers from the
 * `responses` queue, while messages and `changed` calls share `recorded`, so their order can be
 * checked too. A test has to await `load` before it ticks or decides on rows.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createAcceptance } from './acceptance_model'
import { batchNote } from './acceptance_texts'

const CHECKED = { check_ready: true }
const item = (id: number, more: object = {}) => ({ id, title: `任务 ${id}`, ...more })
const task = (id: number, more: object = {}) =>
  item(id, { detail: '', status: 'check', actions: ['accept', 'done'], ...more })

/**
 * `tasks` becomes the first and only page of the list; a test that needs more pages replaces
 * `service.pages` before it loads. The default role may accept tasks.
 */
function open(items: readonly object[], tasks: readonly object[], role = 'branch_boss') {
  const { deps, recorded, saved, view } = createTestDeps(personOf(role))
  const service = { items, pages: [tasks], failing: null as string | null, hasBoard: true }
  const sent: unknown[] = []
  const responses: ApiResult[] = []
  // Records the request before it picks the answer, so refused requests appear in `sent` too. With
  // an empty queue the request succeeds, so tests queue just the answers that matter.
  const write = (what: string) => async (id: unknown, body?: unknown) => {
    sent.push([what, id, body])
    return responses.shift() ?? okResponse()
  }
  const model = createAcceptance({
    ...deps,
    duban: {
      board: async () =>
        service.hasBoard
          ? okResponse({
              today: '2026-03-02',
              people: [],
              focus: [{ key: 'check', items: service.items }],
            })
          : errorResponse(404),
      acceptBatch: write('batch'),
    },
    todos: {
      accept: write('accept'),
      reject: write('reject'),
      async list(params) {
        // The cursor is the page index as text, and the first request has none. With two pages,
        // index 0 answers with the cursor '1' and index 1 with null, which ends the list.
        // `failing` is compared with the same index, so '1' makes the second page fail.
        const at = Number(params?.cursor ?? 0)
        if (service.failing === String(at)) return errorResponse(500)
        const next = at + 1 < service.pages.length ? String(at + 1) : null
        return okResponse({ items: service.pages[at], next_cursor: next })
      },
    },
    changed: () => recorded.push('changed'),
  })
  const load = () => Promise.all([model.board.load(), model.list.load()])
  const ids = () => model.shown.rows.map(({ id }) => id)
  return { ...model, service, sent, responses, recorded, saved, view, load, ids }
}

test('acceptance merges the board with the tasks of all pages, also after a failed page is retried', async () => {
  const { load, service, ids, shown, retry, list } = open([item(2, { module: '催发货' })], [])
  const working = { status: 'in_progress' }
  // Just 2, 3 and 4 may remain. Task 1 is in progress but not reported, and 5 lacks the `done`
  // action. Task 2 comes from both sources, and the board's 催发货 must win over 别的.
  service.pages = [
    [task(1, working), task(2, { module: '别的' }), task(5, { actions: ['accept'] })],
    [task(3, { ...working, reported: true }), task(4)],
  ]
  service.failing = '1'
  await load()
  expect([ids(), shown.isComplete, shown.failure]).toEqual([
    [2],
    false,
    '数据服务暂时不可用：待验收的单暂时没有取到。',
  ])
  service.failing = null
  retry()
  // `retry` doesn't return a promise, so the test polls until the list is ready.
  await expect.poll(() => list.state.kind).toBe('ready')
  expect([ids(), shown.isComplete, shown.rows[0]?.list]).toEqual([[2, 3, 4], true, '催发货'])
})

test('acceptance keeps ticked rows after reloads and failures, and clears them when the company changes', async () => {
  const { load, service, ids, ticks, shown, view, state } = open(
    [],
    [task(1), task(2), task(3)],
    'hq',
  )
  await load()
  ticks.tick([1, 2])
  // This makes the first page fail on a reload. The old rows stay and the list doesn't count as
  // cut off, so `isComplete` remains true.
  service.failing = '0'
  await load()
  expect([ids(), [...ticks.state.ticked], shown.isComplete]).toEqual([[1, 2, 3], [1, 2], true])
  service.failing = null
  service.pages = [[task(2), task(3)]]
  // No task is in this list, so the filter hides all rows. The tick of 2 must survive that, while
  // the tick of 1 goes because its task is no longer loaded.
  state.list = '催发货'
  await load()
  expect([...ticks.state.ticked]).toEqual([2])
  view.company = 'SH01'
  await expect.poll(() => [state.list, ticks.state.ticked.size]).toEqual(['', 0])
})

test('the acceptance list can be exported without the board, but not while a page is missing', async () => {
  const { load, service, exportRows, retry, list, saved, recorded } = open([], [task(1)])
  service.hasBoard = false
  service.pages = [[task(1)], [task(2)]]
  service.failing = '1'
  await load()
  exportRows()
  // Both loads have failed here, and the board's text comes first in `shown.failure`. The export
  // is refused because of the missing page, not because of the board.
  expect(recorded).toEqual(['error: 接口未开通：待验收的单暂时没有取到。'])
  service.failing = null
  retry()
  await expect.poll(() => list.state.kind).toBe('ready')
  exportRows()
  // Without a board there is no date, so the file name contains the fallback text 暂时没有.
  expect(saved.map(([name, ...rows]) => [name, rows.length])).toEqual([['待验收_暂时没有.csv', 3]])
})

test('batch acceptance sends only tasks that passed the automatic check, and keeps ticks made meanwhile', async () => {
  const many = Array.from({ length: 130 }, (_, at) => task(at + 1, at < 120 ? CHECKED : {}))
  const { load, ticks, deciding, responses, sent, recorded, ids } = open([], many)
  await load()
  ticks.tick(ids())
  // The 120 checked tasks go out as requests of 100 and 20. The first succeeds and the second
  // fails, which leaves 20 checked and 10 unchecked tasks, all 30 still ticked.
  responses.push(okResponse({ accepted: 100 }), errorResponse(404))
  await deciding.acceptTicked()
  expect(deciding.state.notice).toBe('已批量通过 100 件，跳过 0 件，失败 0 件')
  expect(recorded).toEqual(['error: 程序核对功能还没开通', 'changed'])
  expect([ids().length, ticks.state.ticked.size, deciding.ready.value.length]).toEqual([30, 30, 20])

  responses.push(okResponse({ accepted: 19, skipped: 1 }))
  // Picks an unchecked task, unticks it, and ticks it again while the request is running. The
  // finished batch must not overwrite that new tick.
  const [, one = 0] = ids().filter((id) => id > 120)
  ticks.tick([...ticks.state.ticked].filter((id) => id !== one))
  const accepted = deciding.acceptTicked()
  ticks.tick([...ticks.state.ticked, one])
  await accepted
  expect(sent.map((request) => (request as number[][])[1]?.length)).toEqual([100, 20, 20])
  expect([ticks.state.ticked.size, ticks.state.ticked.has(one)]).toEqual([21, true])
})

test('batch acceptance leaves out ticked tasks that a filter hides, and keeps them ticked', async () => {
  const { load, ticks, deciding, state, shown, sent } = open(
    [],
    [task(1, { ...CHECKED, module: '催发货' }), task(2, { ...CHECKED, module: '售后' })],
  )
  await load()
  ticks.tick([1, 2])
  state.list = '售后'
  expect(shown.chosen.map(({ id }) => id)).toEqual([2])
  await deciding.acceptTicked()
  expect(sent).toEqual([['batch', [2], undefined]])
  expect(ticks.state.ticked.has(1)).toBe(true)
})

test('accepting or rejecting a task removes its row, and a refused request keeps it', async () => {
  const { load, shown, deciding, responses, sent, recorded, ids } = open(
    [item(1, { check_kind: 'drop' }), item(2)],
    [],
  )
  await load()
  const [first, second] = shown.rows
  if (!first || !second) return expect.fail()
  // A 403 leaves the row in place without a `changed` call. The 409 below also keeps the row but
  // does report a change, before its error message.
  responses.push(errorResponse(403))
  await deciding.accept(first)
  expect([ids(), recorded]).toEqual([[1, 2], ['error: 没有权限验收']])
  responses.push(errorResponse(409, '这张单已经退回'))
  await deciding.accept(first)
  expect(recorded.slice(1)).toEqual(['changed', 'error: 这张单已经退回'])
  // The queue is empty now, so this third attempt succeeds. Because the row has the check kind
  // `drop`, the notice says that dropping the task was agreed to.
  await deciding.accept(first)
  expect([ids(), deciding.state.notice]).toEqual([[2], '已同意不做'])

  deciding.reject(second)
  const form = deciding.state.rejecting?.form
  if (!form) return expect.fail()
  // A reason of spaces alone counts as empty and is refused in the form. The next one is sent
  // without its surrounding spaces.
  form.fields.reason = ' '
  await form.save()
  expect(form.refusalOf('reason')).toBe('写清退回原因')
  form.fields.reason = ' 少一张截图 '
  await form.save()
  expect(sent.at(-1)).toEqual(['reject', 2, '少一张截图'])
  expect([ids(), form.state.open]).toEqual([[], false])
})

test('a read-only account can neither accept nor reject tasks', async () => {
  const { load, shown, deciding, ticks, sent, recorded } = open(
    [],
    [task(1, CHECKED)],
    'platform_admin',
  )
  await load()
  ticks.tick([1])
  await deciding.acceptTicked()
  const [row] = shown.rows
  if (row) await deciding.accept(row)
  if (row) deciding.reject(row)
  expect([sent, recorded]).toEqual([
    [],
    ['error: 只读视角，不能验收', 'error: 只读视角，不能验收', 'error: 只读视角，不能退回'],
  ])
})

// `ready` is passed to `batchNote` directly and nothing is ticked in the model, so these cases
// cover the wording alone.
test.each([
  ['no tasks', [], 0, '现在没有待验收的单，暂时不能批量通过。'],
  ['no automatic check', [task(1)], 0, '程序核对功能还没开通，暂时不能批量通过。'],
  [
    'no checked task ticked',
    [task(1, CHECKED)],
    0,
    '选中的行里还没有程序已核对过的；只通过程序已核对的行。',
  ],
  ['one checked task ticked', [task(1, CHECKED)], 1, '这次会通过 1 件；其余行留着手动验收或退回。'],
])(
  'with %s, the note beside the batch acceptance button reads $3',
  async (_, tasks, ready, note) => {
    const { load, shown } = open([], tasks)
    await load()
    expect(batchNote(shown.rows, ready, shown.isComplete)).toBe(note)
  },
)
