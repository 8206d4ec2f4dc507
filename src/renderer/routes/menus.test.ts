import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiRequest } from '../../shared/records'
import { resetStores } from '../base/resets'
import { store } from '../base/store'
import { toasts } from '../base/toasts'
import { loadTdMenus, retryTdMenus, visibleTdColumns } from './menus'
import { tdAssignFlow } from './routing'

let responses: Record<string, unknown> = {}
let requests: string[] = []
const respondTo = ({ path }: ApiRequest) => {
  requests.push(path)
  const data = responses[path]
  return { ok: data !== undefined, status: data === undefined ? 500 : 200, data: data ?? null }
}

beforeEach(() => {
  responses = {}
  requests = []
  store.visibility = null
  Object.assign(tdAssignFlow, { enabled: true, loaded: false })
  resetStores()
  vi.stubGlobal('location', { hash: '#/oa/tasks/4?task=9' })
  vi.stubGlobal('mv', { api: (request: ApiRequest) => Promise.resolve(respondTo(request)) })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

const offered = () => visibleTdColumns('boss').map(({ id }) => id)

test('the menu uses the last valid menu keys, or else those in `store.visibility`, or else only the role', async () => {
  responses['/api/client/entries'] = ['oplog']
  await loadTdMenus()
  expect(offered()).toContain('plans')
  store.visibility = { menus: ['inbox'], canDraw: false }
  expect(offered()).toEqual(['workbench', 'tasks', 'messages'])

  responses['/api/client/entries'] = { items: [{ key: 'oplog' }] }
  await loadTdMenus()
  expect(offered()).toEqual(['workbench', 'tasks', 'manage'])
  for (const odd of [undefined, ['oplog'], { items: ['oplog'] }]) {
    responses['/api/client/entries'] = odd
    await loadTdMenus()
    expect(offered()).toEqual(['workbench', 'tasks', 'manage'])
  }
})

test('menus that failed to load are requested again until they have loaded', async () => {
  await loadTdMenus()
  expect([tdAssignFlow.loaded, requests.length]).toEqual([false, 2])
  resetStores()
  retryTdMenus()
  expect(requests).toHaveLength(2)

  await loadTdMenus()
  responses = {
    '/api/plan/todo/flow-status': { assign_flow_enabled: false },
    '/api/client/entries': { items: [{ key: 'oplog' }] },
  }
  retryTdMenus()
  await expect.poll(() => offered()).toEqual(['workbench', 'tasks', 'manage'])
  expect(tdAssignFlow).toEqual({ enabled: false, loaded: true })
  retryTdMenus()
  expect(requests).toHaveLength(6)
})

test('loading the menus twice at once sends each request only once', async () => {
  responses['/api/client/entries'] = { items: [] }
  const first = loadTdMenus()
  void loadTdMenus()
  await first
  expect([offered().length, requests.length]).toEqual([2, 2])
})

test("after a change of person, the previous person's menu keys are dropped, even if they arrive late", async () => {
  responses['/api/client/entries'] = { items: [] }
  const loading = loadTdMenus()
  resetStores()
  await loading
  expect(offered()).toContain('plans')

  await loadTdMenus()
  expect(offered()).not.toContain('plans')
  resetStores()
  expect(offered()).toContain('plans')
})

test('opening the address of a disabled tab shows a toast', async () => {
  responses['/api/plan/todo/flow-status'] = { assign_flow_enabled: false }
  const loading = loadTdMenus()
  location.hash = '#/oa/tasks/0'
  await loading
  expect(toasts.value.at(-1)?.text).toBe('这个页面已停用，请在「我的清单」处理')
  expect(tdAssignFlow).toEqual({ enabled: false, loaded: true })
})
