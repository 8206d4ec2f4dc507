/*
 * Checks how the subordinates' plan items and daily notes are judged, counted, summed up and
 * exported. The first tests call the plain functions with a fixed date. The later ones build the
 * members model through `open`, with mocked requests and a clock that a test can move. There the
 * members are loaded before the week, and adding an id to `broken` makes the next load fail for
 * that subordinate.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { weekNotesOf } from '../records/week_notes'
import type { PlanApi } from '../shared/plan_api'
import { planned, weekSummary } from './member_texts'
import { isLate, memberDays, memberTasksOf, planRate, stateOf } from './member_week'
import { createMembers } from './members_model'

/**
 * The Wednesday of the week that starts on `MONDAY`, so three days count as due: Monday, Tuesday
 * and today.
 */
const TODAY = '2026-03-04'
const MONDAY = '2026-03-02'

/**
 * Passing `more` replaces the default, so such a note has no `filled` and must count as written by
 * its content.
 */
const morning = (date: string, more: object = { filled: true }) => ({
  date,
  kind: 'morning',
  ...more,
})
/**
 * Passes raw notes through `weekNotesOf`, so the rate is tested on notes as the model would read
 * them.
 */
const weekOf = (...items: object[]) => ({
  tasks: [],
  notes: weekNotesOf({ items }),
  tasksFailure: '',
  notesFailure: '',
})

test('a plan item is late if the service marks it as overdue, or if it is open and its day is over', () => {
  const [first, ...rest] = memberTasksOf({
    items: [
      { id: 1, status: 'pending', plan_date: '2026-03-03' },
      { id: 2, status: 'completed', plan_date: '2026-03-03' },
      { id: 3, status: 'completed', plan_date: TODAY, overdue: true },
      { id: 4, status: 'pending' },
      'rubbish',
    ],
  })
  // Pending and planned for the day before `TODAY`, so it is late without the service's mark.
  expect(first && isLate(first, TODAY)).toBe(true)
  // The service's mark wins even over a completed item. An item without a date isn't late, and the
  // entry that isn't an object is dropped.
  expect(rest.map((task) => stateOf(task, TODAY))).toEqual(['已完成', '已逾期', '待办'])
})

test("a subordinate's day shows which notes were written, and the evening summary rather than the plan", () => {
  // Monday has two morning notes, of which the later one counts, and an evening note whose
  // achievement takes precedence over its blocker as the summary.
  const notes = weekNotesOf({
    items: [
      morning(MONDAY, { plan_text: '旧的' }),
      morning(MONDAY, { plan_text: '发货' }),
      { date: MONDAY, kind: 'evening', achievement: '发完了', blocker: '缺纸箱' },
      morning('2026-03-03', { emotion_keywords: ['忙'] }),
    ],
  })
  const days = memberDays(notes, MONDAY, TODAY)
  // Tuesday's note has only keywords, which aren't a morning summary, so a dash is shown. Today
  // without notes is unfilled, while Thursday isn't due yet.
  expect(days.slice(0, 4)).toMatchObject([
    { morning: '已写', evening: '已写', summary: '发完了', blocker: '缺纸箱' },
    { morning: '已写', evening: '未填', summary: '—' },
    { morning: '未填', evening: '未填' },
    { morning: '未到', evening: '未到' },
  ])
})

test('the rate of morning plans counts days up to today, and is unknown if some notes failed to load', () => {
  const full = weekOf(morning(MONDAY), morning('2026-03-03'), morning(TODAY))
  const one = weekOf(morning(MONDAY), morning('2026-03-06'))
  // Two people with three due days make 6 mornings. The first wrote 3 and the second 1, as the
  // note for 2026-03-06 lies ahead: 4 of 6 is 66.7, rounded to 67.
  expect(planRate([full, one], MONDAY, TODAY)).toBe(67)
  expect(planRate([full, { ...one, notes: null }], MONDAY, TODAY)).toBeNull()
  // The week starts after today, so no morning is due and there is no rate, rather than 0 %.
  expect(planRate([full], '2026-03-09', TODAY)).toBeNull()
  expect(planRate([], MONDAY, TODAY)).toBeNull()
})

test('the week summary names people with overdue items, and mentions plans that failed to load', () => {
  const row = (name: string, late: number, total: number | null = 3) => ({
    member: { id: 1, person_no: '', name, company_id: 'SH03' },
    total,
    late,
  })
  // The 9 items are three rows with the default total of 3. The person with nothing overdue isn't
  // named.
  expect(weekSummary([row('许青', 2), row('孟岩', 0), row('秦砚秋', 1)], 67, false)).toBe(
    '3 位下属本周共有 9 项计划，早计划填写率 67%；逾期 3 项，许青 2 项、秦砚秋 1 项 要先问一句。',
  )
  // One more than the five names that are listed. The closing number counts all six people, not
  // just the one left out.
  const many = Array.from({ length: 6 }, () => row('许青', 1))
  expect(weekSummary(many, 67, false)).toMatch(/(许青 1 项、?){5}等 6 位 要先问一句。$/)
  expect(weekSummary([row('许青', 0)], null, false)).toMatch(
    /率暂时没有这项数据；.*都按计划在办。$/,
  )
  // With partial data the sentence must not claim that everything is on schedule, even though
  // nothing is known to be overdue.
  expect(weekSummary([row('许青', 0, null)], null, true)).toMatch(/有的下属没取到。$/)
  expect([row('许青', 2), row('孟岩', 0, null)].map(planned)).toEqual(['3 项', '取不到'])
})

function open() {
  const { deps, recorded, saved, world } = createTestDeps(
    personOf('branch_boss'),
    `${TODAY}T10:00+08:00`,
  )
  const requests: unknown[][] = []
  // The ids whose plan items and notes are both refused with 403. It is read at each request, so a
  // test can break a reload after a good first load.
  const broken = new Set<number>()
  const plans: Pick<PlanApi, 'members' | 'memberTasks' | 'memberNotes'> = {
    members: () =>
      Promise.resolve(
        okResponse({
          items: [
            { id: 1, person_no: 'P1', name: '顾明岩', company_id: 'SH03' },
            { id: 2, person_no: 'P2', name: '许青', company_id: 'SH03' },
            { id: 3, person_no: 'P3', name: '孟岩', company_id: 'SH03' },
          ],
        }),
      ),
    // Returns the later item first, so the export test also shows that rows are sorted by date.
    // Only these requests are recorded, not those for notes.
    memberTasks(id, days) {
      requests.push([id, days.from])
      const items = [
        { id: 9, title: '对账', status: 'pending', plan_date: '2026-03-05' },
        { id: 8, title: '发货', status: 'pending', plan_date: '2026-03-03' },
      ]
      return Promise.resolve(broken.has(Number(id)) ? errorResponse(403) : okResponse({ items }))
    },
    memberNotes: (id) =>
      Promise.resolve(broken.has(Number(id)) ? errorResponse(403) : okResponse({ items: [] })),
  }
  const model = createMembers({ ...deps, plans })
  // The order matters: the week's requests are made for the ids of the loaded members.
  const load = async () => {
    await model.members.load()
    await model.week.load()
  }
  return { model, load, requests, broken, recorded, saved, world }
}

test('the plan items of each subordinate are counted and can be exported, unless they failed to load', async () => {
  const { model, load, broken, recorded, saved } = open()
  await load()
  // Of the two pending items, the one for 2026-03-03 is over and the one for 2026-03-05 is ahead,
  // so one is late. The member with id 1 is not expected as a row.
  expect(model.rows).toMatchObject([
    { member: { name: '许青' }, total: 2, late: 1 },
    { member: { name: '孟岩' }, total: 2, late: 1 },
  ])
  model.exportTasks()
  expect(saved[0]).toEqual([
    `下属计划_许青_${TODAY}.csv`,
    ['下属', '日期', '计划事项', '负责人', '状态'],
    ['许青', '2026-03-03', '发货', '姓名暂时没有这项数据', '已逾期'],
    ['许青', '2026-03-05', '对账', '姓名暂时没有这项数据', '待办'],
  ])

  broken.add(2)
  await load()
  // The total is null rather than 0 or the earlier 2, so a failed load can't pass for an empty
  // plan. The overall total then counts just the other subordinate's two items.
  expect(model.rows[0]).toMatchObject({ total: null, late: 0 })
  expect([model.total, model.tasksFailure]).toEqual([2, '没有权限查看'])
  model.exportTasks()
  expect(recorded.at(-1)).toBe('error: 下属计划暂时不能导出：没有权限查看')
})

test("a subordinate's week that is loading or failed to reload isn't exported, and the reason is shown", async () => {
  const { model, broken, recorded, saved } = open()
  // Tries both exports and empties `recorded`, so each check sees only the messages of its own
  // attempt.
  const save = () => {
    model.exportTasks()
    model.exportNotes()
    return recorded.splice(0)
  }
  const waiting = '正在读取，请稍候'
  expect(save()).toEqual([`info: ${waiting}`, `error: ${waiting}`])
  await model.members.load()
  // Having the members isn't enough; the week itself hasn't been loaded yet.
  expect(save()).toEqual([`info: ${waiting}`, `error: ${waiting}`])
  await model.week.load()
  // Breaks both subordinates after a good load. The earlier data must not be exported as if it
  // were current, so `saved` stays empty.
  broken.add(2).add(3)
  await model.week.load()
  const stale = 'error: 下属计划：没有权限查看'
  expect(save()).toEqual([stale, stale])
  expect(saved).toEqual([])
})

test('changing the week keeps the chosen subordinate, and the current week follows the date', async () => {
  const { model, load, requests, world } = open()
  await load()
  model.choose(3)
  model.shiftWeek(-1)
  await model.week.load()
  // One week before 2026-03-02 is 2026-02-23.
  expect(requests.at(-1)).toEqual([3, '2026-02-23'])
  expect(model.member?.name).toBe('孟岩')

  // Goes back to the current week before the clock moves, because that is the week expected to
  // follow the date. 2026-03-09 is the next Monday, so today and the start of the week are then
  // the same day.
  model.shiftWeek(1)
  world.now = Date.parse('2026-03-09T08:00+08:00')
  await load()
  expect([model.today, model.monday]).toEqual(['2026-03-09', '2026-03-09'])
})
