/*
 * Runs the home page's loads against a stubbed bridge that answers from a table and notes the
 * order of the requests. The tests change the table between loads to see what survives a failure,
 * what a 404 clears, and which answers are dropped when loads overlap or the stores are reset.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiRequest } from '../../../../shared/records'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { todoApi } from '../../tasks/shared/todo_api'
import { homeState, loadCompanies, loadHome } from './home_data'

const TODAY = { metrics: 0, todos: 0, report: 0, alerts: 0 }
const todos = (id: number) => ({ items: [{ id, title: '补货', status: 'open', actions: [] }] })

/** What the service answers, by path or scope: data, or the status of a failure. */
let answers: Record<string, unknown>
let asked: string[]

/**
 * The queues share one path and differ by scope; the other requests go by the end of their path,
 * such as today.
 */
const keyOf = ({ path, params }: ApiRequest) =>
  String(params?.scope ?? path.replace('/api/home/', ''))

beforeEach(() => {
  asked = []
  answers = {
    today: TODAY,
    v4: { v4_desk: 0 },
    companies: { state: 'ok', is_hq: true },
    mine: todos(1),
    pool: todos(2),
    all: todos(3),
  }
  vi.stubGlobal('mv', {
    api(request: ApiRequest) {
      const key = keyOf(request)
      asked.push(key)
      const answer = answers[key]
      // A number in the table is a failure's status, and 0 means that the service wasn't reached.
      const status = typeof answer === 'number' ? answer : 200
      return Promise.resolve({
        ok: status === 200,
        status,
        data: status === 200 ? answer : null,
        error: null,
      })
    },
  })
  // The hq role may supervise, so the team's queue is requested as well.
  store.auth = {
    loggedIn: true,
    me: { person_no: 'P1', roles: [{ role: 'hq' }] },
    loginBusy: false,
  }
})
afterEach(() => {
  resetStores()
  // resetStores leaves this field alone on purpose of the next person, so it is cleared by hand
  // between tests.
  homeState.available = null
  store.auth = { loggedIn: false, me: null, loginBusy: false }
  vi.unstubAllGlobals()
})

/**
 * loadHome waits for the overview but not for the sections, hence the second wait.
 */
const load = async () => {
  await loadHome(todoApi.list)
  await vi.waitFor(() => {
    expect(homeState.v4Loading).toBe(false)
  })
}

test('asks for the queues first, and keeps a queue that can not be had now', async () => {
  await load()
  // Each function runs up to its first await before its caller goes on, so the queues go out ahead
  // of the sections and the overview.
  expect(asked).toEqual(['mine', 'pool', 'all', 'v4', 'today'])
  answers = { ...answers, mine: todos(7), pool: 500 }
  await load()
  expect(homeState.v4Queue).toMatchObject({ mine: todos(7), pool: todos(2), team: todos(3) })

  store.auth = { ...store.auth, me: { person_no: 'P2', roles: [{ role: 'operator' }] } }
  await load()
  // The last requests are mine, pool, v4 and today. With a team request, the third from the end
  // would be all.
  expect(asked.at(-3)).toBe('pool')
  expect(homeState.v4Queue?.team).toBeNull()
})

test.each<[string, unknown, object]>([
  [
    'out of reach',
    0,
    { failed: true, offline: true, available: true, today: { companyForbidden: false } },
  ],
  [
    'unreadable',
    {},
    { failed: true, offline: false, available: true, today: { companyForbidden: false } },
  ],
  ['switched off', 404, { failed: false, offline: false, available: false, today: null }],
])('after a good overview, one that is %s', async (_, answer, expected) => {
  // This load supplies the overview that the next answer either leaves in place or, with a 404,
  // clears.
  await load()
  answers.today = answer
  await load()
  expect(homeState).toMatchObject({ loading: false, ...expected })
})

test('only the last load counts, and none for the next person', async () => {
  const first = loadHome(todoApi.list)
  answers.today = 500
  const second = loadHome(todoApi.list)
  await Promise.all([first, second])
  // The first load was given a good overview, but the second had already taken the turn, so that
  // answer is dropped and the 500 decides.
  expect(homeState).toMatchObject({ today: null, loading: false, failed: true })

  answers.today = TODAY
  const late = [loadHome(todoApi.list), loadCompanies()]
  // Resetting while both requests are pending ends their turns, so their answers can't reach the
  // next person.
  resetStores()
  await Promise.all(late)
  expect(homeState).toMatchObject({ today: null, companies: null, loading: false })
})
