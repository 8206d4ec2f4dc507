/*
 * Offers three switches that go through the host: starting with the system, closing to the tray,
 * and limiting the hours of speech. The last two belong to one host setting, `local`, and do
 * nothing until it has loaded. Auto-launch has its own host call and is tracked in `state`, with
 * `toggling` blocking a second click while the first is in progress.
 */
import { shallowReactive } from 'vue'
import type { LocalBehavior } from '../../../../core/local_behavior'
import type { Bridge } from '../../../../shared/channels'
import type { LocalState } from '../../../../shared/preferences'
import { createHostSetting } from '../../../base/model_kit/host_setting'
import type { SettingDeps } from '../../../base/model_kit/host_setting'

export interface StartupDeps extends SettingDeps {
  readonly host: Pick<Bridge, 'localGet' | 'localSet' | 'setAutoLaunch'>
}

/** Settings for starting with Windows, closing to the tray, and the hours of popups and speech. */
export function createStartup({ host, ...deps }: StartupDeps) {
  const { readOnly, toast } = deps
  const local = createHostSetting<LocalState, Partial<LocalBehavior>>({
    ...deps,
    read: host.localGet,
    write: host.localSet,
  })
  const state = shallowReactive({ autoLaunch: false, toggling: false })

  async function toggleAutoLaunch() {
    if (readOnly() || state.toggling) return
    const enabled = !state.autoLaunch
    state.toggling = true
    // The host's answer, not the request, becomes the new state. If `true` was requested and
    // `false` comes back, the switch stays off and the comparison below shows the error.
    state.autoLaunch = await host.setAutoLaunch(enabled)
    state.toggling = false
    if (state.autoLaunch !== enabled)
      toast.error('开机自启没设上（开发版不写系统设置，或被系统拦了）')
    else toast.success(enabled ? '已开启开机自启' : '已关闭开机自启')
  }

  async function toggleTray() {
    if (local.state.value === null) return
    const closeToTray = !local.state.value.closeToTray
    // Just the changed field is passed on, which the `Partial` type of the setting allows.
    await local.change(
      { closeToTray },
      closeToTray ? '关窗后最小化到托盘' : '关窗就退出，提醒收不到',
    )
  }

  async function toggleSpeakHours() {
    if (local.state.value === null) return
    const speakHoursEnabled = !local.state.value.speakHoursEnabled
    await local.change(
      { speakHoursEnabled },
      speakHoursEnabled ? '只在 08:00—19:00 播报' : '全天播报',
    )
  }

  return Object.freeze({
    state,
    local: local.state,
    load: local.load,
    toggleAutoLaunch,
    toggleTray,
    toggleSpeakHours,
  })
}

export type Startup = ReturnType<typeof createStartup>
