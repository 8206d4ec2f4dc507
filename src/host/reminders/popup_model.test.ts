/*
 * Checks how raw messages become the popup's model, how batches are merged, and how the model
 * turns into the lines that the person sees. `batch` passes raw records through `readMessage`, so
 * a test names only the fields it depends on. The last tests cover the spoken clock and the length
 * limits of the text, which the popup's lines share.
 */
import { expect, test } from 'vitest'
import { readMessage } from '../../core/unread_reminder'
import { speechText, spokenClock } from '../voice/spoken_line'
import { asSummaryOnly, buildPopupModel, mergePopupModel, popupView } from './popup_model'

const at = (clock: string) => new Date(`2026-05-04T${clock}`).getTime()
const batch = (clock: string, ...raw: object[]) =>
  buildPopupModel(
    raw.map(readMessage).filter((message) => message !== null),
    at(clock),
  )

const CONTEXT = { name: '李敏', locked: false, brand: '岚禾百货·OA', unreadCount: 4 }

test('a new batch is added after the reminders shown, which keep their place and time', () => {
  const first = batch('09:00', { id: 9 }, { id: 5, level: 'urgent' })
  expect(first).toMatchObject({ urgent: true, tone: 'high', focusId: 5, total: 2 })
  expect(first.headline).toBe('你有 2 条未查阅消息，请尽快处理')

  // Id 5 is in both batches: the copy from 09:00 stays and only 11 is added. The new batch isn't
  // urgent, so the focus stays on 5.
  const merged = mergePopupModel(first, batch('10:00', { id: 5 }, { id: 11 }))
  expect(merged.items.map((item) => [item.id, item.at])).toEqual([
    [9, at('09:00')],
    [5, at('09:00')],
    [11, at('10:00')],
  ])
  expect(merged).toMatchObject({ focusId: 5, total: 3 })
  const calm = batch('09:00', { id: 20, priority: 'low' })
  expect(calm).toMatchObject({ headline: null, tone: 'low', focusId: 20 })
  // Here the new batch is the urgent one, so its focus 5 replaces 20.
  expect(mergePopupModel(calm, first)).toMatchObject({ focusId: 5, tone: 'high' })
})

test('the popup shows a body only if it may be read aloud and the screen is unlocked', () => {
  const model = batch(
    '09:00',
    { id: 1, title: '补货', body: '三号仓', read_aloud: true },
    { id: 2, title: '排班', body: '只给本人看' },
    { id: 3, title: '到期', level: 'urgent' },
    { id: 4, title: { not: 'a text' }, body: 7, read_aloud: true },
  )
  const texts = (locked: boolean) =>
    popupView(model, { ...CONTEXT, locked })?.lines.map(({ text }) => Object.values(text).join(''))
  const head = '李敏，现在是上午9点整，'
  // Message 2 lacks `read_aloud`, so its body is left out. Message 4 has no usable title or body,
  // so only the opening remains.
  expect(texts(false)).toEqual([`${head}补货。三号仓`, `${head}排班`, `${head}到期`, head])
  expect(texts(true)?.[0]).toBe(`${head}补货`)

  const counted = popupView(asSummaryOnly(model), CONTEXT)
  expect(counted).toMatchObject({ total: 4, lines: [{ id: 3 }] })
  expect(popupView(null, CONTEXT)).toBeNull()
})

test.each([
  ['00:00', '凌晨12点整'],
  ['07:05', '早上7点零5分'],
  ['12:30', '中午12点30分'],
  ['13:00', '下午1点整'],
  ['18:45', '晚上6点45分'],
])('%s is spoken as %s', (clock, said) => expect(spokenClock(clock)).toBe(said))

test('a reminder is cut to 300 characters and its title to 60, without splitting an emoji', () => {
  // Spreading the joined text splits it by code point, so an emoji counts as one character, not
  // two.
  const line = (fields: { name?: string; title?: string; body?: string }) => [
    ...Object.values(
      speechText({ name: '', clock: '09:00', title: '', body: '', withBody: true, ...fields }),
    ).join(''),
  ]
  const start = [...'现在是上午9点整，'].length
  expect(
    line({ title: '🍊'.repeat(60) })
      .slice(start)
      .join(''),
  ).toBe('🍊'.repeat(60))
  expect(
    line({ title: '🍊'.repeat(61) })
      .slice(start)
      .join(''),
  ).toBe(`${'🍊'.repeat(59)}…`)
  // The comma after the name takes one character.
  const nameFor = (head: number) => '李'.repeat(head - start - 1)
  const body = '货'.repeat(50)
  // A head of 280 leaves 20 characters: the full stop, 18 of the body and the ellipsis. With 289,
  // the 11 left are still used; with 290, only 10 are left and the body is dropped.
  expect(line({ name: nameFor(280), body }).join('')).toMatch(/。货{18}…$/)
  expect(line({ name: nameFor(289), body })).toHaveLength(300)
  expect(line({ name: nameFor(290), body })).toHaveLength(290)
  expect(line({ name: '李'.repeat(400) })).toHaveLength(300)
})
