/** Checks that the client's own parsers accept the sample service's responses and drop nothing. */
import { describe, expect, test } from 'vitest'
import { readMessage } from '../../src/core/unread_reminder'
import { detailOf, parseDrawList } from '../../src/renderer/areas/apps/drawing/draw_jobs'
import { parseIntents, parseProducts } from '../../src/renderer/areas/apps/selection/selection_data'
import { parseCompanies } from '../../src/renderer/areas/dashboard_data/home/home_companies'
import { parseTaskList } from '../../src/renderer/areas/dashboard_data/home/home_tasks'
import { parseHomeToday } from '../../src/renderer/areas/dashboard_data/home/home_today'
import { parseHomeV4 } from '../../src/renderer/areas/dashboard_data/home/home_v4'
import { rangeOf } from '../../src/renderer/areas/dashboard_data/shared/dashboard_blocks'
import {
  companiesIn,
  readDashboard,
} from '../../src/renderer/areas/dashboard_data/shared/dashboard_response'
import { parseChannelPrefs } from '../../src/renderer/areas/messages/receive_settings/channel_prefs'
import {
  parseClasses,
  parseFoldBody,
  parseSame,
} from '../../src/renderer/areas/messages/records/hub_responses'
import { ruleFormsOf } from '../../src/renderer/areas/tasks/rule_forms/rule_forms'
import { cardRowsOf } from '../../src/renderer/areas/tasks/shared/card_rows'
import { taskOf, taskPageOf } from '../../src/renderer/areas/tasks/shared/task'
import { parseSummary } from '../../src/renderer/areas/team/shared/supervision_counts'
import { visibleMenuKeysOf } from '../../src/renderer/routes/menu_keys'
import { parseVisibility } from '../../src/renderer/routes/visibility'
import { PEOPLE } from './data/people'
import { openService } from './testing'

/**
 * Gives -1 for anything but an array, so that a missing list fails the comparison instead of
 * passing as an empty one.
 */
const lengthOf = (value: unknown) => (Array.isArray(value) ? value.length : -1)

const keys = PEOPLE.map(({ key }) => key)

/**
 * The items stay `unknown`, so that it is left to the client's parsers to judge their shape.
 */
interface Listed {
  readonly items: readonly unknown[]
}

test.each(keys)('%s: the client reads the menus, reminders and task counts', (person) => {
  const ask = openService().as(person)
  const menus = parseVisibility(ask('GET /api/auth/visibility'))?.menus
  // Two endpoints describe the menus in different forms. Both have to lead to the same keys in the
  // same order.
  expect(menus).toEqual(visibleMenuKeysOf(ask('GET /api/client/entries')))
  // Only `none` may have an empty menu, and must have one. If the response can't be parsed,
  // `menus` is undefined and the comparison above fails.
  expect(menus?.length === 0).toBe(person === 'none')

  const { items } = ask<Listed>('GET /api/hub/inbox')
  // Collects the rejected reminders instead of counting them, so that a failure prints the items
  // themselves.
  expect(items.filter((item) => readMessage(item) === null)).toEqual([])
  expect(parseSummary(ask('GET /api/plan/duban/summary'))).not.toBeNull()
})

test('the client reads every row, count and setting of the message centre', () => {
  const ask = openService().as('hq')
  const rows: { readonly id: number }[] = []
  // Follows `next` from page to page until it is null. A page that can't be parsed also ends the
  // loop, as `offset` becomes null, but then the total is undefined and the check in the last
  // round fails.
  for (let offset: number | null = 0; offset !== null;) {
    const page = parseFoldBody(ask(`GET /api/hub/inbox/folded?limit=50&offset=${String(offset)}`))
    rows.push(...(page?.items ?? []))
    offset = page?.next ?? null
    if (offset === null) expect(page?.total).toBe(rows.length)
  }
  // A row that appears on two pages would make the set smaller than the list, even if the total
  // happens to match.
  expect(new Set(rows.map(({ id }) => id)).size).toBe(rows.length)

  const classes = ask('GET /api/hub/inbox/classes')
  expect(parseClasses(classes)?.audiences).toHaveLength(3)
  expect(parseClasses(classes)?.companies).toHaveLength(lengthOf(classes.companies))
  // Uses the first row read above, so this request depends on the loop having found at least one.
  const same = ask(`GET /api/hub/messages/${String(rows[0]?.id)}/same`)
  expect(parseSame(same)?.items).toHaveLength(lengthOf(same.items))
  const channels = ask('GET /api/hub/preferences/channels')
  expect(parseChannelPrefs(channels)?.rows).toHaveLength(lengthOf(channels.items))
})

test('the client reads tasks, their rows and their forms', () => {
  const ask = openService().as('hq')
  const all = taskPageOf(ask('GET /api/plan/todo?scope=all&status=in_progress,done&limit=200'))
  // The list only supplies the ids. Each task is then requested by itself, so that the parsers
  // below see the full response with its rows.
  const tasks = all?.items.map(({ id }) => ask(`GET /api/plan/todo/${String(id)}`)) ?? []
  expect(tasks.map(taskOf)).not.toContain(null)
  // Compares totals over all tasks: tasks with 3, 0 and 5 rows need 8 parsed rows. A task whose
  // `rows` is no array counts as -1 and so breaks the sum.
  expect(tasks.flatMap(({ rows }) => cardRowsOf(rows))).toHaveLength(
    tasks.reduce((sum, { rows }) => sum + lengthOf(rows), 0),
  )
  const forms = ask('GET /api/plan/todo/rule-forms')
  // Compares the keys with their order, so a form that the client drops shows up by name.
  expect(Object.keys(ruleFormsOf(forms) ?? {})).toEqual(Object.keys(forms))
})

// The callback runs while the tests are collected, once for each person. The tests in it share the
// service that is opened here, which works because they only send GET requests.
describe.each(keys.filter((key) => key !== 'none'))('home page of %s', (person) => {
  const ask = openService().as(person)

  /** The lengths of a section's lists, at most 10, as the client cuts some lists there. */
  const lengths = (section: unknown) => {
    // Skips values that aren't lists and keeps the order of the properties: lists of 14 and 3
    // items beside a text give 10 and 3. Both sides of a comparison go through this, so a list
    // that the client cut at 10 still equals its longer original.
    const { data } = section as { data: Record<string, unknown> }
    return Object.values(data).flatMap((value) =>
      Array.isArray(value) ? [Math.min(value.length, 10)] : [],
    )
  }

  test("the client reads every section of today's overview", () => {
    const raw = ask('GET /api/home/today')
    // If parsing fails, the empty object leaves `generatedAt` undefined, and the next check
    // reports it. `todayTodo` is taken out because its name differs from `today_todo` in the raw
    // response; the loop below needs equal names on both sides.
    const { generatedAt, companyForbidden, todayTodo, ...sections } = parseHomeToday(raw) ?? {}
    expect([typeof generatedAt, companyForbidden]).toEqual(['string', false])
    expect(lengths(todayTodo)).toEqual(lengths(raw.today_todo))
    // Guards the loop below, which would pass without checking anything if there were no sections.
    expect(Object.keys(sections)).toHaveLength(9)
    for (const [name, section] of Object.entries(sections)) {
      expect(section, name).toMatchObject({ state: 'ok', asOf: '2026-03-01' })
      // The lengths of `alerts` aren't compared; only its state and date are.
      if (name !== 'alerts') expect(lengths(section), name).toEqual(lengths(raw[name]))
    }
  })

  test("the client reads the newer sections, the companies and the AI's tasks", () => {
    const { generatedAt, ...sections } = parseHomeV4(ask('GET /api/home/v4')) ?? {}
    expect(typeof generatedAt).toBe('string')
    // The array of six also fixes the number of sections, so one that is missing or added fails
    // here.
    expect(Object.values(sections).map(({ state }) => state)).toEqual(Array(6).fill('ok'))

    const { items } = ask<Listed>('GET /api/home/companies')
    expect(parseCompanies(ask('GET /api/home/companies')).items).toHaveLength(items.length)

    const work = ask<Listed>('GET /api/plan/todo?scope=all&ai_exec=true&limit=20')
    // Compares whole items, not just their number: the parser has to hand on each task with its
    // content unchanged.
    expect(parseTaskList(work, 20)?.items).toEqual(work.items)
  })

  test.each([
    ['the first blocks', '', ['kpi_range', 'company_ranges', 'ai_brief', 'shops', 'today_top3']],
    [
      'all other blocks',
      'promo_increment,promo_budget,dist_churn,freshness,feedback,digest,report',
      [
        'promo_increment',
        'promo_budget',
        'dist_churn',
        'freshness',
        'feedback',
        'digest',
        'report',
      ],
    ],
  ])('the client reads %s of the dashboard', (_, block, needed) => {
    // Each period is requested separately, so both rows of the table run four times for each
    // person.
    for (const period of ['today', '7d', 'month', 'year']) {
      const data = ask(`GET /api/home/v4/dashboard?period=${period}&block=${block}`)
      // `readDashboard` takes the whole response with its status, not just the data, so a
      // successful one is put together here.
      const response = { ok: true, status: 200, data, error: null, noAudioReason: null }
      const { blocks, problem } = readDashboard(response, 'group', needed)
      expect(problem).toBeNull()
      expect(companiesIn(blocks.companies)).not.toHaveLength(0)
      // `kpi_range` is among the needed blocks only when `block` is empty, so its date can't be
      // checked for the other row.
      if (!block) expect(rangeOf(blocks.kpi_range)?.dataDate).toBe('2026-03-01')
    }
  })
})

test("the client reads an operator's drawing jobs, products and product choices", () => {
  const ask = openService().as('operator')
  const jobs = ask<Listed>('GET /api/pixora/draw?limit=50')
  // 50 is also the limit of the request, so this needs at least 50 jobs in the sample data and a
  // parser that drops none of them.
  expect(parseDrawList(jobs)?.items).toHaveLength(50)
  // The first job supplies the ids for the next two requests. The defaults only satisfy the types
  // if there is no job; the length check above has failed by then.
  const [{ jobId = '', taskId = null } = {}] = parseDrawList(jobs)?.items ?? []
  expect(detailOf(ask(`GET /api/pixora/draw/${jobId}`))?.job?.jobId).toBe(jobId)
  const prepared = ask(`GET /api/pixora/draw/prepare?task_id=${String(taskId)}`)
  expect(prepared.task).toMatchObject({ id: taskId })
  const count = (response: Listed) => response.items.length
  const intents = ask<Listed>('GET /api/apps/selection/intents')
  expect(parseIntents(intents)?.items).toHaveLength(count(intents))
  const products = ask<Listed>('GET /api/apps/selection/products')
  expect(parseProducts(products)?.items).toHaveLength(count(products))
})
