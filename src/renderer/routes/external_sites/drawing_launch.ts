import { shallowReactive } from 'vue'
import { systemTimers } from '../../../core/tools/timers'
import type { Timers } from '../../../core/tools/timers'
import { createTurn } from '../../../core/tools/turn'
import type {
  PixoraDownload,
  PixoraInstall,
  PixoraLaunch,
  PixoraProgress,
} from '../../../shared/drawing'
import { registerReset } from '../../base/resets'
import { store } from '../../base/store'
import { toast } from '../../base/toasts'
import type { ShowToast } from '../../base/toasts'
import { hasUnsavedForms } from '../../kit/dialogs/open_forms'
import { tdRoute } from '../routing'
import { ENTRY_TEXT, launchView } from './pixora_texts'
import type { LaunchNotice } from './pixora_texts'

/** The current step of installing or starting the drawing application, which the dialog shows. */
export type LaunchStep =
  | { readonly kind: 'none' }
  | { readonly kind: 'notice'; readonly notice: LaunchNotice }
  | { readonly kind: 'downloading'; readonly progress: PixoraProgress | null }
  | { readonly kind: 'ready'; readonly version: string }
  | { readonly kind: 'installing' }
  | { readonly kind: 'failed'; readonly text: string }

const NONE: LaunchStep = { kind: 'none' }
/** How long the button stays disabled while the application opens. */
const BUSY_MS = 15_000

const BROKEN = { status: 'failed', message: ENTRY_TEXT.broken } as const
const NOT_OPENED = { status: 'failed', reason: 'blocked' } as const

export interface DrawingLaunchDeps {
  readonly launch: () => Promise<PixoraLaunch>
  readonly download: () => Promise<PixoraDownload>
  readonly install: () => Promise<PixoraInstall>
  readonly toast: ShowToast
  readonly timers: Timers
  /**
   * Remembers the current screen. The start can take seconds; the returned function then tells
   * whether a dialog may open: the user hasn't opened another screen, and no form has unsaved input.
   */
  readonly rememberScreen: () => () => boolean
}

/** Starts the drawing application, and downloads and installs it if it is missing. */
export function createDrawingLaunch({ toast, timers, rememberScreen, ...host }: DrawingLaunchDeps) {
  const state = shallowReactive({
    step: NONE,
    /** The dialog is closed while its step continues. The next call of `start` reopens it. */
    isMinimized: false,
    /** The application is being started, and the button is disabled. */
    isBusy: false,
  })
  const turn = createTurn()
  let timer: unknown = null
  let isStarting = false
  let mayInterrupt = rememberScreen()

  const show = (step: LaunchStep) => void Object.assign(state, { step, isMinimized: false })

  function setBusy(ms: number) {
    timers.clearTimeout(timer)
    state.isBusy = ms > 0
    if (ms > 0) timer = timers.setTimeout(() => (state.isBusy = false), ms)
  }

  /** Begins a new operation. The result of the previous one will be ignored. */
  function begin() {
    isStarting = false
    setBusy(0)
    return turn.next()
  }

  function showResult(result: PixoraLaunch, mayOpen = true) {
    const { toast: text, notice } = launchView(result)
    setBusy(result.status === 'started' ? BUSY_MS : 0)
    if (text !== null) toast(text, result.status === 'not_logged_in' ? 'warning' : 'info')
    const isDeferred = notice !== null && !mayOpen
    if (isDeferred) toast.warning(ENTRY_TEXT.noticeAside(notice.title))
    show(notice === null || isDeferred ? NONE : { kind: 'notice', notice })
  }

  /** Shows why a download or installation failed: in the dialog, or in a toast if it was closed. */
  function showFailure(text: string) {
    if (state.isMinimized) toast.error(text)
    show(state.isMinimized ? NONE : { kind: 'failed', text })
  }

  async function launch() {
    const mine = begin()
    isStarting = true
    state.isBusy = true
    const result = await host.launch().catch(() => NOT_OPENED)
    if (!turn.isCurrent(mine)) return
    isStarting = false
    showResult(result, mayInterrupt())
  }

  async function download() {
    const mine = begin()
    show({ kind: 'downloading', progress: null })
    const result = await host.download().catch(() => BROKEN)
    if (!turn.isCurrent(mine)) return
    const { isMinimized } = state
    if (result.status === 'ready') {
      show({ kind: 'ready', version: result.version })
      // If the dialog was closed, a toast reports the result instead.
      state.isMinimized = isMinimized
      if (isMinimized) toast.success(ENTRY_TEXT.readyAside)
      return
    }
    showFailure(result.status === 'busy' ? ENTRY_TEXT.downloadBusy : result.message)
  }

  async function install() {
    const mine = begin()
    show({ kind: 'installing' })
    const result = await host.install().catch(() => BROKEN)
    if (!turn.isCurrent(mine)) return
    const { isMinimized } = state
    if (result.status === 'failed') showFailure(result.message)
    else if (result.status === 'launch_failed')
      showResult({ ...result, status: 'failed' }, !isMinimized)
    else showResult(result, !isMinimized)
  }

  return Object.freeze({
    state: state as Readonly<typeof state>,
    isOpen: () => state.step !== NONE && !state.isMinimized,

    /**
     * Starts the application. Reopens the dialog instead if a download or installation is running
     * or a downloaded package is ready. Does nothing if the application is already being started.
     */
    async start(): Promise<void> {
      mayInterrupt = rememberScreen()
      if (['downloading', 'ready', 'installing'].includes(state.step.kind))
        state.isMinimized = false
      else if (!isStarting) await launch()
    },
    download,
    install,

    /** Closes the dialog. A running step continues, and a downloaded package is kept. */
    close() {
      if (state.step.kind === 'notice' || state.step.kind === 'failed') show(NONE)
      else state.isMinimized = true
    },

    noteProgress(progress: PixoraProgress) {
      if (state.step.kind === 'downloading') state.step = { kind: 'downloading', progress }
    },

    /** Clears the state for the next person. */
    reset() {
      begin()
      show(NONE)
    },
  })
}

export const drawingLaunch = createDrawingLaunch({
  launch: () => mv.pixoraLaunch(),
  download: () => mv.pixoraDownload(),
  install: () => mv.pixoraInstall(),
  toast,
  timers: systemTimers,
  rememberScreen() {
    const { column, tab } = tdRoute
    const isSameScreen = () => tdRoute.column === column && tdRoute.tab === tab
    // After a hidden start, the client itself opens the home page when the window is shown.
    return () => (!store.pageChosen || isSameScreen()) && !hasUnsavedForms()
  },
})
registerReset(drawingLaunch.reset)
