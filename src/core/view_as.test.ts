/*
 * Checks which requests a read-only view blocks, and when two identities count as equal. Each row
 * runs against a read-only person, a person who may write, and nobody, so a block is shown to come
 * from the flag and not from the path alone. Identities are compared only with each other, never
 * with a fixed string.
 */
import { expect, test } from 'vitest'
import { notificationIdentity, viewBlocksRequest } from './view_as'

const viewer = { read_only: true }

// The near misses pin down the pattern: "morning" must end the path, and a message id is a single
// segment, so "1/2" doesn't match.
test.each([
  ['GET', '/api/hub/inbox', false],
  ['GET', '/api/ai/reports/morning', true],
  ['GET', '/api/ai/reports/morning/more', false],
  ['GET', '/api/voice/samples/lan', true],
  ['GET', '/api/voice/messages/12/audio', true],
  ['GET', '/api/voice/messages/1/2/audio', false],
  ['POST', '/api/orderupload/check', false],
  ['PUT', '/api/orderupload/check', true],
  ['POST', '/api/auth/view-as/stop', false],
  ['POST', '/api/auth/logout', false],
  ['POST', '/api/feedback', true],
  ['PUT', '/api/voice/preference', true],
  ['DELETE', '/api/no/such/path', true],
])('while viewing as somebody else, %s %s is blocked: %s', (method, path, blocked) => {
  expect(viewBlocksRequest(viewer, { method, path })).toBe(blocked)
  expect(viewBlocksRequest({ read_only: false }, { method, path })).toBe(false)
  expect(viewBlocksRequest(null, { method, path })).toBe(false)
})

test('notificationIdentity depends on the person and, while viewing as somebody else, on role and company', () => {
  // Role and company are set although `viewing_as` is false, to show that they are then ignored.
  const self = { person_no: '7', viewing_as: false, view_role: 'boss', view_company_id: 'SH01' }
  const asBoss = { ...self, viewing_as: true }
  expect(notificationIdentity(null)).toBeNull()
  expect(notificationIdentity(self)).toBe(notificationIdentity({ person_no: '7' }))
  expect(
    new Set(
      [
        self,
        { ...self, person_no: '8' },
        asBoss,
        { ...asBoss, view_role: 'operator' },
        { ...asBoss, view_company_id: 'SH02' },
      ].map(notificationIdentity),
    ).size,
  ).toBe(5)
})
