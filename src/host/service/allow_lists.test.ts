import { expect, test } from 'vitest'
import { isAllowedRequest, isMainOnlyRequest } from './allow_lists'

test.each([
  ['GET', '/api/hub/inbox', true],
  ['get', '/api/hub/inbox', false],
  ['GET', '/api/hub/inbox/', false],
  ['GET', '/api/hub/inbox?limit=1', false],
  ['GET', '/api/hub/inbox\n', false],
  ['GET', '/x/api/hub/inbox', false],
  ['POST', '/api/hub/messages/12/read', true],
  ['POST', '/api/hub/messages/１２/read', false],
  ['PUT', '/api/hub/preferences/groups/work', true],
  ['GET', '/api/hub/preferences/groups/work', false],
  ['PUT', '/api/hub/preferences/groups/Work', false],
  ['GET', '/api/team/export.csv', true],
  ['GET', '/api/team/exportxcsv', false],
  ['GET', `/api/voice/samples/${'v'.repeat(80)}`, true],
  ['GET', `/api/voice/samples/${'v'.repeat(81)}`, false],
  ['PATCH', '/api/plan/todo/12/rows/opened', true],
  ['GET', '/api/plan', false],
  ['GET', '/api/plan/', false],
  ['GET', '/api/plan/goals/', false],
  ['GET', '/api/plan/goals/../admin', false],
  ['GET', '/api/plan/admin', false],
  ['GET', '/api/plan/admin/members', true],
  ['POST', '/api/plan/admin/members', false],
  ['GET', '/api/plan/admin/members/7/tasks', true],
  ['POST', '/api/plan/admin/members/7/tasks', true],
  ['GET', '/api/plan/admin/members/7/daily', true],
  ['PUT', '/api/plan/admin/members/7/daily', false],
  ['GET', '/api/plan/admin/members/x7/tasks', false],
  ['GET', '/api/plan/admin/members/7', false],
  ['GET', '/api/plan/admin/settings', false],
  ['GET', '/api/plan/administration', true],
  ['POST', '/api/plan/todo-source/x', false],
  ['GET', '/api/pixora/draw/prepare', true],
  ['GET', '/api/pixora/draw/a/b', false],
  ['POST', '/api/pixora/launch-ticket', false],
  ['GET', undefined, false],
])('%s %s is allowed for pages: %s', (method, path, allowed) => {
  expect(isAllowedRequest(method, path)).toBe(allowed)
})

test('the main process has a separate list of requests that pages may not send', () => {
  expect(isMainOnlyRequest('POST', '/api/pixora/launch-ticket')).toBe(true)
  expect(isMainOnlyRequest('GET', '/api/pixora/launch-ticket')).toBe(false)
  expect(isMainOnlyRequest('GET', '/api/hub/inbox')).toBe(false)
})
