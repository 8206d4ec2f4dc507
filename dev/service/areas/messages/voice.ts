/*
 * Answers requests for speech with a WAV tune made from the text, and keeps the chosen voice of
 * each viewer. Reminders come from the inbox, whose `find` also decides whether the viewer may
 * hear them.
 */
import { createPerViewer } from '../../calls'
import type { Call } from '../../calls'
import { Refusal, Reply } from '../../router'
import type { Routes } from '../../router'
import type { Inbox } from './inbox'
import type { Preferences } from './preferences'
import { tuneOf } from './sound'

const VOICES = [
  'zh_female_wanwanxiaohe_moon_bigtts',
  'zh_female_cancan_mars_bigtts',
  'zh_female_shuangkuaisisi_moon_bigtts',
  'zh_female_zhixingnvsheng_mars_bigtts',
  'zh_female_wenrouxiaoya_moon_bigtts',
]
const FIRST_VOICE = VOICES[0] ?? ''

const spoken = (text: string) => new Reply(200, tuneOf(text), { 'Content-Type': 'audio/wav' })
/**
 * A 204 has no body, so the reason travels in a header.
 */
const noAudio = (reason: string) => new Reply(204, null, { 'X-No-Audio-Reason': reason })

export interface VoiceDeps {
  readonly inbox: Inbox
  readonly preferences: Preferences
}

/** Reads reminders aloud, and stores the chosen voice. */
export function createVoiceRoutes({ inbox, preferences }: VoiceDeps): Routes<Call> {
  const stores = createPerViewer(() => ({ voice: FIRST_VOICE }))

  return {
    'GET /api/voice/voices': ({ viewer }) => ({ voices: VOICES, current: stores(viewer).voice }),

    'PUT /api/voice/preference': ({ viewer, body }) => {
      const voice = VOICES.find((each) => each === body.voice)
      if (!voice) throw new Refusal(422, '没有这个音色')
      stores(viewer).voice = voice
      return { voice }
    },

    'POST /api/voice/preference/reset': ({ viewer }) => {
      stores(viewer).voice = FIRST_VOICE
      // Resets the channels, mutes and urgent voice too, not just the chosen voice.
      preferences.reset(viewer)
      return { voice: FIRST_VOICE }
    },

    'GET /api/voice/samples/:voice': (_, voice = '') => {
      if (!VOICES.includes(voice)) throw new Refusal(404, '没有这个音色')
      // Skips the 10 characters of `zh_female_` and takes the next 8, such as `wanwanxi`, so the
      // samples differ.
      return spoken(voice.slice(10, 18))
    },

    'GET /api/voice/messages/:id/audio': ({ viewer, query }, id = '') => {
      const { draft } = inbox.find(viewer, id).message
      // A missing count becomes 0 and an invalid one NaN; both fall through to the single
      // reminder.
      const count = Number(query.get('count'))
      if (count > 1) return spoken(`你有 ${String(count)} 条未查阅消息`)
      if (query.get('mode') === 'manual' && !draft.read_aloud)
        return noAudio('read_aloud_not_allowed')
      return spoken(draft.title)
    },
  }
}
