/*
 * Keeps the reactive state for reading reminders aloud, drawn from two separate sources: the popup
 * setting, which the host stores for this computer, and the voices, which the voice API keeps for
 * the account. `loadPopup` and `loadVoices` each fill their own part and don't depend on each
 * other's order. While a voice is being saved, `state.selected` runs ahead of `state.current`,
 * which changes only once the service has confirmed the voice. Until the popup setting has loaded,
 * `toggle` does nothing and `tryOut` plays a voice sample.
 */
import { shallowReactive } from 'vue'
import type { Bridge } from '../../../../shared/channels'
import type { PopupVoicePrefs, PopupVoiceState } from '../../../../shared/voice'
import { appFailureText } from '../../../base/requests/status_text'
import { readVoices, savedVoice } from '../../../base/voice/voice_api'
import type { voiceApi } from '../../../base/voice/voice_api'
import { createHostSetting } from './host_setting'
import type { SettingMeans } from './host_setting'

const DEFAULT_VOLUME = 80

export type VoiceChoice =
  | { readonly kind: 'loading' }
  | { readonly kind: 'failed'; readonly text: string }
  | { readonly kind: 'ready'; readonly voices: readonly string[] }

export interface SpeechDeps extends SettingMeans {
  readonly host: Pick<Bridge, 'popupVoiceGet' | 'popupVoiceSet' | 'popupVoiceAck'>
  readonly voices: typeof voiceApi
  readonly hearSample: (voice: string) => Promise<void>
  /** `volume` is 0 to 100. */
  readonly beep: (volume: number) => Promise<void>
}

/** Whether new reminders are read aloud on this computer, and in which voice the account hears them. */
export function createSpeech({ host, voices, hearSample, beep, ...means }: SpeechDeps) {
  const { readOnly, toast } = means
  const popup = createHostSetting<PopupVoiceState, PopupVoicePrefs>({
    ...means,
    read: host.popupVoiceGet,
    write: host.popupVoiceSet,
  })
  // Only the top-level properties are tracked, so `choice` has to be replaced as a whole for the
  // page to notice a change.
  const state = shallowReactive({
    choice: { kind: 'loading' } as VoiceChoice,
    /** The voice that the account has. */
    current: null as string | null,
    /** The voice that the list shows. */
    selected: null as string | null,
    savingVoice: false,
    sampling: false,
    /** Why a reminder could not be read aloud lately. */
    notice: '',
  })

  // A setting that hasn't loaded counts as off here, so callers that must tell the two apart also
  // check for null.
  const isOn = () => popup.state.value?.enabled === true
  const volume = () => popup.state.value?.volume ?? DEFAULT_VOLUME

  /** A notice counts as read once it is on the screen, where it stays. */
  async function loadPopup() {
    await popup.load()
    const notice = popup.state.value?.notice
    if (!notice) return
    state.notice = notice
    await host.popupVoiceAck()
  }

  async function loadVoices() {
    const answer = await voices.voices()
    if (!answer.ok) {
      state.choice = { kind: 'failed', text: appFailureText(answer) }
      return
    }
    const { voices: offered, current } = readVoices(answer.data)
    state.current = current
    // If the account has no voice yet, the first one offered is shown but not saved: with `['a',
    // 'b']`, `selected` becomes `'a'` while `current` stays null.
    state.selected = current ?? offered[0] ?? null
    // An empty list counts as a failure although the request succeeded, so `ready` implies at
    // least one voice.
    state.choice =
      offered.length > 0
        ? { kind: 'ready', voices: offered }
        : { kind: 'failed', text: '暂时没有可选音色' }
  }

  async function toggle() {
    if (popup.state.value === null) return
    const enabled = !isOn()
    await popup.change(
      { enabled, volume: volume() },
      enabled ? '已开启语音提醒' : '已关闭语音提醒，新提醒只响提示音',
    )
  }

  async function saveVoice(voice: string) {
    // Ignoring a second save while one is running also keeps `former` from picking up a voice that
    // isn't confirmed yet.
    if (readOnly() || state.savingVoice) return
    const former = state.current ?? state.selected
    state.selected = voice
    state.savingVoice = true
    const answer = await voices.saveVoice(voice)
    state.savingVoice = false
    // A successful response without a readable voice is handled like a failure: the list goes back
    // to `former`, and only the message differs.
    const saved = answer.ok ? savedVoice(answer.data) : null
    if (saved === null) {
      state.selected = former
      toast.error(answer.ok ? '后台没有返回已保存音色，当前选择已恢复' : appFailureText(answer))
      return
    }
    state.current = saved
    state.selected = saved
    toast.success('音色已保存')
  }

  async function sample() {
    if (readOnly() || state.sampling) return
    const voice = state.selected ?? state.current
    if (voice === null) {
      toast.info('还没有可选音色')
      return
    }
    state.sampling = true
    await hearSample(voice)
    state.sampling = false
  }

  /** Sounds as the next reminder will. */
  async function tryOut() {
    if (readOnly()) return
    // `isOn()` is also false before the setting has loaded; the null check makes that case play a
    // sample instead of a beep.
    if (popup.state.value !== null && !isOn()) await beep(volume())
    else await sample()
  }

  return Object.freeze({
    state,
    popup: popup.state,
    isOn,
    loadPopup,
    loadVoices,
    toggle,
    saveVoice,
    sample,
    tryOut,
  })
}

export type Speech = ReturnType<typeof createSpeech>
