/** Test helpers: a fake service with one person's messages, and reminders that use this service. */
import { vi } from 'vitest'
import { DEFAULT_FOCUS } from '../../core/focus'
import { DEFAULT_LOCAL_BEHAVIOR } from '../../core/local_behavior'
import { parseAct } from '../../shared/popup'
import type { ApiRequest, ApiResult, Me } from '../../shared/records'
import { okResponse } from '../../shared/testing'
import { createPopupVoiceQueue } from '../voice/voice_queue'
import { setUpReminders } from './reminders'

export const MINUTE = 60_000
export const ME: Me = { person_no: 'P1', name: '李敏', roles: [] }

interface Sample {
  readonly id: number
  readonly title: string
  read_at: string | null
  readonly [field: string]: unknown
}

type TestResponse = ApiResult | Promise<ApiResult>

function createService() {
  const messages: Sample[] = []
  const requests: string[] = []
  const unread = () => messages.filter(({ read_at }) => read_at === null)
  const service = {
    messages,
    requests,
    unread,
    reminders: [] as unknown[],
    /** Set by a test to replace responses; where it returns null, the normal response is used. */
    respond: null as ((request: ApiRequest) => TestResponse | null) | null,
    add(fields: Partial<Sample> = {}) {
      const id = fields.id ?? messages.length + 1
      messages.push({ id, title: `提醒 ${id}`, read_at: null, ...fields })
      return id
    },
    read(id: number) {
      for (const message of messages) if (message.id === id) message.read_at = 'now'
    },
    async request(request: ApiRequest): Promise<ApiResult> {
      const { method, path, params, body } = request
      requests.push(`${method} ${path}${body === undefined ? '' : ` ${JSON.stringify(body)}`}`)
      const other = await service.respond?.(request)
      if (other) return other
      if (path === '/api/hub/inbox') {
        const below = Number(params?.before_id ?? Infinity)
        const listed = params?.unread_only === 'true' ? unread() : messages
        const items = listed.filter(({ id }) => id < below)
        items.sort((a, b) => b.id - a.id)
        return okResponse({ items: items.slice(0, 50), unread_count: unread().length })
      }
      if (path === '/api/plan/reminders') return okResponse({ items: service.reminders })
      service.read(Number(/messages\/(\d+)\/read$/.exec(path)?.[1]))
      return okResponse()
    },
  }
  return service
}

/** The client's reminders, for tests with fake timers. Windows and sounds are only recorded. */
export function createClient() {
  const service = createService()
  const client = {
    service,
    me: ME,
    /** Whether the signed-in person is known. */
    isKnown: true,
    focus: DEFAULT_FOCUS,
    unread: -1,
    /** Makes opening the popup fail. */
    broken: false,
    open: false,
    /** How often the popup was shown. */
    shown: 0,
    /** The content of the open popup, as of its last refresh. */
    popup: null as ReturnType<typeof reminders.popupState>,
    locked: false,
    /** The message ids with which the inbox was opened. */
    opened: [] as (number | null)[],
    /** Sounds: "12:00 7" (time and id) for a reminder, "3 条" for a summary, "beep", "stopped". */
    spoken: [] as string[],
    warnings: [] as string[],

    closeWindow: (): void => undefined,
    ids: () => client.popup?.lines.map(({ id }) => id) ?? [],
    act: (raw: unknown) => reminders.popupAct(parseAct(raw)),
    logIn: () => reminders.follow({ loggedIn: true, me: client.me, loginBusy: false }),
    logOut: () => reminders.follow({ loggedIn: false, me: null, loginBusy: false }),
    pass: (minutes: number) => vi.advanceTimersByTimeAsync(minutes * MINUTE),
    /** Changes the clock without running timers, as when the computer sleeps. */
    sleep: (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE),
  }

  function refreshPopup() {
    if (client.open) client.popup = reminders.popupState()
  }
  /** Ends the sound that is playing. */
  let endSound: () => void = () => undefined
  const queue = createPopupVoiceQueue({
    fetch(job) {
      client.spoken.push(job.kind === 'one' ? `${job.clock} ${job.id}` : `${job.count} 条`)
      return Promise.resolve({ ok: true, bytes: new Uint8Array([1]) })
    },
    play: (_, { kind }) =>
      new Promise((resolve) => {
        if (kind === 'beep') client.spoken.push('beep')
        const timer = setTimeout(() => resolve('ended'), 10_000)
        endSound = () => {
          clearTimeout(timer)
          resolve('stopped')
        }
      }),
    stop() {
      client.spoken.push('stopped')
      endSound()
    },
    prefs: () => ({ enabled: true, volume: 80 }),
    locked: () => false,
    onReason: () => undefined,
    onRecover: () => undefined,
    warn: (text) => client.warnings.push(text),
  })
  const reminders = setUpReminders({
    config: { poll_interval_seconds: 60 },
    session: {
      state: () => ({ loggedIn: true, me: client.me, loginBusy: false }),
      knowsMe: () => client.isKnown,
      ensureMe: () => Promise.resolve(),
      api: service,
    },
    preferences: {
      popupVoice: { queue, name: () => '', locked: () => client.locked },
      quiet: { prefs: () => client.focus },
      local: { prefs: () => DEFAULT_LOCAL_BEHAVIOR },
    },
    windows: {
      showPopup() {
        if (client.broken) throw new Error('no window')
        client.open = true
        client.shown += 1
        // The popup's page loads its content a moment later.
        queueMicrotask(refreshPopup)
      },
      refreshPopup: () => queueMicrotask(refreshPopup),
      closePopup() {
        client.open = false
        client.popup = null
      },
      onPopupClosed: (listener) => void (client.closeWindow = listener),
      sendToChatWindows: () => undefined,
    },
    setTrayUnread: (count) => (client.unread = count),
    openInbox: (focusId) => client.opened.push(focusId),
    warn: (text) => client.warnings.push(text),
  })
  return Object.assign(client, { reminders })
}

export type Client = ReturnType<typeof createClient>
