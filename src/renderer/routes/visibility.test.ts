/*
 * Checks how the response with the menus is parsed and what happens when loads overlap. The
 * stubbed bridge doesn't answer by itself: each request adds its resolver to `waiting`, so a test
 * decides when a response arrives. The stores are reset before each test because the running load
 * is kept in a module variable, and the next test would otherwise get that load instead of sending
 * a request.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiResult } from '../../shared/records'
import { okResponse } from '../../shared/testing'
import { resetStores } from '../base/resets'
import { store } from '../base/store'
import { loadVisibility, noRoleAssigned, parseVisibility } from './visibility'

const responseOf = (menus: string[]) => okResponse({ menus, can_draw: false })

let waiting: ((response: ApiResult) => void)[] = []
beforeEach(() => {
  waiting = []
  resetStores()
  vi.stubGlobal('mv', {
    api: () => new Promise((resolve) => waiting.push(resolve)),
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

// Only `menus` and `can_draw` can make a response invalid. The optional features count when they
// are exactly `true`; anything else just leaves them out.
test.each([
  [
    "an `ai_context` that isn't true is left out",
    { menus: ['inbox'], can_draw: true, ai_context: 'yes' },
    { menus: ['inbox'], canDraw: true },
  ],
  [
    "the assistant's features are included",
    { menus: [], can_draw: false, ai_context: true, ai_task_link: true },
    { menus: [], canDraw: false, aiContext: true, aiTaskLink: true },
  ],
  ["a `can_draw` that isn't a boolean makes it invalid", { menus: [], can_draw: 1 }, null],
  ["a menu that isn't a string makes it invalid", { menus: ['inbox', 3], can_draw: true }, null],
  ['an array in place of the object is invalid', [], null],
])(
  'when the response with the allowed menus and features is parsed, %s',
  (_, response, visibility) => {
    expect(parseVisibility(response)).toEqual(visibility)
  },
)

test('only a loaded and empty list of menus means that a person has no role', () => {
  expect([null, { menus: [], canDraw: false }].map(noRoleAssigned)).toEqual([false, true])
})

test('loading the visibility twice at once sends one request, even if the person record is replaced', async () => {
  const loads = [loadVisibility(), loadVisibility()]
  // A new object with the same contents: only a reset makes a running load out of date, so its
  // response must still be stored.
  store.auth = { ...store.auth }
  waiting[0]?.(responseOf(['inbox']))
  await Promise.all(loads)
  expect(store.visibility?.menus).toEqual(['inbox'])
  expect(waiting).toHaveLength(1)
})

test("a late response for the previous person is ignored and doesn't delay loading the next person's visibility", async () => {
  const previous = loadVisibility()
  // The reset forgets the running load, so the next call sends a second request, whose resolver is
  // `waiting[1]`.
  resetStores()
  const next = loadVisibility()
  waiting[0]?.(responseOf(['admin']))
  await previous
  expect(store.visibility).toBeNull()

  waiting[1]?.(responseOf(['ai']))
  await next
  expect(store.visibility?.menus).toEqual(['ai'])
})
