/** The texts of the 数据核验 screen for one week. */
import { addDays } from '../../../../core/tools/days'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import { standingOf, standingTag, standingText, tallyOf } from './conclusions'
import type { VerificationMine, VerificationSummary } from './verification_records'
import type { VerificationAccess } from './verification_rules'

export interface WeekInView {
  readonly access: VerificationAccess
  /** The date of the week's Monday. */
  readonly week: string
  /** How many weeks ago the week was; 0 is the current week. */
  readonly back: number
  readonly mine: VerificationMine | null
  readonly summary: VerificationSummary | null
}

export const sundayOf = (monday: string) => addDays(monday, 6)
const monthAndDay = (day: string) => day.slice(5)

const itemsOf = (summary: VerificationSummary | null) =>
  summary?.companies.flatMap(({ items }) => items) ?? []

const filledIn = ({ items }: VerificationMine) => items.filter(({ submitted }) => submitted).length
const pendingIn = (mine: VerificationMine) => mine.items.length - filledIn(mine)

/** Whether head office has nothing to fill in, because all questions went to the companies. */
export const isElsewhere = ({ access, mine }: Pick<WeekInView, 'access' | 'mine'>) =>
  access === 'hq' && mine !== null && mine.items.length === 0 && mine.total > 0

/** How many questions the user still has to answer. */
export function headline(mine: VerificationMine | null): string {
  if (mine === null) return ''
  if (mine.items.length === 0) return '本期还没有发下核验单'
  const pending = pendingIn(mine)
  return pending === 0 ? '本期已填完' : `还有 ${pending} 道待填写`
}

/** The range of days that the questions are about. */
function rangeText({ mine, summary, back }: WeekInView): string {
  const items = [...(mine?.items ?? []), ...itemsOf(summary)]
  const period = items.find(({ period: { from, to } }) => from !== '' && to !== '')?.period
  if (!period) return ''
  const which = back === 0 ? '本周核的是' : '这一期核的是'
  return `；${which} ${monthAndDay(period.from)} 至 ${monthAndDay(period.to)} 的数`
}

/**
 * The progress of the user's own questions, or of all companies if head office has no questions to
 * answer.
 */
function progressText({ access, mine, summary }: WeekInView & { mine: VerificationMine }) {
  const standing = summary ? standingText(standingOf(summary)) : '各家汇总还没取到'
  if (isElsewhere({ access, mine })) {
    const { filled, bad } = tallyOf(itemsOf(summary))
    const known = summary ? `（已填 ${filled} 道，对不上 ${bad} 道）` : `，${standing}`
    return `本期 ${mine.total} 道核验题在各家负责人手里${known}`
  }
  const pending = pendingIn(mine)
  const own = pending === 0 ? '都填完了' : `还有 ${pending} 道没填`
  const outcome = access === 'hq' ? standing : `${own}，已连续对上 ${mine.streak} 周`
  return `${mine.items.length} 道核验题已填 ${filledIn(mine)} 道，${outcome}`
}

export function conclusion(view: WeekInView, isLoading: boolean): string {
  const { week, mine } = view
  const days = `本期（${week} 至 ${sundayOf(week)}）`
  if (mine === null) return isLoading ? days : '本期核验题还没取到；点「刷新」再试。'
  const due = `到期日 ${mine.dueDate}`
  const elsewhere = isElsewhere(view)
  if (mine.items.length === 0 && !elsewhere) return `${days}还没有发下核验题；${due}。`
  const where = elsewhere ? '' : days
  return `${where}${progressText({ ...view, mine })}；${due}${rangeText(view)}。`
}

const tile = (key: string, label: string, value: number | null, note: string): StatTile => ({
  key,
  label,
  value: value === null ? null : String(value),
  unit: '道',
  note,
})

/**
 * Head office sees how many answers match. A boss sees instead for how many weeks in a row all
 * figures have matched.
 */
export function weekTiles({ access, mine, summary }: WeekInView): StatTile[] {
  if (access === 'boss')
    return [
      tile('total', '本期核验题', mine && mine.items.length, '一周一次'),
      tile('filled', '已填', mine && filledIn(mine), '到期前填完'),
      { ...tile('streak', '连续对上', mine && mine.streak, '由总部核对'), unit: '周' },
    ]
  const tally = summary && tallyOf(itemsOf(summary))
  const standing = summary && standingOf(summary)
  const noteOfBad =
    standing === null ? '' : standing.kind === 'right' ? '没有差' : standingTag(standing).label
  return [
    tile('total', '全公司核验题', tally?.total ?? mine?.total ?? null, '总部汇总各家'),
    tile('filled', '各家已填', tally && tally.filled, '全公司在总部汇总里看'),
    tile('ok', '对上', tally && tally.ok, '金额差 1 元内算对上'),
    {
      ...tile('bad', '对不上', tally && tally.bad, tally?.bad ? '点开看相差' : noteOfBad),
      ...(tally?.bad && { tone: 'danger' }),
    },
  ]
}

export const EARLIER = 'earlier'
const WEEK_NAMES = ['本周', '上周', '前两周']

/** The weeks to choose from. Only the chosen one shows its progress. */
export function weekOptions(view: WeekInView, disabledReason: string): SideOption[] {
  const { access, back, week, mine, summary } = view
  const known = summary ? tallyOf(itemsOf(summary)) : null
  const progress = known
    ? `${known.filled} / ${known.total}`
    : access === 'boss' && mine && `${filledIn(mine)} / ${mine.items.length}`
  const backs = [...WEEK_NAMES.keys(), ...(back < WEEK_NAMES.length ? [] : [back])]
  const switchedOff = disabledReason ? { disabledReason } : {}
  return [
    ...backs.map((each) => {
      const monday = addDays(week, (back - each) * 7)
      return {
        value: String(each),
        label: WEEK_NAMES[each] ?? `${each} 周前`,
        line: `${monthAndDay(monday)} 至 ${monthAndDay(sundayOf(monday))}`,
        ...(each === back
          ? {
              ...(progress && { count: progress }),
              ...(known && known.bad > 0 && { second: `对不上 ${known.bad}`, late: true }),
            }
          : switchedOff),
      }
    }),
    { value: EARLIER, label: '更早一期', ...switchedOff },
  ]
}
