/*
 * Runs `canOpen` against the actual menu catalog while the person, the flow switch and the menu
 * keys change.
 */
import { afterEach, expect, test } from 'vitest'
import { personOf } from '../base/model_kit/testing'
import { resetStores } from '../base/resets'
import { store } from '../base/store'
import { canOpen } from './can_open'
import { tdMenus } from './menus'
import { tdAssignFlow } from './routing'

// The person and the flow switch are module state that outlives a test, so both are put back by
// hand.
afterEach(() => {
  store.auth = { ...store.auth, me: null }
  tdAssignFlow.enabled = true
  resetStores()
})

test("a screen can be opened only if the person's role and menu keys allow it and it isn't disabled", () => {
  const DISPATCHED = 'tasks/dispatched'
  expect(canOpen(DISPATCHED)).toBe(false)
  const as = (role: string) => (store.auth = { ...store.auth, me: personOf(role) })
  as('operator')
  expect([canOpen('tasks/my_lists'), canOpen(DISPATCHED)]).toEqual([true, false])
  as('branch_boss')
  // `tasks/single` has `hidden: true`, so it stays closed although the flow is on.
  expect([canOpen(DISPATCHED), canOpen('tasks/single')]).toEqual([true, false])

  tdAssignFlow.enabled = false
  expect(canOpen(DISPATCHED)).toBe(false)
  tdMenus.keys = ['inbox']
  expect([canOpen('messages/received'), canOpen('assistant/thread')]).toEqual([true, false])
})
