/*
 * Checks the execution model against a fake service, and the scorecard and stage readers directly
 * with raw data. `open` builds a model around prepared responses and hands out the records that
 * the fakes fill: requests, saved files, questions and the count of `changed` calls. A test loads
 * first, then acts, then compares those records. The responses and the answer to the question can
 * be swapped between two steps of a test.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { DubanApi } from '../shared/duban_api'
import { createExecution } from './execution_model'
import { minutesTextOf, SCORE_COLUMNS, scorecardOf } from './scorecard'
import { hasNoSamples, stageModelOf } from './stages'

const item = (id: number, more: object = {}) => ({ id, title: `任务 ${id}`, ...more })
const owner = { id: 7, name: '许青' }
const BOARD = {
  today: '2026-03-02',
  focus: [
    { key: 'check', items: [item(9, { owner, stage_label: '待验收' })] },
    {
      key: 'overdue',
      items: [
        item(1, { overdue: true, overdue_days: 2, module: '催发货', owner, stage_label: '办理' }),
        item(2, { overdue: true, overdue_days: 5, module: '应收', can: { nudge: true } }),
      ],
    },
    { key: 'stuck', items: [item(1, { overdue: true, overdue_days: 2, module: '催发货' })] },
  ],
  people: [
    { person: owner, rate: 79.99 },
    { person: { id: 8, name: '孟岩' }, direct_closed: 2 },
  ],
}

function open() {
  const { deps, recorded, saved, view } = createTestDeps(personOf('hq'))
  const requests: unknown[][] = []
  const responses = {
    board: okResponse(BOARD),
    daily: okResponse([{ day: '2026-03-01', person_id: 7 }]),
  }
  // Takes a function instead of a response, so that a test which replaces `responses.daily`
  // changes the answer to the next request.
  const ask =
    (name: string, respond: () => ReturnType<typeof okResponse>) =>
    (...args: unknown[]) => {
      requests.push([name, ...args])
      return Promise.resolve(respond())
    }
  const duban = {
    board: ask('board', () => responses.board),
    personDaily: ask('daily', () => responses.daily),
    scorecard: ask('scorecard', () => okResponse([])),
    nudge: ask('nudge', () => okResponse({ nudged: 1 })),
  }
  const calls = { changes: 0 }
  const questions: string[] = []
  const reply = { yes: true }
  const model = createExecution({
    ...deps,
    duban: duban as unknown as DubanApi,
    // Runs the action only after a yes, so a declined question must leave no request behind.
    async confirm({ title, run }) {
      questions.push(title)
      if (reply.yes) await run?.()
      return reply.yes
    },
    changed: () => void (calls.changes += 1),
  })
  return { model, requests, responses, recorded, saved, view, calls, questions, reply }
}

test('team execution lists the longest overdue tasks first, and asks before nudging them all', async () => {
  const { model, requests, calls, questions, reply } = open()
  await model.loaded.load()
  // Task 9 is missing because its group `check` is no alert. Task 2 leads with 5 days; task 1
  // follows twice with 2 days, once as overdue and once as stuck.
  expect(model.alerts.map(({ id }) => id)).toEqual([2, 1, 1])
  expect(model.groups).toEqual([
    { key: '催发货', count: 2 },
    { key: '应收', count: 1 },
  ])
  reply.yes = false
  await model.nudgeAll()
  // Three alerts, but only task 2 may be nudged, hence 1 in the question. The last request is
  // still the board, as nothing was sent after the no.
  expect([questions, requests.at(-1)?.[0]]).toEqual([['催办 1 件？'], 'board'])
  reply.yes = true
  await model.nudgeAll()
  const { notice } = model.state
  expect({ lastRequest: requests.at(-1), changes: calls.changes, notice }).toEqual({
    lastRequest: ['nudge', [2]],
    changes: 1,
    notice: '已催 1 件',
  })
  // Both entries of task 1 are in this list, and neither may be nudged.
  model.state.list = '催发货'
  expect([model.shown.length, model.nudgeable]).toEqual([2, []])
})

test('the export by person names the stage at which each person is stuck', async () => {
  const { model, saved } = open()
  await model.loaded.load()
  model.exportPeople()
  // The first two entries are skipped; the rest are one row per person. 许青 owns task 9 and task 1,
  // and the stage comes from task 1, which is 2 days overdue. 孟岩 owns no task on the board.
  expect(saved[0]?.slice(2)).toEqual([
    ['许青', '公司暂时没有', '—', '—', '—', '—', 0, '79.99%', '办理'],
    ['孟岩', '公司暂时没有', '—', '—', '—', '—', 2, '暂时没有', '没有卡住'],
  ])
})

test('daily figures keep their dates after a failed reload, and a failed new period shows the reason', async () => {
  const { model, responses, saved, requests } = open()
  await model.daily.load()
  // Seven days including today: February 24 to 28, then March 1 and 2.
  expect(requests.at(-1)).toEqual(['daily', '', '2026-02-24', '2026-03-02'])
  model.exportDaily()
  responses.daily = errorResponse(400)
  await model.daily.load()
  model.exportDaily()
  expect(saved.map(([name]) => name)).toEqual(
    Array.from({ length: 2 }, () => '团队执行_每人每天_2026-02-24_2026-03-02.csv'),
  )
  // Another period is another scope for the load, so the rows of the 7 days no longer stand in for
  // a failed request.
  model.state.days = 30
  await model.daily.load()
  expect(model.daily.state).toMatchObject({ kind: 'failed', text: '所选日期不合法' })
  responses.daily = errorResponse(502, 'Bad Gateway')
  await model.daily.load()
  expect(model.daily.state.text).toBe('数据服务暂时不可用')
})

test('the scorecard shows no ratio for a metric without a denominator', () => {
  const metric = { numerator: 3, denominator: 4, ratio: 0.123456 }
  const rows = scorecardOf({
    data: [
      { company_id: 'SH01', tier: 'week', unclaimed_48h: null, fill_rate: metric },
      {
        company_id: 'SH01',
        tier: 'must',
        assigned_to_person: metric,
        fill_rate: { denominator: 0 },
      },
      { company_id: 'SH01', tier: 'other', flow_off: true },
    ],
  })
  // Leaves out company, tier and category. The rows come back as must, week, other, although week
  // was sent first. The ratio 0.123456 is shown as 12.35%, taken as sent and not worked out from 3
  // / 4.
  expect(rows.map((row) => SCORE_COLUMNS.slice(3).map(({ text }) => text(row)))).toEqual([
    ['3 / 4（12.35%）', '暂时没有', '暂时没有', '暂时没有'],
    ['暂时没有', '—', '暂时没有', '知会不算'],
    ['不适用', '不适用', '不适用', '不适用'],
  ])
  // 59.6 is rounded to 60 before it is split, which gives a full hour without minutes.
  expect([null, 59.6, 125, -5].map(minutesTextOf)).toEqual(['—', '1 小时', '2 小时 5 分', '0 分'])
})

test('stage durations distinguish "not supported", "no tasks" and "no samples yet"', () => {
  const stages = (more: object) => stageModelOf({ stage_durations: more })
  const segments = [{ key: 'doing', samples: 0 }]
  expect([stageModelOf({}), stages({ dispatched: 0 }), stages({ segments })]).toEqual([
    { state: 'off' },
    { state: 'empty' },
    { state: 'empty' },
  ])
  // With 12 tasks dispatched the model is `ok` even though the samples are 0; the same segments
  // without that number were `empty`.
  const some = stages({ dispatched: 12, segments })
  expect(some.state === 'ok' && hasNoSamples(some.durations)).toBe(true)
})
