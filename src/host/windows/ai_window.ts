/*
 * Keeps the assistant's window and decides whether it may close. A request to show it reuses the
 * living window or creates a new one. The page reports its title and whether it has unsent text.
 * While it has some, a close is cancelled and the page is told, and `closeAiWindow` then closes
 * the window for good.
 */
import { EVENTS } from '../../shared/channels'
import type { SendEvent } from '../../shared/channels'
import { addContextMenu } from './context_menu'
import type { ShowMenu } from './context_menu'
import { createPageWindow, reportVisibility } from './page_window'
import type { PageWindow, WindowDeps } from './page_window'
import { AI_SIZE } from './window_bounds'

const AI_TITLE = 'AI经营助手'
/**
 * For example, '库存' gives 'AI经营助手 · 库存', and an empty title gives the plain name.
 */
const titleFor = (title: string) => (title === '' ? AI_TITLE : `${AI_TITLE} · ${title}`)

export interface AiWindowDeps extends WindowDeps {
  readonly onPageLost: () => void
  readonly showMenu: ShowMenu
}

/** The assistant's separate window. At most one is open at a time. */
export function createAiWindowHolder({ onPageLost, showMenu, ...deps }: AiWindowDeps) {
  let ai: PageWindow | null = null
  const aliveWindow = () => (ai?.alive() ? ai.window : null)
  let quitting = false
  /** Whether the page has reported unsent text. */
  let hasUnsentText = false

  function open(conversationId: number | null, title: string) {
    const area = deps.workArea()
    const opened = createPageWindow(deps, {
      ...AI_SIZE,
      width: Math.min(AI_SIZE.width, area.width),
      height: Math.min(AI_SIZE.height, area.height),
      title: titleFor(title),
      page: 'ai_window',
      onLost: onPageLost,
      repeats: [EVENTS.shown],
      query: { conversation_id: conversationId === null ? '' : String(conversationId) },
    })
    reportVisibility(opened)
    addContextMenu(opened.window, showMenu)
    opened.window.once('ready-to-show', () => opened.window.show())
    opened.window.on('close', (event) => {
      // A crashed page couldn't answer the question, so its window closes at once.
      if (quitting || !hasUnsentText || opened.window.webContents.isCrashed()) return
      event.preventDefault()
      opened.bringToFront()
      opened.send(EVENTS.aiWindowClosing, null)
    })
    opened.window.on('closed', () => {
      // A late event from an earlier window must not clear the reference to its successor.
      if (ai === opened) ai = null
    })
    ai = opened
    // The flag can outlast a window that closed during a crash, and the new page starts without
    // unsent text.
    hasUnsentText = false
  }

  const sendToAi: SendEvent = (event, payload) => ai?.send(event, payload)

  return Object.freeze({
    getAiWindow: aliveWindow,
    sendToAi,

    /** Opens the window, or shows the conversation in the open one. */
    showAiWindow({ conversationId, title }: { conversationId: number | null; title: string }) {
      if (ai?.alive()) {
        ai.bringToFront()
        // The title isn't applied here. An open window gets its new one through `noteAiWindow`.
        ai.send(EVENTS.aiV2Open, { conversationId })
      } else {
        open(conversationId, title)
      }
      return true
    },
    noteAiWindow(title: string, written: boolean) {
      hasUnsentText = written
      aliveWindow()?.setTitle(titleFor(title))
    },
    // Checks the window too, as a flag left by a closed one would make quitting ask for no reason.
    isAiWindowWritten: () => aliveWindow() !== null && hasUnsentText,
    closeAiWindow() {
      // Must come before the close, whose handler would otherwise cancel it and ask the page
      // again.
      hasUnsentText = false
      aliveWindow()?.close()
    },
    /** From now on the window closes without asking about unsent text. */
    markAiWindowQuitting: () => void (quitting = true),
  })
}
