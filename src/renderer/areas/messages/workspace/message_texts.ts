import { fmtNum } from '../../../../core/tools/numbers'
import { count, isObj } from '../../../../core/tools/readers'
import { textByStatus } from '../../../base/requests/status_text'
import type { Failure } from '../../../base/requests/status_text'
import type { Question } from '../../../kit/dialogs/confirm'

export const SCOPE_NOTE =
  '按公司、店铺查看已收到的消息；消息不带付款/发货和对比周期口径，切换这两项不会重算历史消息。未标店铺的公司汇总不属于单店消息。'

export const READ_ONLY_TEXT = '只看身份不能改消息状态'

/**
 * The text of an empty list: `narrowed` if a filter hides all messages, `none` if there are none.
 */
export const emptyTextOf = (
  { items }: { readonly items: readonly unknown[] },
  narrowed: string,
  none: string,
): string => (items.length > 0 ? narrowed : none)

interface LoadingList {
  readonly failed: string
  readonly loading: boolean
  readonly items: readonly unknown[]
}

/** Whether the list is loading and still empty, so that nothing can be counted. */
export const isFirstLoad = ({ loading, items }: LoadingList) => loading && items.length === 0

/** Why the inbox's counts can't be shown; null if they can. */
export const gapIn = (messages: LoadingList, failed = '未读统计未取到'): string | null => {
  if (messages.failed) return failed
  return isFirstLoad(messages) ? '正在读取' : null
}

/** Shown in the preview pane if there is no message; `text` is for an inbox that has loaded. */
export const emptyPreviewText = (messages: LoadingList, text: string): string => {
  if (messages.failed) return '见上方提示'
  return isFirstLoad(messages) ? '正在读取消息' : text
}

const serviceTrouble = textByStatus({}, '数据服务暂时不可用，请稍后刷新', true)
const otherTrouble = textByStatus(
  {
    0: '网络未连接，请检查网络后重试',
    403: '没有权限查看这些消息',
    404: '这项功能还没开通',
  },
  '消息暂时无法查看，请稍后刷新',
  true,
)

/** The error text for a failed request that loads or changes messages. */
export const messageFailureText = (failure: Failure): string =>
  (failure.status >= 500 ? serviceTrouble : otherTrouble)(failure)

/** The result of marking several reminders as read, one by one. */
export const batchReadText = (done: number, failed: number, skippedUrgent: number): string =>
  [
    done > 0 ? `已读 ${done} 条` : '没有可标为已读的消息',
    skippedUrgent > 0 && `紧急 ${skippedUrgent} 条需要逐条处理`,
    failed > 0 && `${failed} 条没标成功，请再点一次`,
  ]
    .filter(Boolean)
    .join('，')

/** The result of marking one group as read. */
export function readGroupText(response: unknown): string {
  const changed = isObj(response) ? count(response.changed) : 0
  const skipped = isObj(response) ? count(response.skipped_urgent) : 0
  if (changed === 0 && skipped === 0) return '本类没有可标为已读的消息'
  const text = `已读 ${changed} 条`
  return skipped > 0 ? `${text}，紧急消息需要逐条处理（跳过 ${skipped} 条）` : text
}

/** Asked before marking all messages as read if the screen shows only some of the unread ones. */
export const readAllQuestion = (all: number, shown: number): Question => ({
  title: '全部标为已读？',
  text: `会把全部 ${fmtNum(all)} 组未读标为已读，不只是筛出来的 ${fmtNum(shown)} 组。`,
  note: '紧急的不会标，须逐条查看。',
  yes: '全部标为已读',
})

/** The result of marking all groups as read. */
export const readAllText = (changed: number, skipped: number, failures: number): string =>
  [
    changed > 0 ? `已标为已读 ${fmtNum(changed)} 条` : '没有可标为已读的消息',
    `紧急 ${fmtNum(skipped)} 条未标，须逐条查看`,
    ...(failures > 0 ? [`${fmtNum(failures)} 个分类没标成功`] : []),
  ].join('；')
