/*
 * Sends events to `listenToHost` through a stubbed bridge to the main process, and checks their
 * effect on the shared store. The stub keeps one listener for each event, which `emit` calls
 * directly, and logs the path of every API request, all of which fail. `authState` stays pending
 * until a test resolves it, so events can arrive before the initial login state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, shallowReactive } from 'vue'
import { EVENTS } from '../../../shared/channels'
import type { EventName } from '../../../shared/channels'
import type { ApiRequest } from '../../../shared/records'
import { resetStores } from '../../base/resets'
import { store } from '../../base/store'
import { useOpenForm } from '../../kit/dialogs/open_forms'
import { syncFrameData, refreshFrame } from './frame_data'
import { listenToHost } from './host_events'

/**
 * A timer fires only after the promise callbacks that are already queued, so chains of awaits that
 * need no timer are done by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

const signedIn = (person_no: string) => ({
  loggedIn: true,
  me: { person_no, roles: [] },
  loginBusy: false,
})

let emit: (event: EventName, payload: unknown) => void
let requests: string[] = []
let resolveAuthState: (state: unknown) => void

beforeEach(() => {
  resetStores()
  // The tests compare these counters with absolute numbers, so each test has to start from 0.
  Object.assign(store, { page: 'plan', navigationVersion: 0, inboxReload: 0, pollTick: 0 })
  store.auth = signedIn('A1')
  const listeners = new Map<EventName, (payload: unknown) => void>()
  emit = (event, payload) => listeners.get(event)?.(payload)
  requests = []
  vi.stubGlobal('mv', {
    on: (event: EventName, listener: (payload: unknown) => void) => listeners.set(event, listener),
    appInfo: () => Promise.resolve({ version: '1.0.0' }),
    authState: () => new Promise((resolve) => (resolveAuthState = resolve)),
    api({ path }: ApiRequest) {
      requests.push(path)
      return Promise.resolve({ ok: false, data: null })
    },
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

test('the initial login state doesn’t overwrite a login event that arrived before it', async () => {
  const started = listenToHost()
  emit(EVENTS.authChanged, signedIn('B2'))
  resolveAuthState(signedIn('A1'))
  await started
  expect(store.auth.me?.person_no).toBe('B2')
  expect(store.info?.version).toBe('1.0.0')
})

test('a login event that doesn’t change the person keeps the existing record object', () => {
  void listenToHost()
  const { me } = store.auth
  emit(EVENTS.authChanged, { ...signedIn('A1'), loginBusy: true })
  expect(store.auth.loginBusy).toBe(true)
  // The same object matters, as `refreshFrame` compares `me` by identity and drops its statuses if
  // it has changed meanwhile.
  expect(store.auth.me).toBe(me)
})

test.each([
  ['reloads', 503, true],
  ['reloads', 0, true],
  ['doesn’t reload', 403, false],
])(
  'the next inbox poll %s the data of menu and top bar if loading them failed with status %d',
  async (_result, status, again) => {
    vi.useFakeTimers()
    // `refreshFrame` loads nothing for a person without a role or for an administrator.
    store.auth = { ...signedIn('A1'), me: { person_no: 'A1', roles: [{ role: 'hq' }] } }
    // Taken from the first stub before it is replaced, so that requests are still logged and the
    // new `api` doesn't call itself.
    const { api } = mv
    vi.stubGlobal('mv', {
      ...mv,
      api: async (request: ApiRequest) => ({ ...(await api(request)), status }),
    })
    void listenToHost()
    const frame = effectScope()
    frame.run(syncFrameData)
    const loading = refreshFrame()
    await vi.advanceTimersByTimeAsync(30_000)
    await loading
    // Forgets the first load, so that the check below sees only a repeated request.
    requests = []
    emit(EVENTS.unread, 1)
    // The watchers of `syncFrameData` don't run at once when the store changes, but in the next
    // flush.
    await nextTick()
    expect(requests.includes('/api/home/today')).toBe(again)
    frame.stop()
    vi.useRealTimers()
  },
)

test('a navigation event opens only known pages, and its malformed parameters are ignored', () => {
  void listenToHost()
  emit(EVENTS.navigate, { page: 'nowhere', focusId: 1 })
  expect(store).toMatchObject({ page: 'plan', navigationVersion: 0 })

  // The id '7' is text, not a number, and the link is malformed, so both become null, while the
  // valid `focusId` is kept.
  emit(EVENTS.navigate, { page: 'inbox', focusId: 31, conversationId: '7', aiLink: { company: 3 } })
  expect(store).toMatchObject({ page: 'inbox', focusId: 31, aiConversationId: null, aiLink: null })

  emit(EVENTS.openFeedback, null)
  expect(store.page).toBe('suggest')
})

test('while a form has input, a navigation event asks first, and an event for the default page is ignored', async () => {
  void listenToHost()
  // Reactive, so that closing the form can be noticed without another event.
  const form = shallowReactive({ open: true })
  const answers = [false, true]
  const leave = vi.fn(() => {
    form.open = answers.shift() !== true
    return Promise.resolve(!form.open)
  })
  const screen = effectScope()
  const isOpen = () => form.open
  screen.run(() => useOpenForm({ isOpen, isUnsaved: isOpen, isSaving: () => false, leave }))
  const pages: string[] = []
  for (const page of ['plan', 'inbox', 'inbox']) {
    store.page = 'tasks'
    emit(EVENTS.navigate, { page })
    // The repeated event must not ask again: `leave` runs once in each of the two inbox rounds,
    // and not at all for 'plan', the default page.
    emit(EVENTS.navigate, { page })
    await settled()
    pages.push(store.page)
  }
  expect(pages).toEqual(['tasks', 'tasks', 'inbox'])
  expect(leave).toHaveBeenCalledTimes(2)

  // If the person keeps the form, the page opens once the form is closed.
  form.open = true
  // The list of answers is used up, so `shift()` gives undefined and `leave` would keep the form
  // open.
  emit(EVENTS.navigate, { page: 'team' })
  await settled()
  expect(store.page).toBe('inbox')
  form.open = false
  await settled()
  expect(store.page).toBe('team')
  screen.stop()
})

test('while logged in, each inbox poll updates the unread count and checks for newer data', async () => {
  void listenToHost()
  for (const unread of [3, 3, 5]) emit(EVENTS.unread, unread)
  // The first 3 and the 5 change the count, but the repeated 3 doesn't, so `inboxReload` is 2.
  expect(store).toMatchObject({ unread: 5, inboxReload: 2 })
  // Unlike `inboxReload`, this rises for all three events, even with an unchanged count. It may
  // rise only after a response, so the test retries until it is 3.
  await expect.poll(() => store.pollTick).toBe(3)
  expect(requests).toContain('/api/auth/visibility')

  requests = []
  store.auth = { loggedIn: false, me: null, loginBusy: false }
  emit(EVENTS.unread, 0)
  expect(requests).toEqual([])
})
