/** The list of all reminders, grouped by day, with its side list and tiles. */
import { weekdayName } from '../../../../core/tools/days'
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { Msg } from '../records/message'
import { companyOptions, sideOption, tallyBy } from '../workspace/message_filter'
import type { MessageList } from '../workspace/message_store'
import { gapIn } from '../workspace/message_texts'
import type { MsgWorkspace } from '../workspace/workspace'

/** For example 2026-03-02 星期一. */
function dayLabel(day: string): string {
  // A text for which no weekday is found is used as the heading unchanged.
  const weekday = weekdayName(day)
  return weekday === '' ? day : `${day} 星期${weekday}`
}

/**
 * Day keys are strings and message keys are numbers, so a heading and a message can never share a
 * key in the rendered list.
 */
export type StreamEntry =
  | { readonly kind: 'day'; readonly key: string; readonly text: string }
  | { readonly kind: 'message'; readonly key: number; readonly message: Msg }

/** Groups the rows by day under headings, in the order of the rows. */
export function streamOf(rows: readonly Msg[]): StreamEntry[] {
  // A map keeps the order in which its keys were added, so days appear in the order of their first
  // row. Rows dated 03-02, 03-01, 03-02 give two headings: 03-02 with 2 messages, then 03-01 with
  // 1.
  const days = new Map<string, Msg[]>()
  for (const message of rows) {
    // Takes the date from a time such as 2024-05-02 00:30. A text shorter than ten characters is
    // kept whole and forms a group of its own.
    const day = message.time.slice(0, 10)
    const of = days.get(day)
    if (of) of.push(message)
    else days.set(day, [message])
  }
  const entries: StreamEntry[] = []
  for (const [day, of] of days) {
    entries.push({ kind: 'day', key: day, text: `${dayLabel(day)} · ${fmtNum(of.length)} 条` })
    for (const message of of) entries.push({ kind: 'message', key: message.id, message })
  }
  return entries
}

const TYPES = [
  ['biz', '经营动态'],
  ['data', '数据与缺数'],
  ['nudge', '催办'],
  ['system', '系统通知'],
] as const

/**
 * Stands in for a type without loaded messages, so its option stays in the side list with zeros
 * instead of disappearing.
 */
const NONE = { total: 0, unread: 0 }

/** Side list: all messages, each type and each company, counted over everything that is loaded. */
export function streamOptions(items: readonly Msg[]): SideOption[] {
  const types = tallyBy(items, ({ type }) => type)
  const unread = items.filter(({ read }) => !read).length
  return [
    sideOption('all', '全部消息', { total: items.length, unread }),
    ...TYPES.map(([type, label]) => sideOption(`type:${type}`, label, types.get(type) ?? NONE)),
    ...companyOptions(items),
  ]
}

export function summaryOf(messages: MessageList): string {
  const { total, messageCount, items } = messages
  // Both figures come from the service and turn into dashes together when there is a gap. The
  // loaded count is taken from the rows themselves and is shown regardless.
  const [rows, all] = [total, messageCount].map((number) =>
    gapIn(messages) ? DASH : fmtNum(number),
  )
  return `合并后 ${rows} 件（共 ${all} 条）· 已加载 ${fmtNum(items.length)} 件`
}

/** Why the tile 要人管的 has no figure. */
function gapInClasses({ classes, classesFailed, failed }: MessageList): string {
  // The order matters: the specific failure comes first, then a response that lacks this audience,
  // then a failure of the list. If none applies, the figures are still on their way.
  if (classesFailed) return classesFailed
  if (classes) return '暂时没有这项统计'
  return failed ? '见上方提示' : '正在取我该办的分类统计'
}

export function streamTiles({ messages, shown }: Pick<MsgWorkspace, 'messages' | 'shown'>) {
  const { total, messageCount, classes } = messages
  // With a gap, the first two tiles show no value, and the note of the first gives the reason.
  const gap = gapIn(messages)
  // This count comes from a separate response, so the third tile can have a figure while the
  // others have none, and the other way round.
  const mine = classes?.audiences.find(({ audience }) => audience === 'ops')
  const tiles: StatTile[] = [
    {
      key: 'unread',
      label: '未读',
      value: gap ? null : fmtNum(shown.unread),
      unit: '组',
      note: gap ?? `共 ${fmtNum(shown.unreadMessages)} 条未读`,
      tone: shown.unread > 0 ? 'primary' : 'default',
    },
    {
      key: 'folded',
      label: '合并后',
      value: gap ? null : fmtNum(total),
      unit: '件',
      note: `共 ${gap ? DASH : fmtNum(messageCount)} 条消息`,
    },
    {
      key: 'mine',
      label: '要人管的',
      value: mine ? fmtNum(mine.total) : null,
      unit: '件',
      note: mine
        ? `未读 ${fmtNum(mine.unread)} 组 / ${fmtNum(mine.unreadMessages)} 条`
        : gapInClasses(messages),
    },
    { key: 'closed', label: '已自动关', note: '暂时没有自动关闭统计' },
  ]
  return tiles
}
