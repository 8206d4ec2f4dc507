/** How up to date the business data are: one row per company, or per data source of each shop. */
import { daysBetween } from '../../../../core/tools/days'
import { groupBy } from '../../../../core/tools/group_by'
import { fmtNum } from '../../../../core/tools/numbers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { homeToday } from '../../dashboard_data/shared/home_data'
import { hidesUnread } from '../records/message'
import type { Msg } from '../records/message'
import { sideOption } from '../workspace/message_filter'

export type Lights = NonNullable<typeof homeToday.state.data>['lights']

const STATES = { green: '正常', red: '停更', yellow: '回补中', gray: '无数据' } as const

export interface FreshRow {
  readonly key: string
  /** The company; the shop if the data are of a single company. */
  readonly place: string
  /** Empty if the data are of a single company. */
  readonly companyId: string
  /** Empty for a whole company. */
  readonly shopCode: string
  readonly source: string
  readonly state: (typeof STATES)[keyof typeof STATES]
  readonly stopped: string | null
  readonly arrived: string | null
  /** Days since the data stopped: 0 if they are up to date, null if unknown. */
  readonly days: number | null
  readonly detail: string
}

/** `today` is the date up to which `days` are counted. */
export function freshRows({ data }: Lights, shop: string, today: string): FreshRow[] {
  if (data === null) return []
  const rows =
    data.mode === 'all'
      ? data.companies.map((company) => ({
          place: company.companyName,
          companyId: company.companyId,
          shopCode: '',
          source: '公司数据链路',
          state: STATES[company.worst],
          stopped: null,
          arrived: company.dataAsOf,
          detail: company.runStatusText,
        }))
      : data.lights
          .filter(({ shopCode }) => shop === '' || shopCode === shop)
          .map((light) => ({
            place: light.shopName,
            companyId: '',
            shopCode: light.shopCode,
            source: light.groupText,
            state: STATES[light.color],
            stopped: light.stopDate,
            arrived: data.run?.dataAsOf ?? null,
            detail: light.note,
          }))
  return rows.map((row) => {
    const since = row.stopped && daysBetween(row.stopped, today)
    const days = row.state === '正常' ? 0 : typeof since === 'number' ? Math.max(0, since) : null
    return { ...row, key: `${row.place}:${row.shopCode}:${row.source}`, days }
  })
}

/** Why there are no rows. */
export function gapIn({ state, message, data }: Lights): string {
  if (message) return message
  if (state === 'hidden') return '当前身份无权查看或功能尚未开放'
  return data ? '当前范围没有数据源记录' : '后台没有返回数据状态明细'
}

const PLACE = 'company-name:'
const isIn = (place: string, facet: string) =>
  !facet.startsWith(PLACE) || facet.slice(PLACE.length) === place

export function wantedFresh(
  rows: readonly FreshRow[],
  { facet, keyword }: { readonly facet: string; readonly keyword: string },
): FreshRow[] {
  const wanted = keyword.trim()
  return rows.filter(
    ({ place, source, detail }) =>
      isIn(place, facet) && `${place}${source}${detail}`.includes(wanted),
  )
}

export interface PlaceHead {
  readonly key: string
  readonly place: string
  /** Number of data sources that have stopped. */
  readonly stopped: number
}
export type StatusRow = FreshRow | PlaceHead

export const isPlaceHead = (row: StatusRow): row is PlaceHead => !('source' in row)

const isStopped = ({ state }: FreshRow) => state === '停更'

/**
 * Groups the data sources by shop, each group with a heading. Companies have one row each and need
 * no headings.
 */
export function groupedFresh(rows: readonly FreshRow[]): StatusRow[] {
  if (rows.every(({ shopCode }) => shopCode === '')) return [...rows]
  return [...groupBy(rows, ({ place }) => place)].flatMap(([place, of]) => [
    { key: place, place, stopped: of.filter(isStopped).length },
    ...of,
  ])
}

export const dateText = ({ state, stopped, arrived }: FreshRow): string =>
  state === '停更' ? `停更：${stopped ?? '日期缺数'}` : `到数：${arrived ?? '日期缺数'}`

/** The latest day for which there are data. */
export const latestDay = (rows: readonly FreshRow[]): string =>
  rows.reduce((latest, { arrived }) => (arrived && arrived > latest ? arrived : latest), '') ||
  '日期缺数'

const isAbout = ({ company, shopCode: about }: Msg, { place, shopCode }: FreshRow) =>
  shopCode === '' ? company === place : about === shopCode

/**
 * The newest reminder that is about `row` and can be marked as read; null if there is none. For a
 * shop, the reminder must also name the data source.
 */
export const reminderOf = (row: FreshRow, reminders: readonly Msg[]): Msg | null =>
  reminders.find(
    (message) =>
      !message.read &&
      !hidesUnread(message) &&
      isAbout(message, row) &&
      (row.shopCode === '' ||
        [message.domain, message.source].includes(row.source) ||
        message.title.includes(row.source)),
  ) ?? null

const remindersIn = (reminders: readonly Msg[], rows: readonly FreshRow[], facet: string) => {
  if (!facet.startsWith(PLACE)) return reminders
  const places = rows.filter(({ place }) => isIn(place, facet))
  return reminders.filter((message) => places.some((row) => isAbout(message, row)))
}

export interface StatusInView {
  /** All rows, regardless of the filter. */
  readonly all: readonly FreshRow[]
  /** The rows that match the filter. */
  readonly rows: readonly FreshRow[]
  readonly reminders: readonly Msg[]
  readonly facet: string
  /** Why the reminders can't be counted; null if they can. */
  readonly remindersGap: string | null
}

export function statusTiles(view: StatusInView): StatTile[] {
  const { all, rows, facet, remindersGap } = view
  const stopped = rows.filter(isStopped)
  const days = stopped.flatMap((row) => (row.days === null ? [] : [row.days]))
  const longest = Math.max(0, ...days)
  const isUndated = stopped.length > 0 && days.length === 0
  const valueIfLoaded = (value: string) => (all.length > 0 ? value : null)
  const unread = remindersIn(view.reminders, all, facet).filter(({ read }) => !read)
  const messages = unread.reduce((sum, { foldUnread }) => sum + foldUnread, 0)
  const isOverview = all.every(({ shopCode }) => shopCode === '')
  return [
    {
      key: 'stopped',
      label: isOverview ? '停更公司' : '停更数据源',
      value: valueIfLoaded(fmtNum(stopped.length)),
      tone: stopped.length > 0 ? 'danger' : 'default',
    },
    {
      key: 'companies',
      label: '涉及公司',
      value: valueIfLoaded(fmtNum(new Set(stopped.map(({ companyId }) => companyId)).size)),
    },
    {
      key: 'longest',
      label: '最久已停',
      value: isUndated ? null : valueIfLoaded(fmtNum(longest)),
      unit: '天',
      tone: longest > 0 ? 'warning' : 'default',
      ...(isUndated && { note: '停更日期不完整' }),
    },
    {
      key: 'unread',
      label: '未读',
      value: remindersGap ? null : fmtNum(unread.length),
      unit: '组',
      note: remindersGap ?? `${fmtNum(messages)} 条缺数提醒`,
    },
  ]
}

export function statusOptions(rows: readonly FreshRow[], reminders: readonly Msg[]): SideOption[] {
  const unread = reminders.filter(({ read }) => !read).length
  return [
    sideOption('all', '全部数据源', { total: rows.length, unread }),
    ...[...groupBy(rows, ({ place }) => place)].map(([place, of]) =>
      sideOption(`${PLACE}${place}`, place, { total: of.length, unread: 0 }),
    ),
  ]
}

export const NO_OWNER = '缺数据源负责人映射'

export const SHEET_COLUMNS: readonly (readonly [string, (row: FreshRow) => unknown])[] = [
  ['公司 / 店铺', ({ place }) => place],
  ['数据源', ({ source }) => source],
  ['状态', ({ state }) => state],
  ['已停天数', (row) => (isStopped(row) ? (row.days ?? '停更日期缺数') : '')],
  ['责任人', () => '缺少数据源负责人映射'],
  ['到数日 / 停更日', dateText],
  ['说明', ({ detail }) => detail],
]
