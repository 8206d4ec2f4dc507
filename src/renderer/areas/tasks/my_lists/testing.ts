/** For tests only: the models of 我的清单 with a fake service that has two lists. */
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { TodoApi } from '../shared/todo_api'
import type { TodoWorkbenchApi } from '../shared/workbench_api'
import { createMyLists } from './my_lists_model'
import type { ThemeApi, ThemeView } from './theme_lists/theme_api'

export type Raw = Readonly<Record<string, unknown>>

export const DAY = '2026-03-02'

/**
 * `more` is spread last, so a test can replace the id or status as well as add fields.
 */
export const rawTask = (id: number, more: Raw = {}): Raw => ({ id, status: 'open', ...more })

/**
 * The one task reuses the row's id, so rows with different ids never share a task. `more` replaces
 * whole fields: a test that passes `tasks` still gets a `task_count` of 1 unless it sets that too.
 */
export const rawRow = (id: number, more: Raw = {}): Raw => ({
  id,
  business_key: `row:${id}`,
  columns: { 客户: `客户 ${id}` },
  tasks: [rawTask(id)],
  task_count: 1,
  owner_names: [],
  tier: 'week',
  ...more,
})

/**
 * The id is part of `theme_key`, so lists 1 and 2 count as different kinds and `latestThemeLists`
 * keeps both, although they share a company and a day.
 */
export const rawList = (id: number, more: Raw = {}): Raw => ({
  id,
  company_id: 'SH03',
  theme_key: `theme${id}`,
  label: `清单${id}`,
  data_day: DAY,
  row_count: 2,
  pending_rows: 2,
  overdue_rows: 0,
  ...more,
})

export function openMyLists(role = 'operator') {
  const { deps, world, view, recorded, saved } = createTestDeps(personOf(role))
  const sent: unknown[][] = []
  // Read when a request is answered, so a test can change these fields after the models are
  // created and load again.
  const service = {
    lists: [rawList(1), rawList(2)] as readonly Raw[],
    rows: { 1: [rawRow(11), rawRow(12)], 2: [rawRow(21)] } as Record<number, readonly Raw[]>,
    /** Responses that replace the default ones, by the name of the request. */
    overrides: {} as Partial<
      Record<string, (...details: never[]) => ApiResult | Promise<ApiResult> | undefined>
    >,
    compactView: false,
    changes: 0,
  }
  // Logs the request before answering it, so failed ones are in `sent` too. An override that
  // returns undefined falls through to the default response, which is built only then.
  const ask = (name: string, otherwise: () => ApiResult, ...details: unknown[]) => {
    sent.push([name, ...details])
    const override = service.overrides[name] as
      ((...details: unknown[]) => ApiResult | Promise<ApiResult> | undefined) | undefined
    return Promise.resolve(override?.(...details) ?? otherwise())
  }
  // Pages count from 1: with two rows and a size of 1, page 2 is `slice(1, 2)` and `pages` is 2.
  // An unknown or empty list still has one page.
  const page = (list: number, at: number, size: number) => {
    const all = service.rows[list] ?? []
    return okResponse({
      items: all.slice((at - 1) * size, at * size),
      group_headers: [],
      group_header_count: 0,
      total: all.length,
      page: at,
      page_size: size,
      pages: Math.max(1, Math.ceil(all.length / size)),
    })
  }
  const themes: Partial<ThemeApi> = {
    list: (query: ThemeView) =>
      ask(
        'list',
        () => okResponse({ items: service.lists, compact_view: service.compactView }),
        query,
      ),
    // The page size shapes the response but isn't logged.
    rows: (id, query, at, size) => ask('rows', () => page(id, at, size), id, query, at),
    detail: (id) => ask('detail', () => okResponse({ list_summary: { text: '一句话' } }), id),
    history: (...details) => ask('history', () => okResponse({ items: [] }), ...details),
    handle: (id, tasks, body) =>
      ask('handle', () => okResponse({ handled_tasks: tasks.length }), id, tasks, body),
    skip: (id, row, note) => ask('skip', () => okResponse({ skipped_tasks: 1 }), id, row, note),
    confirm: (...details) => ask('confirm', () => okResponse(), ...details),
    export: (...details) =>
      ask('export', () => okResponse(new Uint8Array([0xef, 0xbb, 0xbf])), ...details),
  }
  const todos: Partial<TodoApi> = {
    ruleForms: () => ask('ruleForms', () => okResponse({})),
    list: () => ask('todos', () => okResponse({ items: [] })),
  }
  const workbench: Partial<TodoWorkbenchApi> = {
    // Bypasses `ask`, so this request is neither logged nor open to an override.
    features: () => Promise.resolve(errorResponse(404)),
    reminderFeedback: () => ask('opinion', () => okResponse()),
  }
  // The casts hide that the fakes are partial: calling a request that isn't defined above throws a
  // TypeError.
  const model = createMyLists({
    ...deps,
    themes: themes as ThemeApi,
    todos: todos as TodoApi,
    workbench: workbench as TodoWorkbenchApi,
    shopName: () => '',
    sendFieldNote: () => Promise.resolve(null),
    changed: () => void (service.changes += 1),
  })
  const load = async () => {
    // The lists come first because a request for rows needs the id of a list.
    await model.lists.lists.load()
    await model.rows.load()
  }
  return {
    ...model,
    service,
    sent,
    world,
    view,
    recorded,
    saved,
    load,
    /** Ids of the rows shown. */
    shown: () => model.rowChoice.filtered.map(({ row }) => row.id),
  }
}
