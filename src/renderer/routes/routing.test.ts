/*
 * Checks how addresses become routes and are written back in normal form, and which tabs each role
 * gets from the catalog. `syncTdFromHash` reads the hash of a stubbed `location`, and the address
 * shown afterwards lands in the same stub, where the tests read it. The route, the store and the
 * switch for assigning tasks are shared by the whole module, so they are set again before each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TdRole } from '../base/roles'
import { store } from '../base/store'
import {
  goTo,
  setTdAssignFlow,
  syncTdFromHash,
  tdColumnsForRole,
  tdRoute,
  tdTabsForRole,
} from './routing'

beforeEach(() => {
  vi.stubGlobal('location', {
    hash: '',
    // When this runs, the global `location` is the stub itself, so a replaced address can be read
    // back from `hash`.
    replace: (hash: string) => void (location.hash = hash),
  })
  // One test turns this off, which would hide tabs from the tests after it.
  setTdAssignFlow(true)
  Object.assign(store, { page: 'plan', navigationVersion: 0, focusId: null })
  Object.assign(tdRoute, { column: 'workbench', tab: 0, focusTask: null, overdueFocus: false })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

/**
 * The column and tab indexes that hq, boss and admin share; an operator doesn't have this column.
 */
const MANAGE = 'manage 0 1 2 3 4 6 10'
/**
 * Gives one string per column, its id followed by the indexes of the tabs open to the role, such
 * as `tasks 0 4 6`.
 */
const screensOf = (role: TdRole) =>
  tdColumnsForRole(role).map((column) => [column.id, ...tdTabsForRole(column, role)].join(' '))

test('a message_id in the address opens a message in the message centre, and is ignored elsewhere', () => {
  // The first address has a whole number but the wrong column, the second the right column but a
  // fraction.
  for (const hash of ['#/oa/tasks/0?message_id=7', '#/oa/messages/0?message_id=1.5']) {
    Object.assign(location, { hash })
    syncTdFromHash()
    expect(store.focusId).toBeNull()
  }
  location.hash = '#/oa/messages/0?message_id=7'
  syncTdFromHash()
  // The first call has removed the id from the address, so this one finds no message and must
  // leave `focusId` at 7.
  syncTdFromHash()
  expect([store.focusId, location.hash]).toEqual([7, '#/oa/messages/0'])
})

// Addresses contain these tab indexes, so a new tab may add one but must not change the others.
test.each<[TdRole, string]>([
  [
    'hq',
    `workbench 2,ribao 0,tasks 0 2 4 5 6,messages 0,assistant 0,plans 0 4,report 0,selection 0,draw 0,feedback 0,${MANAGE},settings 0`,
  ],
  [
    'boss',
    `workbench 1,ribao 0,tasks 0 2 4 5 6,messages 0,assistant 0,plans 0 4,report 0,selection 0,draw 0,feedback 0,${MANAGE},settings 0`,
  ],
  [
    'operator',
    'workbench 0,ribao 0,tasks 0 4 6,messages 0,assistant 0,plans 0,report 0,selection 0,draw 0,feedback 0,settings 0',
  ],
  [
    'admin',
    `workbench 3,ribao 0,tasks 0 4,messages 0,plans 0,selection 0,feedback 0,${MANAGE},settings 0`,
  ],
])(
  "the role %s has its listed tabs, without 派出任务 and 任务详情 while tasks can't be assigned",
  (role, screens) => {
    expect(screensOf(role).join()).toBe(screens)

    setTdAssignFlow(false)
    // Tabs 2 and 4 go while the others keep their index: `tasks 0 2 4 5 6` becomes `tasks 0 5 6`,
    // and an operator's `tasks 0 4 6` becomes `tasks 0 6`.
    expect(screensOf(role).join()).toBe(screens.replace(/(tasks 0)( 2)?( 4)/, '$1'))
  },
)

// Tab 9 is cut to the last tab of the column, and `task=0` and unknown parameters are dropped. The
// last four addresses open nothing, so both the route and the address stay. `constructor` is among
// them because plain objects inherit that name, which a careless lookup by key would find.
test.each([
  ['#/oa/settings/9', 'settings', 0, null, false, '#/oa/settings/0'],
  ['#/oa/plans/0?task=12&overdue=1', 'plans', 0, 12, true, '#/oa/plans/0?task=12&overdue=1'],
  ['#/oa/plans/0?task=0&other=1', 'plans', 0, null, false, '#/oa/plans/0'],
  ['#/oa/team/0', 'workbench', 0, null, false, '#/oa/team/0'],
  ['#/oa/constructor/0', 'workbench', 0, null, false, '#/oa/constructor/0'],
  ['#/oa/Tasks/0', 'workbench', 0, null, false, '#/oa/Tasks/0'],
  ['#/oa/tasks/0/', 'workbench', 0, null, false, '#/oa/tasks/0/'],
])(
  'after opening the address %s, the route is menu column %s, tab %i',
  (hash, column, tab, focusTask, overdueFocus, normal) => {
    location.hash = hash
    syncTdFromHash()
    expect(tdRoute).toEqual({ column, tab, focusTask, overdueFocus })
    expect(location.hash).toBe(normal)
  },
)

test('opening a screen of another page updates `store.page` and clears `store.focusId`', () => {
  Object.assign(store, { page: 'inbox', focusId: 5 })
  goTo('messages/received')
  goTo('apps/drawing')
  // Neither screen leads to another page, so `focusId` survives; the next call leaves `inbox` and
  // clears it.
  expect(store).toMatchObject({ page: 'inbox', focusId: 5 })

  goTo('plans/schedule', { overdue: true })
  expect(store).toMatchObject({ page: 'plan', focusId: null, navigationVersion: 0 })
  expect(location.hash).toBe('#/oa/plans/0?overdue=1')
})
