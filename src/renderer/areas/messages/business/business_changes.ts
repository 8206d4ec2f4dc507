/** Texts and side list of the business changes screen (经营动态). */
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import { nonBlank } from '../../../../core/tools/readers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { Msg } from '../records/message'
import { sideOption, tallyBy } from '../workspace/message_filter'
import { gapIn } from '../workspace/message_texts'
import type { MsgWorkspace } from '../workspace/workspace'

/** Shown as the kind of every change, because the service doesn't report kinds. */
export const UNSORTED = '未分类'
/** Shown instead of a change's financial impact, which the service doesn't report. */
export const NO_IMPACT = '缺少事件影响金额'
export const CHANGE_KINDS = ['变严重', '机会', '见效', '恢复'] as const

export function ownerOf({ responsibleNames: names, shopCode }: Msg): string {
  if (names.length > 0) return names.join('、')
  return nonBlank(shopCode) ? '未登记店铺负责人' : '未登记公司负责人'
}

/** Side list: all changes, those without a kind (all of them, so far) and each company. */
export function changeOptions({ rows, unread }: MsgWorkspace['shown']): SideOption[] {
  const total = { total: rows.length, unread: 0 }
  return [
    sideOption('all', '全部经营变化', { ...total, unread }),
    sideOption(`change:${UNSORTED}`, UNSORTED, total),
    ...[...tallyBy(rows, ({ company }) => company)].map(([name, tally]) =>
      sideOption(`company-name:${name}`, name, { ...tally, unread: 0 }),
    ),
  ]
}

export const changesText = ({ messages, shown }: Pick<MsgWorkspace, 'messages' | 'shown'>) => {
  const { rows, unread, unreadMessages } = shown
  const [all, waiting] = gapIn(messages)
    ? [DASH, DASH]
    : [fmtNum(rows.length), `${fmtNum(unread)} 组 / ${fmtNum(unreadMessages)} 条`]
  return `${all} 件经营消息 · 未读 ${waiting}`
}
