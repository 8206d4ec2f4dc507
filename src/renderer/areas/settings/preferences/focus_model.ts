/*
 * Lets the user start and stop the focus mode, and decide whether urgent reminders get through it.
 * The picked choice stays in `state` until a start sends it, while the mode itself is held by the
 * host setting, which reads and writes it through the bridge.
 */
import { shallowReactive } from 'vue'
import { FOCUS_CHOICES } from '../../../../core/focus'
import type { FocusAct, FocusChoice, FocusState } from '../../../../core/focus'
import type { Bridge } from '../../../../shared/channels'
import { createHostSetting } from '../../../base/model_kit/host_setting'
import type { SettingDeps } from '../../../base/model_kit/host_setting'

export interface FocusDeps extends SettingDeps {
  readonly host: Pick<Bridge, 'quietGet' | 'quietAct'>
}

/**
 * The focus mode (专注模式), in which only urgent reminders pop up and speak, or none at all. The tray
 * menu can start and stop it, too.
 */
export function createFocus({ host, ...deps }: FocusDeps) {
  const focus = createHostSetting<FocusState, FocusAct>({
    ...deps,
    read: host.quietGet,
    write: host.quietAct,
  })
  const state = shallowReactive({ choice: '60' as FocusChoice })

  async function toggle() {
    // While the mode is unknown, there is no telling whether to start or stop, so nothing is sent.
    if (focus.state.value === null) return
    if (focus.state.value.active)
      await focus.change({ action: 'stop' }, '已结束专注模式，新提醒会照常弹窗和朗读')
    else await focus.change({ action: 'start', choice: state.choice }, '已开启专注模式')
  }

  async function togglePierce() {
    if (focus.state.value === null) return
    // Computed once, so that the request and the message agree.
    const on = !focus.state.value.urgentPierce
    await focus.change(
      { action: 'pierce', on },
      on ? '专注期间紧急提醒会照常弹窗和朗读' : '专注期间紧急提醒也不弹窗、不朗读',
    )
  }

  function choose(key: unknown) {
    // An unknown key leaves the earlier choice in place. A new choice takes effect at the next
    // start.
    const choice = FOCUS_CHOICES.find((each) => each.key === key)
    if (choice) state.choice = choice.key
  }

  return Object.freeze({
    state,
    focus: focus.state,
    load: focus.load,
    toggle,
    togglePierce,
    choose,
  })
}

export type Focus = ReturnType<typeof createFocus>
