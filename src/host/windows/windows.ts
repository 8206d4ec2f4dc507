import type { BrowserWindow, WebContents } from 'electron'
import type { SendEvent } from '../../shared/channels'
import { createEmitter } from '../base/emitter'
import { createAiWindowHolder } from './ai_window'
import type { ShowMenu } from './context_menu'
import { createMainWindowHolder } from './main_window'
import type { WindowDeps } from './page_window'
import { createPopupHolder } from './popup_window'

export interface WindowsDeps extends WindowDeps {
  readonly quit: () => void
  readonly showMenu: ShowMenu
}

const isPageOf = (window: BrowserWindow | null, sender: WebContents) =>
  window?.webContents === sender

/** Manages the main window, assistant window and popup, and tells which of them sent a request. */
export function createWindows(deps: WindowsDeps) {
  const chatPageLost = createEmitter<'main' | 'ai'>()
  const ai = createAiWindowHolder({ ...deps, onPageLost: () => chatPageLost.emit('ai') })
  const main = createMainWindowHolder({
    ...deps,
    isAiWindowWritten: ai.isAiWindowWritten,
    onPageLost: () => chatPageLost.emit('main'),
  })
  const popup = createPopupHolder(deps)

  const sendToChatWindows: SendEvent = (event, payload) => {
    main.sendToMain(event, payload)
    ai.sendToAi(event, payload)
  }

  return Object.freeze({
    ...main,
    ...ai,
    ...popup,
    markQuitting() {
      main.markQuitting()
      ai.markAiWindowQuitting()
    },
    sendToChatWindows,
    /** Emits which window's page was reloaded or closed, so that its pending work can end. */
    onChatPageLost: chatPageLost.on,
    isMainSender: (sender: WebContents) => isPageOf(main.getMainWindow(), sender),
    isAiSender: (sender: WebContents) => isPageOf(ai.getAiWindow(), sender),
    isPopupSender: (sender: WebContents) => isPageOf(popup.getPopupWindow(), sender),
  })
}

export type Windows = ReturnType<typeof createWindows>
