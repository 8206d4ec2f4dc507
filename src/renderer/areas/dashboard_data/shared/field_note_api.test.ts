/*
 * Checks that a 400 shows the service's trimmed text, and that blank text or another status gives
 * a fixed message.
 */
import { expect, test } from 'vitest'
import { fieldNoteFailure } from './field_note_api'

test.each([
  [400, ' 这家店已经关了 ', '这家店已经关了'],
  [400, ' ', '暂时写不进去，稍后重试'],
  [500, '堆栈', '暂时写不进去，稍后重试'],
  [422, null, '写一句 1～500 字的现场情况再提交'],
])('a field note refused with the status %i and the text "%s" shows: %s', (status, error, text) => {
  expect(fieldNoteFailure({ status, error })).toBe(text)
})
