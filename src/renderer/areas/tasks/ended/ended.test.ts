/*
 * Runs the model of the ended tasks against fake replies for the list, the recheck results and the
 * feedback. Rechecks and feedback are requested only after the list has loaded, so read waits for
 * one more timer turn, while calling list.load alone leaves them under way. The tests check how
 * many requests go out, what the cells and texts show, and what happens after failures.
 */
import { expect, test, vi } from 'vitest'
import type { Rec } from '../../../../core/tools/readers'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { listDeps, pageResponse, rawTask } from '../task_list/testing'
import { createEnded } from './ended_model'
import { whoseText } from './ended_texts'

/**
 * Rechecks after 7, 14 and 28 days fall on 27 February, 6 March and 20 March. The expected cells
 * treat only the first as due.
 */
const ended = (id: number, more: Rec = {}) =>
  rawTask(id, { status: 'done', done_at: '2026-02-20T09:00:00+08:00', ...more })

const verdict = (day: number, label: string) =>
  okResponse({ nodes: [{ recheck_day: day, verdict_label: label }] })
const feedback = (note: string) =>
  okResponse(rawTask(1, { timeline: [{ action: 'report', note }] }))

function open(items: Rec[]) {
  const { deps, view } = listDeps()
  // Read anew on each request, so a test can swap the items between two loads.
  const world = { items, list: null as ReturnType<typeof errorResponse> | null }
  // Only task 2 gets the bad verdict, which makes 19 good and 1 bad among 20 tasks.
  const recheck = vi.fn(async (id: unknown) => verdict(7, id === 2 ? '变差' : '有效'))
  const get = vi.fn(async (id: unknown) => feedback(`反馈 ${String(id)}`))
  const model = createEnded({
    ...deps,
    todos: { list: async () => world.list ?? pageResponse(world.items), recheck, get },
  })
  const read = async () => {
    await model.list.load()
    // Waits for the recheck and feedback requests, which start once the list has loaded.
    await new Promise((done) => setTimeout(done))
  }
  const conclusion = () => model.shown.texts.conclusion
  // Joins the cells of the three recheck days of one row, given by its position and not by its id.
  const cells = (at: number) => {
    const task = model.shown.rows[at]
    return task && [7, 14, 28].map((day) => model.cellOf(task, day)).join(' ')
  }
  return { ...model, view, world, recheck, get, read, conclusion, cells }
}

test('recheck results load for the latest 20 tasks, and again only when these tasks change', async () => {
  const { read, list, view, world, recheck, get, cells, conclusion, feedbackOf, shown } = open(
    Array.from({ length: 25 }, (_, at) => ended(at + 1)),
  )
  await read()
  expect([recheck, get].map(({ mock }) => mock.calls.length)).toEqual([20, 20])
  // Position 20 is the 21st task, beyond the latest 20, so it shows dashes although it has ended.
  expect([cells(0), cells(1), cells(20)]).toEqual(['见效 未到 未到', '未见效 未到 未到', '— — —'])
  expect(conclusion()).toBe(
    '已经关掉 25 件：已回查 20 次，见效 19 次、未见效 1 次、无法判断 0 次；回查值缺数的写「缺数」不写 0。',
  )
  expect(shown.rows[2] && feedbackOf(shown.rows[2])).toBe('反馈 3')
  // The same 20 tasks again, so the call count stays at 20.
  await read()
  expect(recheck).toHaveBeenCalledTimes(20)
  // One new task at the front changes the set, and all 20 are requested again: 40 calls, not 21.
  world.items = [ended(30), ...world.items]
  await read()
  expect(recheck).toHaveBeenCalledTimes(40)

  view.company = 'SH01'
  world.items = [ended(50)]
  // Without the extra wait the recheck results are still on their way, so the conclusion says they
  // are being counted.
  await list.load()
  expect(conclusion()).toBe('已经关掉 1 件：正在统计回查结果…')
})

test('if a recheck result fails to load, the reason is shown and no more are requested until a reload', async () => {
  const { read, recheck, get, conclusion, cells, shown } = open([1, 2, 3].map((id) => ended(id)))
  recheck.mockResolvedValueOnce(verdict(7, '有效')).mockResolvedValueOnce(errorResponse(404))
  get.mockResolvedValueOnce(errorResponse(500))
  await read()
  // The second recheck fails, so the third is never requested. Feedback goes on after its own
  // failure and makes all 3 calls.
  expect([recheck, get].map(({ mock }) => mock.calls.length)).toEqual([2, 3])
  // The first result had arrived, yet its cells show dashes too.
  expect([conclusion(), cells(0)]).toEqual([
    '已经关掉 3 件：回查功能还没开通，回查结果先不显示。',
    '— — —',
  ])
  expect(shown.texts.tiles[2]).toMatchObject({
    value: null,
    note: '回查功能还没开通',
  })
  expect(shown.texts.notes[0]).toMatch('部分员工反馈暂时没有取到')
  // The tasks are unchanged, but after a failure a reload asks again. The one-time replies are
  // used up, so the defaults answer now.
  await read()
  expect([cells(0), shown.texts.lacks]).toEqual(['见效 未到 未到', ''])
})

test('a due recheck without a verdict is 待回查, and the reason for dropping a task is shown as employee feedback', async () => {
  const { read, recheck, get, cells, feedbackOf, shown, state } = open([
    ended(1, { status: 'dropped', close_way: 'drop' }),
    ended(2, { done_at: null }),
  ])
  recheck.mockResolvedValue(okResponse({ nodes: [] }))
  // Both tasks get this reply, but only the dropped one shows the reason, without the spaces
  // around it.
  get.mockResolvedValue(okResponse(rawTask(1, { reason: ' 重复了 ' })))
  await read()
  // Task 2 has no end date to count from, so it has no recheck days.
  expect([cells(0), cells(1)]).toEqual(['待回查 未到 未到', '— — —'])
  expect(shown.rows.map(feedbackOf)).toEqual(['重复了', ''])
  // Keyword, day and way apply together, and task 1 meets all three.
  state.filter = { keyword: '重复', day: '2026-02-20' }
  state.way = 'drop'
  expect(shown.rows.map(({ id }) => id)).toEqual([1])
})

test('without ended tasks no recheck results are requested and no group is disabled', async () => {
  const { read, recheck, conclusion, shown } = open([])
  const sorts = () => [shown.texts.groups[1], /还没开通/.test(JSON.stringify(shown.texts))]
  // Before the first load the count is unknown and shows "…", not 0.
  expect(sorts()).toEqual([{ value: 'done', label: '员工完成', count: '…' }, false])
  await read()
  expect(sorts()).toEqual([{ value: 'done', label: '员工完成', count: '0' }, false])
  expect([recheck.mock.calls.length, conclusion().slice(0, 15)]).toEqual([
    0,
    '已经关掉 0 件：已回查 0 ',
  ])
  expect(whoseText('hq', (scope) => scope)).toBe('身份：总部 · 可见范围：全集团')
})
