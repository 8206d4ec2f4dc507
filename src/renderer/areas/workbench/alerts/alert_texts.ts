/** Reminders as text for the clipboard, and as a spreadsheet. */
import { formatTime } from '../../../../core/tools/days'
import { fmtNum } from '../../../../core/tools/numbers'
import type { Sheet } from '../../../../core/tools/workbook'
import type { AlertGroup, AlertStats } from './alert_groups'

/**
 * The link comes from a function because it depends on the company filter as well as on the group,
 * and the filter is unknown here.
 */
type LinkOf = (group: AlertGroup) => string | null

/** The figures for the sentence above the list, without those that are 0. */
export const figuresOf = (stats: AlertStats) =>
  [
    { before: '当前范围 ', figure: stats.groups, after: ' 类' },
    { before: '、', figure: stats.reminders, after: ' 条提醒' },
    { before: '，清单 ', figure: stats.members, after: ' 个' },
    { before: '，涉及 ', figure: stats.companies, after: ' 家公司' },
    { before: ' · 紧急 ', figure: stats.urgent, after: ' 类', bad: true },
    { before: ' · 已回填 ', figure: stats.advice, after: ' 类' },
  ].filter(({ figure }) => figure > 0)

/**
 * Line breaks and runs of blanks become one space, so a detail of several lines fits on its "说明"
 * line. A detail of blanks becomes '', and its line is dropped.
 */
const onOneLine = (text: string) => text.trim().replace(/\s+/g, ' ')

export function groupText(group: AlertGroup, link: string | null): string {
  const { label, companyNames, desc, count, memberCount, statusText, updatedAt, advice } = group
  const items = group.items.flatMap(({ companyName, title, detail }, at) => {
    const text = onOneLine(detail)
    return [`${at + 1}. ${companyName} · ${title}`, text && `   说明：${text}`]
  })
  // A null link, an empty advice and an empty detail are falsy, so `filter(Boolean)` removes them
  // and they leave no blank line.
  return [
    `${label}｜${companyNames}`,
    `口径：${desc}`,
    `提醒 ${count} 条；清单 ${fmtNum(memberCount)} 个；${statusText}；最新 ${formatTime(updatedAt)}`,
    ...items,
    link && `链接：${link}`,
    advice && `AI 建议：${advice}`,
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * The totals in the head come from the second argument, so it must be the result of `statsOf` for
 * these same groups.
 */
export function allText(
  groups: readonly AlertGroup[],
  { groups: kinds, reminders, members }: AlertStats,
  linkOf: LinkOf,
  today: string,
): string {
  const head = `提醒聚合（${today}）\n当前范围 ${kinds} 类、${reminders} 条提醒，清单 ${fmtNum(members)} 个`
  // Groups are numbered across the text, while `groupText` numbers its reminders from 1 again
  // within each group.
  const texts = groups.map((group, at) => `${at + 1}. ${groupText(group, linkOf(group))}`)
  return [head, ...texts].join('\n\n')
}

/** One row per reminder, each with the data of its kind. */
export const alertSheet = (groups: readonly AlertGroup[], linkOf: LinkOf): Sheet => ({
  name: '提醒聚合',
  widths: [18, 18, 10, 10, 14, 18, 45, 30, 40, 60],
  rows: [
    [
      '公司',
      '提醒类型',
      '提醒条数',
      '清单件数',
      '状态',
      '最新更新',
      '分析系统链接',
      'AI建议',
      '提醒标题',
      '说明',
    ],
    ...groups.flatMap((group) => {
      // These seven values fill columns 2 to 8 and must keep the order of the header row. They
      // repeat on each row of the group: 3 reminders give three rows that all say 3, so adding up
      // that column would give 9.
      const ofGroup = [
        group.label,
        String(group.count),
        String(group.memberCount),
        group.statusText,
        formatTime(group.updatedAt),
        linkOf(group) ?? '',
        group.advice,
      ]
      // The detail keeps its line breaks here, unlike in `groupText`.
      return group.items.map(({ companyName, title, detail }) => [
        companyName,
        ...ofGroup,
        title,
        detail,
      ])
    }),
  ],
})
