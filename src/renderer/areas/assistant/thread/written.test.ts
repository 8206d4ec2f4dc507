/*
 * Checks that a half-written question survives leaving the screen and moving between
 * conversations. Each screen is `useArrivals` run in its own effect scope, and stopping the scope
 * stands for leaving. The written words live in module state that outlasts the scopes, so the
 * stores are reset after each test.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { useArrivals } from './arrivals'
import { openThread, settled } from './testing'

afterEach(resetStores)

const TASK = { todoId: 7, title: '补货', shopCode: null }

/** The assistant's screen, once more each time that somebody comes back to it. */
async function openScreen() {
  const thread = openThread('hq')
  const { conversation, asking, subject } = thread
  const list = { all: [], rows: { load: () => Promise.resolve(true) } }
  // A screen with nothing to restore opens this conversation, hence the 9 in the expectations.
  const newest = () => Promise.resolve({ id: 9, title: '', updatedAt: '' })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const screen = scope.run(() =>
    useArrivals({ ...thread, list: { ...list, newest }, mayAskAboutTasks: () => true }),
  )
  if (!screen) throw new Error('no screen')
  await settled()
  return {
    ...thread,
    ...screen,
    leave: () => scope.stop(),
    /** The conversation, the box, and what the next question is about. */
    now: () => [
      conversation.state.id,
      asking.state.content,
      subject.state.task?.todoId ?? subject.state.company,
    ],
  }
}

test('a half-written question comes back in its conversation, with what it is about', async () => {
  const first = await openScreen()
  expect(first.now()).toEqual([9, '', ''])
  await first.open(3)
  first.subject.setCompany('SH03')
  first.asking.state.content = '还有呢'
  first.leave()

  const second = await openScreen()
  expect(second.now()).toEqual([3, '还有呢', 'SH03'])
  // A task arriving while the screen is open starts a new conversation. The words written in
  // conversation 3 stay behind there.
  store.aiTask = TASK
  await settled()
  expect(second.now()).toEqual([null, '', 7])
  second.asking.state.content = '怎么办'
  second.leave()

  const third = await openScreen()
  expect(third.now()).toEqual([null, '怎么办', 7])
  // The box has to be empty here: other words in it would keep the ones waiting in conversation 3
  // from being put back.
  third.asking.state.content = ''
  await third.open(3)
  expect(third.now()).toEqual([3, '还有呢', 'SH03'])
})

test('words go along to another conversation, wait there while a new one begins, and are gone once asked', async () => {
  store.aiTask = TASK
  const screen = await openScreen()
  screen.asking.state.content = '怎么办'
  await screen.open(3)
  // The words came along, but the task did not.
  expect(screen.now()).toEqual([3, '怎么办', ''])
  screen.begin()
  expect(screen.now()).toEqual([null, '', ''])
  await screen.open(3)
  expect(screen.now()).toEqual([3, '怎么办', ''])

  await screen.open(3)
  screen.asking.state.content = '还有呢'
  await screen.open(4)
  screen.asking.sendInput()
  screen.hear('done')
  // The watcher that drops waiting words once they are asked runs on the next flush. Asking '还有呢'
  // in conversation 4 also removes the copy waiting in 3.
  await nextTick()
  await screen.open(3)
  expect(screen.now()).toEqual([3, '', ''])
})

test('the next person finds nothing', async () => {
  const screen = await openScreen()
  screen.asking.state.content = '还有呢'
  // The reset comes while the screen is still open, so leaving afterwards must not bring the words
  // back.
  resetStores()
  screen.leave()
  expect((await openScreen()).now()).toEqual([9, '', ''])
})
