/** Names of the system notice categories, and the side list and tiles of their screen. */
import { dateOnly, shanghaiDate } from '../../../../core/tools/days'
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import { lookup } from '../../../../core/tools/readers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { Msg } from '../records/message'
import { sideOption, tallyBy } from '../workspace/message_filter'
import { gapIn } from '../workspace/message_texts'
import type { MsgWorkspace } from '../workspace/workspace'

const OTHER = '其他系统通知'
/**
 * A category without an entry here is shown under the name in `OTHER`. Such categories still get
 * separate entries in the side list, because rows are tallied by category and not by name.
 */
const CATEGORIES: Readonly<Record<string, string>> = {
  daily_fail: '数据提醒',
  monitor_alert: '运行提醒',
  monitor_recovered: '恢复通知',
  route_failure: '处理提醒',
  group_unmapped: '分类提醒',
  misc: OTHER,
  new: '系统通知',
  assigned: '账号通知',
  client_version: '客户端版本',
  version_update: '版本更新',
  maintenance: '维护公告',
  account_change: '账号变更',
  data_source_change: '数据源变更',
  qq_undelivered: '聊天工具投递未达',
  jst_digest: '同行起量日报',
  ai_scorecard: '助手成绩单',
  morning: '早上计划',
  evening: '晚间总结',
  theme_list_digest: '清单汇总',
  feedback: '反馈通知',
  progress: '反馈进展',
}

export const categoryName = ({ category }: Msg) => lookup(CATEGORIES, category) ?? OTHER

/** Side list: everything, and each category among the rows. */
export const categoryOptions = ({ rows, unread }: MsgWorkspace['shown']): SideOption[] => [
  sideOption('all', '全部通知', { total: rows.length, unread }),
  ...[...tallyBy(rows, ({ category }) => category)].map(([category, tally]) =>
    sideOption(`category:${category}`, lookup(CATEGORIES, category) ?? OTHER, tally),
  ),
]

export interface NoticeView extends Pick<MsgWorkspace, 'messages' | 'shown'> {
  /**
   * Milliseconds since the epoch, from which the first day of the today and week tiles is worked
   * out.
   */
  readonly now: number
  /**
   * Null leaves the version tile without a value.
   */
  readonly version: string | null
}

/**
 * Shows a dash instead of the number while `gapIn` reports a gap, since the rows at hand may not
 * be all of them.
 */
export const noticesText = ({ messages, shown }: Pick<NoticeView, 'messages' | 'shown'>) =>
  `系统通知 ${gapIn(messages) ? DASH : fmtNum(shown.rows.length)} 件`

export function noticeTiles({ messages, shown, now, version }: NoticeView): StatTile[] {
  // Compares days as text, which works because year-month-day text sorts by date. There is no
  // upper limit, so a row dated after today would count too.
  const since = (day: string) => shown.rows.filter(({ time }) => dateOnly(time) >= day).length
  // When there is a gap, its text also takes the place of the note under the unread tile.
  const gap = gapIn(messages, '未读数未取到')
  // Null rather than 0, so that missing data isn't taken for an empty inbox.
  const figure = (count: number) => (gap ? null : fmtNum(count))
  // The unread tile counts rows, while its note counts the single reminders in them. The week is
  // today and the six days before it, hence -6.
  return [
    {
      key: 'unread',
      label: '待读通知',
      value: figure(shown.unread),
      unit: '组',
      note: gap ?? `${fmtNum(shown.unreadMessages)} 条未读`,
      tone: shown.unread > 0 ? 'primary' : 'default',
    },
    { key: 'today', label: '今天新增', value: figure(since(shanghaiDate(0, now))) },
    { key: 'week', label: '近一周', value: figure(since(shanghaiDate(-6, now))) },
    { key: 'version', label: '当前客户端版本', value: version && `v${version}` },
  ]
}
