/*
 * Registers a stub for each entry of `INVOKE` and calls every one as each of several windows,
 * including ones with a foreign page, without an address or already destroyed. The expected sender
 * comes from a table repeated here, and each window lists the sender kinds it satisfies. A call
 * must then either reach its own stub or be refused with the message for the sender it needs.
 */
import type { IpcMainInvokeEvent, WebContents } from 'electron'
import { expect, test } from 'vitest'
import { INVOKE } from '../shared/channels'
import type { Handlers, Sender } from '../shared/channels'
import { registerHandlers } from './guards'

/** Repeats the senders of the table `INVOKE`, so that a wrong sender there fails the test. */
const ALLOWED_SENDERS: Readonly<Record<keyof typeof INVOKE, Sender>> = {
  api: 'chat',
  authState: 'chat',
  login: 'main',
  cancelLogin: 'main',
  logout: 'main',
  openLink: 'main',
  appInfo: 'main',
  setAutoLaunch: 'main',
  captureWindow: 'main',
  saveFile: 'chat',
  checkUpdate: 'main',
  updatePending: 'main',
  updateInstall: 'main',
  aiAsk: 'main',
  aiStop: 'main',
  aiV2Ask: 'chat',
  aiV2Stop: 'chat',
  aiPopout: 'main',
  aiWindowNote: 'chat',
  aiWindowWritten: 'main',
  aiWindowClose: 'chat',
  workNote: 'main',
  quitAnswer: 'main',
  pollNow: 'main',
  orderUploadSend: 'main',
  popupGet: 'popup',
  popupView: 'popup',
  popupClose: 'popup',
  popupState: 'popup',
  popupAct: 'popup',
  voiceForMessage: 'main',
  voiceSample: 'main',
  voiceQueueDone: 'main',
  popupVoiceGet: 'main',
  popupVoiceSet: 'main',
  popupVoiceAck: 'main',
  quietGet: 'main',
  quietAct: 'main',
  localGet: 'main',
  localSet: 'main',
  settingsReset: 'main',
  pixoraLaunch: 'main',
  pixoraDownload: 'main',
  pixoraInstall: 'main',
  openDefaultApps: 'main',
}

const OWN = 'file:///client/pages/main.html'
/**
 * Stands in for `getURL` of a destroyed window. The test expects the normal refusal, so this error
 * must not reach the caller.
 */
const throwDestroyed = () => {
  throw new Error('Object has been destroyed')
}
/**
 * Only `getURL` and the invented `window` label exist on this object; the label is what the
 * predicates below compare.
 */
const senderOf = (window: string, getURL: () => string) =>
  ({ window, getURL }) as unknown as WebContents

/**
 * `chat` is expected from the main window whatever its address and from the assistant window,
 * while `main` also depends on the page that is loaded.
 */
const SENDERS: readonly {
  who: string
  event: Pick<IpcMainInvokeEvent, 'sender' | 'senderFrame'>
  allowed: readonly Sender[]
}[] = [
  { who: 'main window', ...from('main', OWN), allowed: ['main', 'chat'] },
  {
    who: 'main window from the page server',
    ...from('main', 'http://localhost:5173/main.html'),
    allowed: ['main', 'chat'],
  },
  {
    who: 'main window with a foreign page',
    ...from('main', 'https://oa.lanhe.example/'),
    allowed: ['chat'],
  },
  { who: 'main window without an address', ...from('main', ''), allowed: ['chat'] },
  { who: 'assistant window', ...from('ai', OWN), allowed: ['chat'] },
  { who: 'popup', ...from('popup', OWN), allowed: ['popup'] },
  {
    who: 'destroyed window',
    event: { sender: senderOf('', throwDestroyed), senderFrame: null },
    allowed: [],
  },
]

/**
 * Gives the sender and its frame the same address. As a function declaration it is hoisted, so the
 * table above can already call it.
 */
function from(window: string, url: string) {
  const frame = { url } as IpcMainInvokeEvent['senderFrame']
  return { event: { sender: senderOf(window, () => url), senderFrame: frame } }
}

const REFUSALS: Readonly<Record<Sender, string>> = {
  main: '只有主窗口可以调用',
  chat: '只有主窗口或对话窗口可以调用',
  popup: '只有提醒弹窗可以调用',
}

test('each request is accepted only from the windows that may send it', () => {
  const handlers = new Map<string, (event: unknown) => unknown>()
  // Each stub returns its own key, so a handler registered under the wrong channel shows up as a
  // wrong result.
  const stubs = Object.fromEntries(Object.keys(INVOKE).map((key) => [key, () => key]))
  const is = (window: string) => (sender: WebContents) =>
    'window' in sender && sender.window === window
  registerHandlers(
    { handle: (channel, handler) => void handlers.set(channel, handler as never) },
    { isMainSender: is('main'), isAiSender: is('ai'), isPopupSender: is('popup') },
    stubs as unknown as Handlers,
  )

  for (const [key, { channel }] of Object.entries(INVOKE)) {
    const needed = ALLOWED_SENDERS[key as keyof typeof INVOKE]
    for (const { who, event, allowed } of SENDERS) {
      // If no handler was registered for the channel, the call gives undefined, which fails both
      // expectations below.
      const call = () => handlers.get(channel)?.(event)
      if (allowed.includes(needed)) expect(call(), `${key} from ${who}`).toBe(key)
      else expect(call, `${key} from ${who}`).toThrow(REFUSALS[needed])
    }
  }
})
