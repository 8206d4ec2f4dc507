import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { HomeRole } from '../../core/roles'
import type { PageKey } from '../../shared/records'
import { setPage, store } from '../base/store'
import { legacyTdHash, syncLegacyPage } from './legacy_pages'
import { taskFocus } from './task_focus'

beforeEach(() => {
  vi.stubGlobal('location', { hash: '' })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

const signIn = (...roles: string[]) => {
  const me = { person_no: 'A1', roles: roles.map((role) => ({ role })) }
  store.auth = { loggedIn: true, me, loginBusy: false }
}

test.each<[string, PageKey, number | null, string]>([
  ['#/oa/plans/4', 'plan', null, '#/oa/plans/4'],
  ['#/oa/plans/4?task=3', 'plan', null, '#/oa/plans/0'],
  ['#/oa/tasks/2', 'tasks', null, '#/oa/tasks/2'],
  ['#/oa/tasks/2', 'tasks', 31, '#/oa/tasks/4'],
  ['#/oa/settings/0', 'tasks', null, '#/oa/tasks/1'],
  ['#/oa/manage/3', 'settings', null, '#/oa/settings/0'],
  ['#/oa/tasks/2', 'suggest', null, '#/oa/feedback/0'],
  ['', 'home', null, '#/oa/workbench/2'],
])(
  'at the address "%s", opening the page "%s" with focus id %s leads to "%s"',
  (from, page, focusId, to) => {
    signIn('platform_admin', 'hq')
    location.hash = from
    setPage(page, { focusId })
    syncLegacyPage()
    expect(location.hash).toBe(to)
  },
)

test('a task that was opened before can be opened again', () => {
  const openTask = () => {
    setPage('tasks', { focusId: 31 })
    syncLegacyPage()
  }
  openTask()
  taskFocus.consumedId = taskFocus.id
  openTask()
  expect(taskFocus).toEqual({ id: 31, consumedId: null })
})

test.each<[string, HomeRole | null, string | null]>([
  ['#/oa/home/0', 'boss', '#/oa/workbench/1'],
  ['#/oa/home/7', null, '#/oa/workbench/0'],
  ['#/oa/feedback/3', 'hq', '#/oa/feedback/0'],
  ['#/oa/home/', 'hq', null],
  ['#/oa/tasks/1', 'hq', null],
])(
  'the address %s, opened with the role %s, is converted to %s (null: unchanged)',
  (hash, role, renewed) => {
    expect(legacyTdHash(hash, role)).toBe(renewed)
  },
)
