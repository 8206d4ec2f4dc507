/*
 * Checks how an answer about menus is parsed and how loading copes with a change of the signed-in
 * person. The stubbed `mv.api` puts the resolver of each request into `waiting`, so a test can
 * sign somebody in before it lets the answer arrive. The store is shared between the tests, hence
 * the reset before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiResult, Me } from '../../../shared/records'
import { store } from './store'
import { loadVisibility, noRoleAssigned, parseVisibility } from './visibility'

const person = (person_no: string): Me => ({ person_no, roles: [{ role: 'operator' }] })
const signIn = (me: Me) => (store.auth = { loggedIn: true, me, loginBusy: false })
const answerOf = (menus: string[]) => ({
  ok: true,
  status: 200,
  data: { menus, can_draw: false },
  error: null,
  noAudioReason: null,
})

let waiting: ((answer: ApiResult) => void)[] = []
beforeEach(() => {
  waiting = []
  store.visibility = null
  vi.stubGlobal('mv', {
    api: () => new Promise((answer) => waiting.push(answer)),
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

test.each([
  [
    { menus: ['inbox'], can_draw: true, ai_context: 'yes' },
    { menus: ['inbox'], canDraw: true },
  ],
  [
    { menus: [], can_draw: false, ai_context: true, ai_task_link: true },
    { menus: [], canDraw: false, aiContext: true, aiTaskLink: true },
  ],
  [{ menus: [], can_draw: 1 }, null],
  [{ menus: ['inbox', 3], can_draw: true }, null],
  [[], null],
])('reads the menus from %j', (answer, visibility) => {
  expect(parseVisibility(answer)).toEqual(visibility)
})

test('only a loaded and empty list of menus means that a person has no role', () => {
  expect([null, { menus: [], canDraw: false }].map(noRoleAssigned)).toEqual([false, true])
})

test('asks again when the record of the same person was renewed under way', async () => {
  signIn(person('A1'))
  const loaded = loadVisibility()
  // A new object with the same `person_no`: the comparison by reference fails, the identities
  // match, and the menus are requested a second time.
  signIn(person('A1'))
  waiting[0]?.(answerOf(['inbox']))
  // The second request goes out some microtasks after the first answer. Without this wait,
  // `waiting[1]?.` would skip silently and `loaded` would never settle.
  await vi.waitFor(() => {
    expect(waiting).toHaveLength(2)
  })
  waiting[1]?.(answerOf(['inbox', 'ai']))
  await loaded
  expect(store.visibility?.menus).toEqual(['inbox', 'ai'])
})

test('an answer for a former person changes nothing', async () => {
  signIn(person('A1'))
  const loaded = loadVisibility()
  signIn(person('B2'))
  waiting[0]?.(answerOf(['admin']))
  await loaded
  expect(store.visibility).toBeNull()
  expect(waiting).toHaveLength(1)
})
