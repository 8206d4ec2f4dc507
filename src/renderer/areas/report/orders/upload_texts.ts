/** The texts about uploads: why they are denied, their progress, and advice on errors. */
import type { ToastKind } from '../../../base/toasts'
import type { OrderStatus } from '../../../routes/order_status'
import { CHANGED, isUnderWay } from './order_file'
import type { OrderFile, OrderFileState } from './order_file'

export interface Denial {
  readonly title: string
  readonly text: string
}
const denial = (title: string, text: string): Denial => Object.freeze({ title, text })

const TOO_OLD = denial(
  '当前版本的客户端还不能直接上传订单',
  '请升级客户端；升级前点左侧菜单「订单上传」，会在浏览器中打开订单站。',
)
const UNKNOWN = denial('暂时查不到你的订单上传权限', '可能是网络不好或服务暂时不可用，请稍后再试。')
const REASONS: readonly (readonly [word: string, denial: Denial])[] = [
  [
    '没有订单上传权限',
    denial(
      '你还没有订单上传权限',
      '请联系分公司负责人或平台管理员给你开通，开通后点「重新查询」。',
    ),
  ],
  [
    '还没有开通',
    denial('你所在的公司还没有开通订单上传', '请联系管理员为你们公司开通，开通后点「重新查询」。'),
  ],
  [
    '暂未开放',
    denial('订单上传暂未开放', '开放后这里就能用，现在不用反复尝试，也可以稍后点「重新查询」。'),
  ],
]

/** Why uploading is denied; null if it isn't. `status` is null if it failed to load. */
export function denialOf(canSeal: boolean, status: OrderStatus | null): Denial | null {
  if (!canSeal) return TOO_OLD
  if (status === null) return UNKNOWN
  if (status.allowed) return null
  const { reason } = status
  const found = REASONS.find(([word]) => (reason ?? '没有订单上传权限').includes(word))
  return found?.[1] ?? denial('暂时不能使用订单上传', reason ?? '')
}

export interface Advice {
  /** The button in the file's row: retry the upload, or choose the file again. */
  readonly offers: 'retry' | 'choose' | null
  readonly text: string
}

const ADVICE: readonly (readonly [reason: RegExp, offers: Advice['offers'], text: string])[] = [
  [new RegExp(`^${CHANGED}$`), 'choose', '点「重新选择」，选改好的这一份'],
  [/不要重试/, null, '重试没有用，请把这条原因告诉管理员'],
  [/升级客户端/, null, '请升级客户端后再传'],
  [/分配店铺/, null, '请联系管理员给本分公司分配店铺'],
  [/频繁/, 'retry', '等一分钟再点「重试」'],
  [/还在上传/, 'retry', '等上一个文件传完，再点「重试」'],
  [/^(?!.*稍后).*联系管理员/, null, '请联系管理员处理，不用反复重试'],
  [/网络|连不上|不可用|稍后/, 'retry', '检查网络，稍等一会再点「重试」'],
  [/重新选择|重新上传/, 'retry', '可以点「重试」，还不行就重新把文件拖进来'],
]

/** What to do about a file that failed for this reason. */
export function adviceOf(reason: string): Advice {
  const [, offers, text] = ADVICE.find(([word]) => word.test(reason)) ?? [
    '',
    'retry' as const,
    '可以点「重试」',
  ]
  return { offers, text }
}

/** The progress of a file in each state, in percent. */
export const STAGE_PERCENT: Readonly<Record<OrderFileState, number>> = {
  waiting: 0,
  checking: 25,
  encrypting: 55,
  uploading: 85,
  done: 100,
  dup: 100,
  failed: 100,
  invalid: 100,
}

export const STAGE_NOTES: Readonly<Partial<Record<OrderFileState, string>>> = {
  checking: '正在检查文件、查有没有传过',
  encrypting: '正在本机加密',
  uploading: '正在上传',
}

export const STATE_TEXTS: Readonly<Record<OrderFileState, string>> = {
  waiting: '排队中',
  checking: '处理中',
  encrypting: '处理中',
  uploading: '处理中',
  done: '已上传',
  dup: '已传过',
  failed: '失败',
  invalid: '不能上传',
}

const ENDS = [
  ['done', '成功'],
  ['dup', '已传过'],
  ['failed', '失败'],
  ['invalid', '不能上传'],
] as const

/** The progress as a text and in percent, without files that failed in an earlier upload. */
export function progressOf(files: readonly OrderFile[]) {
  const now = files.filter(({ isOld }) => !isOld)
  const left = now.filter(isUnderWay).length
  const counts = ENDS.map(([end, word]) => {
    const count = now.filter(({ state }) => state === end).length
    return count > 0 ? `${word} ${count}` : ''
  }).filter(Boolean)
  const sum = now.reduce((all, { state }) => all + STAGE_PERCENT[state], 0)
  const isBad = now.some(({ state }) => state === 'failed' || state === 'invalid')
  return {
    left,
    tone: left > 0 ? ('primary' as const) : isBad ? ('warn' as const) : ('good' as const),
    percent: now.length === 0 ? 0 : Math.round(sum / now.length),
    text:
      `已处理 ${now.length - left} / ${now.length} 个` +
      (counts.length > 0 ? `：${counts.join('、')}` : '') +
      (left > 0 ? `，还有 ${left} 个在传` : ''),
  }
}

/**
 * The toast after an upload. The user may have left the upload screen by then, so the toast for
 * failed files names that screen.
 */
export function batchToast(
  files: readonly OrderFile[],
): { readonly kind: ToastKind; readonly text: string } | null {
  const count = (...states: OrderFileState[]) =>
    files.filter(({ state }) => states.includes(state)).length
  const [done, dup, bad] = [count('done'), count('dup'), count('failed', 'invalid')]
  const before = done > 0 ? `${done} 个已上传，` : ''
  if (bad > 0)
    return {
      kind: 'error',
      text: `${before}${bad} 个没上传成功，原因和重试按钮见「订单上传」`,
    }
  if (dup > 0) return { kind: 'warning', text: `${before}${dup} 个文件之前传过，没有重复上传` }
  if (done === 0) return null
  return {
    kind: 'success',
    text: `${done} 个文件已上传，等数据中心处理，到「上传历史」里看结果`,
  }
}
