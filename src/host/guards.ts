import type { IpcMain, IpcMainInvokeEvent } from 'electron'
import { INVOKE } from '../shared/channels'
import type { Handlers, Sender } from '../shared/channels'
import { isLocalPageUrl } from './windows/own_pages'
import type { Windows } from './windows/windows'

export type Senders = Pick<Windows, 'isMainSender' | 'isAiSender' | 'isPopupSender'>

const REFUSALS: Readonly<Record<Sender, string>> = {
  main: '只有主窗口可以调用',
  chat: '只有主窗口或对话窗口可以调用',
  popup: '只有提醒弹窗可以调用',
}

/** URL of the page that sent the request. Empty if the page is destroyed: Electron throws then. */
function addressOf({ sender, senderFrame }: IpcMainInvokeEvent): string {
  try {
    return senderFrame?.url ?? sender.getURL()
  } catch {
    return ''
  }
}

/**
 * Whether the window may send the request. Only `main` also checks the page's address, as a second
 * barrier: `harden` already keeps foreign pages out of all windows.
 */
function accepts(from: Sender, event: IpcMainInvokeEvent, senders: Senders): boolean {
  const { sender } = event
  switch (from) {
    case 'main':
      return senders.isMainSender(sender) && isLocalPageUrl(addressOf(event))
    case 'chat':
      return senders.isMainSender(sender) || senders.isAiSender(sender)
    case 'popup':
      return senders.isPopupSender(sender)
  }
}

/** Registers the handlers of all requests. Each refuses windows that may not send its request. */
export function registerHandlers(
  ipc: Pick<IpcMain, 'handle'>,
  senders: Senders,
  handlers: Handlers,
) {
  for (const [key, { channel, from, read }] of Object.entries(INVOKE)) {
    const handler = handlers[key as keyof Handlers] as (...args: unknown[]) => unknown
    ipc.handle(channel, (event, ...raw: unknown[]) => {
      if (!accepts(from, event, senders)) throw new Error(REFUSALS[from])
      return handler(...read(...raw))
    })
  }
}
