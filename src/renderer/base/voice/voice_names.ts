import { lookup } from '../../../core/tools/readers'

/** The names of the voices, by the speech service's ids. */
const VOICE_NAMES: Readonly<Record<string, string>> = Object.freeze({
  zh_female_wanwanxiaohe_moon_bigtts: '湾湾小何',
  zh_female_cancan_mars_bigtts: '灿灿',
  zh_female_shuangkuaisisi_moon_bigtts: '爽快思思',
  zh_female_tianmeixiaoyuan_moon_bigtts: '甜美小源',
  zh_female_qingxinnvsheng_mars_bigtts: '清新女声',
  zh_female_zhixingnvsheng_mars_bigtts: '知性女声',
  zh_female_linjianvhai_moon_bigtts: '邻家女孩',
  zh_female_yuanqinvyou_moon_bigtts: '元气女友',
  zh_female_gaolengyujie_moon_bigtts: '高冷御姐',
  zh_female_wenrouxiaoya_moon_bigtts: '温柔小雅',
  zh_female_meilinvyou_moon_bigtts: '魅力女友',
  zh_female_sajiaonvyou_moon_bigtts: '撒娇女友',
  zh_female_kailangjiejie_moon_bigtts: '开朗姐姐',
})

export const voiceName = (voice: unknown): string => lookup(VOICE_NAMES, voice) ?? '其他音色'

/** The options of the voice list. Includes the current voice even if it is no longer available. */
export const voiceOptions = (offered: readonly string[], current: string | null) =>
  [...new Set(current ? [...offered, current] : offered)].map((value) => ({
    value,
    label: voiceName(value),
  }))
