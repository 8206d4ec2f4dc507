/*
 * Exercises how unsent questions survive a closed screen, a switch of conversation and an arriving
 * link, by filling the composer and then comparing the open conversation, the text and the
 * subject. A screen runs in an effect scope, and stopping that scope stands for closing it, while
 * drafts stay in module state for the next screen. Visits within a test therefore share drafts,
 * and their order matters.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { parseAiDeepLinkParams } from '../../../../core/links'
import { unsentTexts } from '../../../base/leave_guards'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { assistantBridge } from '../shared/assistant_bridge'
import { useArrivals } from './arrivals'
import { openThread, settled } from './testing'

// Drafts live in module variables, so without this reset the text of one test would be restored in
// the next.
afterEach(resetStores)

const TASK = { todoId: 7, title: '补货', shopCode: null }

/** Opens the assistant's screen. Further calls stand for later visits. */
async function openScreen(begun?: { id: number; title: string; updatedAt: string }) {
  const thread = openThread('hq')
  const { conversation, asking, subject } = thread
  const list = { all: [], rows: { load: () => Promise.resolve(true) } }
  const newest = () => Promise.resolve({ id: 9, title: '', updatedAt: '' })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  // Watchers created inside the scope end with it, so a closed screen no longer updates the latest
  // draft.
  const screen = scope.run(() =>
    useArrivals({
      ...thread,
      list: { ...list, newest, newestWith: () => Promise.resolve(begun) },
      mayAskAboutTasks: () => true,
      mayDiscardDraft: () => Promise.resolve(false),
    }),
  )
  if (!screen) throw new Error('no screen')
  await settled()
  return {
    ...thread,
    ...screen,
    leave: () => scope.stop(),
    /** The conversation, the text in the composer, and the task or company it is about. */
    now: () => [
      conversation.state.id,
      asking.state.content,
      subject.state.task?.todoId ?? subject.state.company,
    ],
  }
}

test('an unsent question is restored with its conversation and subject when the screen reopens', async () => {
  const first = await openScreen()
  expect(first.now()).toEqual([9, '', ''])
  await first.open(3)
  first.subject.setCompany('SH03')
  first.asking.state.content = '还有呢'
  first.leave()

  const second = await openScreen()
  expect(second.now()).toEqual([3, '还有呢', 'SH03'])
  // The task needs a new conversation, so the text for conversation 3 is stored under 3 instead of
  // staying in the composer.
  store.aiTask = TASK
  await settled()
  expect(second.now()).toEqual([null, '', 7])
  second.asking.state.content = '怎么办'
  second.leave()

  const third = await openScreen()
  expect(third.now()).toEqual([null, '怎么办', 7])
  // The composer is emptied first because leftover text would be appended to the draft that is
  // stored for conversation 3.
  third.asking.state.content = ''
  await third.open(3)
  expect(third.now()).toEqual([3, '还有呢', 'SH03'])
})

test('a draft is carried over to the next conversation, stored there, and cleared once it is sent', async () => {
  store.aiTask = TASK
  const screen = await openScreen()
  screen.asking.state.content = '怎么办'
  await screen.open(3)
  expect(screen.now()).toEqual([3, '怎么办', ''])
  // The text came from a new conversation, which has no ID to store it under. Conversation 3 has
  // therefore become its owner and gives it back on reopening.
  void screen.begin()
  expect(screen.now()).toEqual([null, '', ''])
  await screen.open(3)
  expect(screen.now()).toEqual([3, '怎么办', ''])

  await screen.open(3)
  screen.asking.state.content = '还有呢'
  await screen.open(4)
  // The text is shown in 4 but still belongs to 3. Sending empties the composer, which clears the
  // origin, so nothing returns to 3.
  screen.asking.sendInput()
  screen.receive('done')
  await nextTick()
  await screen.open(3)
  expect(screen.now()).toEqual([3, '', ''])
})

test('each conversation keeps its own draft while others are opened, and loses it when deleted', async () => {
  const screen = await openScreen()
  const { state } = screen.asking
  async function openEach(...ids: number[]) {
    const found: string[] = []
    for (const id of ids) {
      await screen.open(id)
      found.push(state.content)
    }
    return found
  }
  await screen.open(3)
  state.content = '甲'
  void screen.begin()
  await screen.open(4)
  state.content = '乙'
  void screen.open(5)
  // Conversation 5 has no draft and shows the previous text without owning it: 乙 goes back to 4
  // when 3 opens, and later 甲 is shown in 5.
  expect(await openEach(3, 4, 5, 3, 5)).toEqual(['甲', '乙', '乙', '甲', '甲'])
  // Editing makes 5 the owner. 甲 left the store when it was carried over, so conversation 3 is
  // empty afterwards.
  state.content = '甲丙'
  void screen.begin()
  expect(await openEach(3, 4, 5)).toEqual(['', '乙', '甲丙'])

  screen.forget(5)
  expect([screen.now(), unsentTexts()]).toEqual([[null, '', ''], ['智能助手里没问完的问题']])
  state.content = '新的'
  // Text from a new conversation can't be stored, so it is added below the draft that is found.
  expect(await openEach(4)).toEqual(['乙\n新的'])
  screen.forget(4)
  expect(unsentTexts()).toEqual([])
})

test('text typed while a conversation loads becomes its draft, even if the screen closes meanwhile', async () => {
  const first = await openScreen()
  // Both rounds leave before conversation 3 has loaded, so the second text is joined to the first:
  // 甲, then 甲 and 乙 on two lines.
  for (const text of ['甲', '乙']) {
    void first.open(3)
    first.asking.state.content = text
    void first.begin()
  }
  void first.open(4)
  first.asking.state.content = '丙'
  // The latest draft already names conversation 4, because the chosen conversation counts even
  // before it has loaded.
  first.leave()
  store.aiTask = TASK
  const second = await openScreen()
  await second.open(3)
  expect(second.now()).toEqual([3, '甲\n乙', ''])
  await second.open(4)
  expect(second.now()).toEqual([4, '丙', ''])
})

test('a draft in a new conversation stays if the user declines to discard it', async () => {
  const screen = await openScreen()
  void screen.begin()
  screen.asking.state.content = '还有呢'
  // A new conversation has no ID to store the text under, so beginning again would lose it and
  // needs the user's consent.
  await screen.begin()
  expect(screen.now()).toEqual([null, '还有呢', ''])
})

test.each<[string, () => unknown, number | null]>([
  ['a link to a conversation', () => (store.aiConversationId = 3), 3],
  ['a question', () => (assistantBridge.pendingQuestion = '利润'), null],
  ['a task', () => (store.aiTask = TASK), null],
  ['a link to a product', () => (store.aiLink = parseAiDeepLinkParams('?object=餐盒')), null],
])(
  'a draft for a new conversation stays in the composer when %s arrives',
  async (_, arrive, id) => {
    const first = await openScreen()
    void first.begin()
    first.subject.setCompany('SH03')
    first.asking.state.content = '还有呢'
    first.leave()
    arrive()
    const second = await openScreen()
    expect(second.now().slice(0, 2)).toEqual([id, '还有呢'])
    // The arrival replaces the subject but not the text.
    expect(second.subject.state.company).toBe('')
  },
)

test.each([
  ['refused', undefined, [null, '还有呢\n利润', '']],
  ['stored', { id: 8, title: '', updatedAt: '' }, [8, '还有呢', '']],
])(
  'a first question that was %s after the screen had closed is not lost',
  async (_, begun, now) => {
    const first = await openScreen()
    void first.begin()
    first.asking.send('利润')
    first.asking.state.content = '还有呢'
    first.leave()
    // The draft remembers the text of the question being answered, and the conversation is looked
    // up by it. If none is found, the question goes back below the typed text.
    expect((await openScreen(begun)).now()).toEqual(now)
  },
)

test('a draft is discarded before the next person logs in', async () => {
  const screen = await openScreen()
  screen.asking.state.content = '还有呢'
  // The reset comes while the screen is still open, so closing it afterwards must not bring the
  // text back.
  resetStores()
  screen.leave()
  expect((await openScreen()).now()).toEqual([9, '', ''])
})
