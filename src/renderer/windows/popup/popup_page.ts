import { reactive, watch } from 'vue'
import { brandTitle } from '../../../core/brand'
import { DEFAULT_TONE, POPUP_TITLE } from '../../../core/priority_tone'
import type { Timers } from '../../../core/tools/timers'
import { createTurn } from '../../../core/tools/turn'
import type { Bridge } from '../../../shared/channels'
import type { PopupAct, PopupLine, PopupView } from '../../../shared/popup'
import { createAutoHide } from './popup_auto_hide'

/** How long a reminder is marked as new (刚刚). */
const FRESH_MS = 60_000

export interface PopupPageDeps {
  readonly requests: Pick<Bridge, 'popupState' | 'popupAct'>
  readonly timers: Timers
  readonly now: () => number
}

export const brandOf = (view: PopupView | null) => view?.brand ?? brandTitle(null)

export const barTitle = (view: PopupView | null) =>
  view?.urgent ? '紧急提醒' : POPUP_TITLE[view?.tone ?? DEFAULT_TONE]

/**
 * The model of the reminder popup: loads the reminders, sends what the user chooses, and hides the
 * popup after a timeout.
 */
export function createPopupPage({ requests, timers, now }: PopupPageDeps) {
  const turn = createTurn()
  const state = reactive({
    view: null as PopupView | null,
    /** The person is choosing how long to snooze. */
    choosing: false,
    busy: false,
    error: null as string | null,
    now: now(),
  })
  let aging: unknown = null
  const autoHide = createAutoHide(timers, () => void send({ action: 'autohide' }))

  watch(
    () => state.choosing || state.busy || state.error !== null,
    (held) => autoHide.hold(held),
    { flush: 'sync' },
  )

  const isFresh = ({ at }: Pick<PopupLine, 'at'>) => Math.abs(state.now - at) < FRESH_MS

  /**
   * Updates the current time when a reminder stops being new, as the popup can stay open for days.
   */
  function age() {
    timers.clearTimeout(aging)
    state.now = now()
    const left = state.view?.lines.filter(isFresh).map(({ at }) => at + FRESH_MS - state.now) ?? []
    if (left.length > 0) aging = timers.setTimeout(age, Math.min(...left))
  }

  async function load() {
    const mine = turn.next()
    state.error = null
    const view = await requests.popupState()
    if (!turn.isCurrent(mine)) return
    state.view = view
    age()
    if (view === null) autoHide.stop()
    else autoHide.reset(view.urgent)
  }

  async function send(act: PopupAct) {
    state.busy = true
    state.error = null
    try {
      const { ok, message } = await requests.popupAct(act)
      if (ok) state.choosing = false
      else state.error = message
    } catch {
      state.error = '没有办成，请在消息中心处理'
    } finally {
      state.busy = false
    }
  }

  return Object.freeze({
    state,
    isFresh,
    load,
    send,
    hover: autoHide.hover,
    stop() {
      autoHide.stop()
      timers.clearTimeout(aging)
    },
  })
}
