/**
 * The channel tables: all requests that a page can send (`INVOKE`) and all events that it can
 * receive (`EVENTS`). The types of the bridge and of the host's handlers are derived from them.
 *
 * To add a request: one entry here, its handler in `host/request_handlers.ts`, one line in the
 * table of `host/guards.test.ts`.
 */
import type { AiEvent, AiV2Event } from '../core/ai_events'
import { parseFocusAct } from '../core/focus'
import type { FocusAct, FocusState } from '../core/focus'
import type { LocalBehavior } from '../core/local_behavior'
import { isObj, isOneOf, str, wholeNumber } from '../core/tools/readers'
import { parseAiV2AskInput } from './ai_question'
import type { AiAskReply, AiV2AskInput } from './ai_question'
import { parseAiAskInput } from './ai_v1_question'
import type { AiAskInput } from './ai_v1_question'
import type { PixoraDownload, PixoraInstall, PixoraLaunch, PixoraProgress } from './drawing'
import type { OrderSendInput } from './order_upload'
import { parseAct } from './popup'
import type { PopupAct, PopupReply, PopupView } from './popup'
import type { DefaultAppsReply, LocalState, SettingsResetResult } from './preferences'
import { METHODS } from './records'
import type {
  ApiRequest,
  ApiResult,
  AppInfo,
  AuthState,
  Capture,
  LinkAction,
  LoginResult,
  NavPayload,
  SavedFile,
  UpdateReply,
} from './records'
import { parseVoicePrefs } from './voice'
import type {
  PlayOutcome,
  PopupVoicePrefs,
  PopupVoiceState,
  VoiceDecision,
  VoicePlay,
} from './voice'

/**
 * The windows that may send a request. `main`: the main window. `chat`: the main window and the
 * assistant's separate window. `popup`: the reminder popup.
 */
export type Sender = 'main' | 'chat' | 'popup'

export interface RequestEntry<Call extends (...args: never[]) => unknown, Args extends unknown[]> {
  readonly channel: string
  readonly from: Sender
  /**
   * Converts the page's arguments. Most invalid ones become null; some are passed on unchanged, and
   * the handler checks them.
   */
  readonly read: (...raw: unknown[]) => Args
  /** The signature for pages. Exists as a type only. */
  readonly call?: Call
}

/** Usage: `request<(id: number) => Reply>()(channel, from, read)` */
const request =
  <Call extends (...args: never[]) => unknown>() =>
  <Args extends unknown[]>(
    channel: string,
    from: Sender,
    read: (...raw: unknown[]) => Args,
  ): RequestEntry<Call, Args> =>
    Object.freeze({ channel, from, read })

const nothing = (): [] => []

const isMethod = isOneOf(METHODS)

const apiRequestOf = (value: unknown): ApiRequest | null =>
  isObj(value) && isMethod(value.method) && typeof value.path === 'string'
    ? (value as unknown as ApiRequest)
    : null

/**
 * No page uses `captureWindow`, `aiAsk`, `aiStop`, `popupGet`, `popupView`, `popupClose` and
 * `openDefaultApps` yet.
 */
export const INVOKE = Object.freeze({
  api: request<(request: ApiRequest) => ApiResult>()('api:request', 'chat', (raw) => [
    apiRequestOf(raw),
  ]),
  authState: request<() => AuthState>()('auth:state', 'chat', nothing),
  login: request<() => LoginResult>()('auth:login', 'main', nothing),
  cancelLogin: request<() => void>()('auth:cancel', 'main', nothing),
  logout: request<() => void>()('auth:logout', 'main', nothing),
  openLink: request<(raw: string) => LinkAction>()('link:open', 'main', (raw) => [raw]),
  appInfo: request<() => AppInfo>()('app:info', 'main', nothing),
  setAutoLaunch: request<(on: boolean) => boolean>()('app:auto-launch', 'main', (on) => [
    on === true,
  ]),
  captureWindow: request<() => Capture>()('app:capture', 'main', nothing),
  saveFile: request<(name: string, bytes: Uint8Array) => SavedFile>()(
    'file:save',
    'chat',
    (name, bytes): [string, Uint8Array | null] => [
      str(name) ?? '',
      bytes instanceof Uint8Array ? bytes : null,
    ],
  ),
  checkUpdate: request<() => UpdateReply>()('update:check', 'main', nothing),
  updatePending: request<() => string | null>()('update:pending', 'main', nothing),
  updateInstall: request<() => UpdateReply>()('update:install', 'main', nothing),
  pollNow: request<() => void>()('inbox:poll-now', 'main', nothing),
  /** The file is checked by the handler, which reports why it is refused. */
  orderUploadSend: request<(file: OrderSendInput) => ApiResult>()(
    'orderupload:send',
    'main',
    (raw) => [raw],
  ),
  popupGet: request<() => PopupView | null>()('popup:get', 'popup', nothing),
  popupView: request<(id: number) => void>()('popup:view', 'popup', (id) => [wholeNumber(id)]),
  popupClose: request<() => void>()('popup:close', 'popup', nothing),
  popupState: request<() => PopupView | null>()('popup:state', 'popup', nothing),
  popupAct: request<(act: PopupAct) => PopupReply>()('popup:act', 'popup', (raw) => [
    parseAct(raw),
  ]),
  aiAsk: request<(question: AiAskInput) => AiAskReply>()('ai:ask', 'main', (raw) => [
    parseAiAskInput(raw),
  ]),
  aiStop: request<(requestId: string) => boolean>()('ai:stop', 'main', (id) => [str(id)]),
  aiV2Ask: request<(question: AiV2AskInput) => AiAskReply>()('ai:v2-ask', 'chat', (raw) => [
    parseAiV2AskInput(raw),
  ]),
  aiV2Stop: request<(requestId: string) => boolean>()('ai:v2-stop', 'chat', (id) => [str(id)]),
  aiPopout: request<(conversation: { conversationId: number | null; title?: string }) => boolean>()(
    'ai:popout',
    'main',
    (raw) => [popoutOf(raw)],
  ),
  /** Reports the assistant window's conversation title, and whether the window has unsent text. */
  aiWindowNote: request<(title: string, hasUnsentText: boolean) => void>()(
    'ai:window-note',
    'chat',
    (title, hasUnsentText): [string, boolean] => [titleOf(title), hasUnsentText === true],
  ),
  /**
   * Whether the assistant's own window has unsent text, which logging out in the main window would
   * discard.
   */
  aiWindowWritten: request<() => boolean>()('ai:window-written', 'main', nothing),
  /** Closes the assistant's own window, after the person has agreed to discard unsent text. */
  aiWindowClose: request<() => void>()('ai:window-close', 'chat', nothing),
  /** Reports whether the main window has work running that quitting would interrupt. */
  workNote: request<(isUnderWay: boolean) => void>()('work:note', 'main', (isUnderWay) => [
    isUnderWay === true,
  ]),
  /**
   * Replies to the event `quitAsk`. The page first sends false, to show that it responds, and then
   * the person's answer: true to quit.
   */
  quitAnswer: request<(mayQuit: boolean) => void>()('quit:answer', 'main', (mayQuit) => [
    mayQuit === true,
  ]),

  voiceForMessage: request<(id: number) => VoiceDecision>()('voice:message', 'main', (id) => [
    wholeNumber(id),
  ]),
  voiceSample: request<(voice: string) => VoiceDecision>()('voice:sample', 'main', (voice) => [
    voice,
  ]),
  voiceQueueDone: request<(seq: number, outcome: PlayOutcome) => void>()(
    'voice:queue-done',
    'main',
    (seq, outcome) => [seq, outcome],
  ),
  popupVoiceGet: request<() => PopupVoiceState>()('popup-voice:get', 'main', nothing),
  popupVoiceSet: request<(prefs: PopupVoicePrefs) => PopupVoiceState | null>()(
    'popup-voice:set',
    'main',
    (prefs) => [parseVoicePrefs(prefs)],
  ),
  popupVoiceAck: request<() => void>()('popup-voice:ack', 'main', nothing),
  quietGet: request<() => FocusState>()('quiet:get', 'main', nothing),
  quietAct: request<(act: FocusAct) => FocusState | null>()('quiet:act', 'main', (act) => [
    parseFocusAct(act),
  ]),
  localGet: request<() => LocalState>()('local:get', 'main', nothing),
  localSet: request<(change: Partial<LocalBehavior>) => LocalState | null>()(
    'local:set',
    'main',
    (change) => [change],
  ),
  settingsReset: request<() => SettingsResetResult>()('settings:reset', 'main', nothing),
  pixoraLaunch: request<() => PixoraLaunch>()('pixora:launch', 'main', nothing),
  pixoraDownload: request<() => PixoraDownload>()('pixora:download', 'main', nothing),
  pixoraInstall: request<() => PixoraInstall>()('pixora:install', 'main', nothing),
  openDefaultApps: request<() => DefaultAppsReply>()('system:default-apps', 'main', nothing),
})

const titleOf = (raw: unknown) => (str(raw) ?? '').slice(0, 60)

function popoutOf(raw: unknown) {
  if (!isObj(raw) || !('conversationId' in raw)) return null
  const conversationId = raw.conversationId === null ? null : wholeNumber(raw.conversationId)
  if (raw.conversationId !== null && (conversationId === null || conversationId < 1)) return null
  return { conversationId, title: titleOf(raw.title) }
}

/** The payload of each event that the host sends to pages. */
export interface EventPayloads {
  'nav:page': NavPayload
  'feedback:open': null
  'voice:queue-play': VoicePlay
  'voice:queue-stop': Pick<VoicePlay, 'seq'>
  'popup-voice:notice': null
  'inbox:unread': number
  'auth:changed': AuthState
  'popup:update': null
  'ai:event': AiEvent
  'ai:v2-event': AiV2Event
  'ai:v2-open': { readonly conversationId: number | null }
  'ai:window-closing': null
  'quit:ask': null
  'quiet:changed': null
  'pixora:open': null
  'pixora:progress': PixoraProgress
  'window:shown': boolean
}
export type EventName = keyof EventPayloads

export const EVENTS = Object.freeze({
  navigate: 'nav:page',
  openFeedback: 'feedback:open',
  voiceQueuePlay: 'voice:queue-play',
  voiceQueueStop: 'voice:queue-stop',
  popupVoiceNotice: 'popup-voice:notice',
  unread: 'inbox:unread',
  authChanged: 'auth:changed',
  popupUpdate: 'popup:update',
  aiEvent: 'ai:event',
  aiV2Event: 'ai:v2-event',
  aiV2Open: 'ai:v2-open',
  /** The person is closing the assistant's own window, which has unsent text. */
  aiWindowClosing: 'ai:window-closing',
  /** The person is quitting the client while the main window has work running. */
  quitAsk: 'quit:ask',
  quietChanged: 'quiet:changed',
  pixoraOpen: 'pixora:open',
  pixoraProgress: 'pixora:progress',
  shown: 'window:shown',
} as const satisfies Record<string, EventName>)

/** Sends an event to the page of one or more windows. */
export type SendEvent = <Name extends EventName>(event: Name, payload: EventPayloads[Name]) => void

type Requests = typeof INVOKE
type CallOf<Key extends keyof Requests> = NonNullable<Requests[Key]['call']>

/** The host's side: one handler for each request, which gets the converted arguments. */
export type Handlers = {
  readonly [Key in keyof Requests]: (
    ...args: ReturnType<Requests[Key]['read']>
  ) => ReturnType<CallOf<Key>> | Promise<ReturnType<CallOf<Key>>>
}

/** The page's side: the object `mv`. */
export type Bridge = {
  readonly [Key in keyof Requests]: (
    ...args: Parameters<CallOf<Key>>
  ) => Promise<ReturnType<CallOf<Key>>>
} & {
  /** Subscribes to an event and returns a function that unsubscribes. An unknown event throws. */
  readonly on: <Name extends EventName>(
    event: Name,
    listener: (payload: EventPayloads[Name]) => void,
  ) => () => void
}
