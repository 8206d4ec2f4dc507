/*
 * Tests the loads of the home page against a stubbed `mv.api`, which records each request and
 * answers with the current `response`. A test sets `response` before it loads, then looks at the
 * state of the load, at `homeState` or at the recorded requests. The queues of tasks get their own
 * request function instead and bypass the stub.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiRequest, ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { setTdCompany } from '../../../base/top_bar_state/td_view'
import { homeState } from './dashboard'
import { createHomeQueues, homeToday } from './home_data'

let response: ApiResult | Promise<ApiResult>
let requests: ApiRequest[]

beforeEach(() => {
  requests = []
  response = okResponse({ metrics: 0, todos: 0, report: 0, alerts: 0 })
  vi.stubGlobal('mv', { api: (request: ApiRequest) => (requests.push(request), response) })
  const me = { person_no: 'P1', roles: [{ role: 'hq' }] }
  store.auth = { loggedIn: true, me, loginBusy: false }
})
afterEach(() => {
  resetStores()
  // `resetStores` leaves this value alone, as the first test shows, so it must be cleared here or
  // it would leak into the next test.
  homeState.available = null
  store.auth = { loggedIn: false, me: null, loginBusy: false }
  vi.unstubAllGlobals()
})

test('only a valid response or a 404 decides whether the service has a home page', async () => {
  const seen: unknown[] = []
  // The list is built before the loop assigns `response`, so its second entry is still the valid
  // one from `beforeEach`. The valid response sets true, the 500 leaves it, the 404 sets false and
  // the last failure leaves that.
  for (const next of [
    errorResponse(0),
    response,
    errorResponse(500),
    errorResponse(404),
    errorResponse(0),
  ]) {
    response = next
    await homeToday.load()
    seen.push(homeState.available)
  }
  expect(seen).toEqual([null, true, true, false, false])

  response = okResponse({ metrics: 0, todos: 0, report: 0, alerts: 0 })
  // The reset comes while the request is running. The late valid response would otherwise turn the
  // value to true and fill in the data.
  const late = homeToday.load()
  resetStores()
  await late
  expect([homeState.available, homeToday.state.data]).toEqual([false, null])
})

test('the overview is loaded for the company selected in the top bar', async () => {
  await homeToday.load()
  setTdCompany('suyan')
  await homeToday.load()
  expect(requests.map(({ params }) => params)).toEqual([undefined, { company: 'suyan' }])
})

test('the AI tasks stay in the list if a reload fails', async () => {
  const orders = { items: [{ id: 1, title: '补货', status: 'open', actions: [] }] }
  const responses = [okResponse(orders), errorResponse(500)]
  // The first load takes the list and the second the 500, so the data expected below can only be
  // those kept from the first.
  const { mine } = createHomeQueues(async () => responses.shift() ?? errorResponse(500))
  await mine.load()
  await mine.load()
  expect(mine.state).toMatchObject({ kind: 'partial', data: orders })
})
