import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { answered, refused } from '../../../../shared/testing'
import type { Msg } from '../shared/message'
import { sent, shown } from '../shared/testing'
import { createReceived } from './received_model'

function open(items: readonly Msg[]) {
  const asked: { id: number; answer: (result: ApiResult) => void }[] = []
  const revealed: number[] = []
  const wishes = { focusId: null as number | null, channelsGuide: false }
  const choice = { keyword: 'x', facet: 'type:biz', selectedId: null as number | null, busy: false }
  const received = createReceived({
    hub: { sameKind: (id) => new Promise((answer) => asked.push({ id, answer })) },
    wishes,
    workspace: { state: choice, messages: { items } as never },
    reveal: (id) => void revealed.push(id),
  })
  return { ...received, asked, revealed, wishes, choice }
}

test('a message of the list is chosen and scrolled to', async () => {
  const { wishes, focus, choice, revealed, asked, state, expand } = open([shown(1), shown(2)])
  expand(shown(1))
  wishes.focusId = 2
  await focus()
  expect(choice).toMatchObject({ keyword: '', facet: 'all', selectedId: 2 })
  expect([revealed, asked.length, state.drawerId, wishes.focusId]).toEqual([[2], 0, null, null])
})

test('another one is fetched and shown in the drawer, or missed aloud', async () => {
  const { wishes, focus, asked, state, drawerMessage } = open([])
  wishes.focusId = 7
  const first = focus()
  void focus()
  expect(asked).toHaveLength(1)
  asked[0]?.answer(answered({ items: [sent(6), sent(7)] }))
  await first
  expect([state.drawerId, drawerMessage()?.id, state.notice]).toEqual([7, 7, ''])

  for (const answer of [refused(404), answered({ items: [sent(6)] }), answered({})]) {
    wishes.focusId = 8
    const next = focus()
    asked.at(-1)?.answer(answer)
    await next
    expect([state.notice, wishes.focusId]).toEqual([
      '这条消息暂时取不到，可能已无权查看，请刷新后重试',
      null,
    ])
  }
})

test('a wish survives a change of the person in the middle of its request', async () => {
  const { wishes, focus, focusAgain, changeScope, asked, state } = open([])
  wishes.focusId = 7
  const left = focus()
  const again = focusAgain()
  asked[0]?.answer(answered({ items: [sent(7, { title: '旧' })] }))
  await left
  expect([state.drawerId, wishes.focusId, asked.length]).toEqual([null, 7, 2])
  asked[1]?.answer(answered({ items: [sent(7)] }))
  await again
  expect([state.drawerId, wishes.focusId]).toEqual([7, null])

  await changeScope()
  expect([state.drawerId, asked.length]).toEqual([null, 2])
})
