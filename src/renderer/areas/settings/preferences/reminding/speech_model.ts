import { computed, reactive } from 'vue'
import type { Bridge } from '../../../../../shared/channels'
import type { PopupVoicePrefs, PopupVoiceState } from '../../../../../shared/voice'
import { createHostSetting } from '../../../../base/model_kit/host_setting'
import type { SettingDeps } from '../../../../base/model_kit/host_setting'
import { createLoad } from '../../../../base/model_kit/load'
import { readResponse } from '../../../../base/model_kit/load_result'
import { appFailureText, withMalformedText } from '../../../../base/requests/status_text'
import { readVoices, savedVoice } from '../../../../base/voice/voice_api'
import type { voiceApi } from '../../../../base/voice/voice_api'

const DEFAULT_VOLUME = 80

const offerFailureText = withMalformedText(appFailureText, '暂时没有可选音色')

/** The available voices; null if there are none. */
function offerOf(data: unknown) {
  const offer = readVoices(data)
  return offer.voices.length > 0 ? offer : null
}

export interface SpeechDeps extends SettingDeps {
  readonly host: Pick<Bridge, 'popupVoiceGet' | 'popupVoiceSet' | 'popupVoiceAck'>
  readonly voices: typeof voiceApi
  readonly hearSample: (voice: string) => Promise<void>
  /** `volume` is 0 to 100. */
  readonly beep: (volume: number) => Promise<void>
}

/** The speech settings: whether this computer reads reminders aloud, and the account's voice. */
export function createSpeech({ host, voices, hearSample, beep, ...deps }: SpeechDeps) {
  const { readOnly, toast } = deps
  const popup = createHostSetting<PopupVoiceState, PopupVoicePrefs>({
    ...deps,
    read: host.popupVoiceGet,
    write: host.popupVoiceSet,
  })
  const offer = createLoad({
    ask: async () => readResponse(await voices.voices(), offerOf, offerFailureText),
  })
  /** The voice that is saved for the account. */
  const current = computed(() => offer.state.data?.current ?? null)
  const state = reactive({
    current,
    /** The voice that is being saved. */
    picked: null as string | null,
    sampling: false,
    /** Why a recent reminder couldn't be read aloud. */
    notice: '',
  })

  const isOn = () => popup.state.value?.enabled === true
  const volume = () => popup.state.value?.volume ?? DEFAULT_VOLUME

  /** A notice is marked as read as soon as it is shown, but stays on the screen. */
  async function loadPopup() {
    await popup.load()
    const notice = popup.state.value?.notice
    if (!notice) return
    state.notice = notice
    await host.popupVoiceAck()
  }

  /** The voice that is selected in the list. */
  const selected = () => state.picked ?? state.current ?? offer.state.data?.voices[0] ?? null

  async function toggle() {
    if (popup.state.value === null) return
    const enabled = !isOn()
    await popup.change(
      { enabled, volume: volume() },
      enabled ? '已开启语音提醒' : '已关闭语音提醒，新提醒只响提示音',
    )
  }

  async function saveVoice(voice: string) {
    if (readOnly() || state.picked !== null) return
    state.picked = voice
    const response = await voices.saveVoice(voice)
    state.picked = null
    const saved = response.ok ? savedVoice(response.data) : null
    if (saved === null) {
      toast.error(response.ok ? '后台没有返回已保存音色，当前选择已恢复' : appFailureText(response))
      return
    }
    offer.change((now) => ({ ...now, current: saved }))
    toast.success('音色已保存')
  }

  async function sample() {
    if (readOnly() || state.sampling) return
    const voice = selected()
    if (voice === null) {
      toast.info('还没有可选音色')
      return
    }
    state.sampling = true
    await hearSample(voice)
    state.sampling = false
  }

  /** Plays the sound of a new reminder: speech, or a beep if reading aloud is disabled. */
  async function tryOut() {
    if (readOnly()) return
    if (popup.state.value !== null && !isOn()) await beep(volume())
    else await sample()
  }

  return Object.freeze({
    state,
    offer,
    selected,
    popup: popup.state,
    isOn,
    loadPopup,
    toggle,
    saveVoice,
    sample,
    tryOut,
  })
}

export type Speech = ReturnType<typeof createSpeech>
