/** Counts of the lists in view, and the texts made from them. */
import { computed, reactive } from 'vue'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { ListRowEntry, RowsResponse } from './rows_load'
import { batchText } from './theme_lists/theme_list'
import type { ThemeList } from './theme_lists/theme_list'
import { countTiers } from './theme_lists/theme_row'
import type { TierCounts } from './theme_lists/theme_row'
import { companyLabel, countText, MISSING, sumFigures } from './theme_lists/theme_texts'

/** Adds up the counts of the lists. A sum is null if one of the lists lacks that count. */
export function summaryOf(lists: readonly ThemeList[]) {
  const sum = (figureOf: (list: ThemeList) => number | null) =>
    lists.length === 0 ? 0 : sumFigures(lists.map(figureOf))
  return {
    all: sum(({ rowCount }) => rowCount),
    pending: sum(({ pendingRows }) => pendingRows),
    overdue: sum(({ overdueRows }) => overdueRows),
    done: sum(({ rowCount, pendingRows }) =>
      rowCount === null || pendingRows === null ? null : Math.max(0, rowCount - pendingRows),
    ),
  }
}

export interface FiguresDeps extends Pick<ScreenDeps, 'view'> {
  readonly isHeadOffice: () => boolean
  readonly chosen: () => ThemeList | null
  /** The lists whose rows are shown. */
  readonly targets: () => readonly ThemeList[]
  /** The lists of the newest data day. */
  readonly latest: () => readonly ThemeList[]
  /**
   * The latest lists of the kinds that have no list for the newest day. The totals leave them out.
   */
  readonly behind: () => readonly ThemeList[]
  /** The row counts per tier (必办, 本周 or 知会) that came with the lists. */
  readonly tiersOf: (list: number) => TierCounts | undefined
  readonly rows: () => RowsResponse | null
  readonly filtered: () => readonly ListRowEntry[]
  readonly shopName: () => string
}

export function createFigures(deps: FiguresDeps) {
  const { chosen, targets, latest, behind, rows, view, shopName } = deps
  const entries = () => rows()?.entries ?? []
  const counts = computed(() => summaryOf(targets()))
  const all = computed(() => summaryOf(latest()))

  /** The service's row counts per tier; null unless it has sent them for every list in view. */
  const tierCounts = computed(() => {
    const known = targets().map(({ id }) => rows()?.tierCounts.get(id) ?? deps.tiersOf(id))
    const sum = (tier: 'must' | 'week' | 'info') =>
      sumFigures(known.map((each) => each?.[tier] ?? null))
    const [must, week, info] = [sum('must'), sum('week'), sum('info')]
    return must === null || week === null || info === null ? null : { must, week, info }
  })

  const tiersText = computed(() => {
    const { must, week, info } = tierCounts.value ?? countTiers(entries().map(({ row }) => row))
    const basis = tierCounts.value ? '按全量' : '档位按已载入行；逾期按全量'
    const overdue = countText(counts.value.overdue)
    return `必办 ${must}、本周 ${week}、知会 ${info}、逾期 ${overdue}（${basis}）`
  })

  const isComplete = computed(() => rows()?.isComplete ?? true)

  const sentence = computed(() => {
    const response = rows()
    if (response === null) return ''
    if (chosen()) {
      const summary = response.summary.replace(/。$/, '')
      return [summary, tiersText.value].filter(Boolean).join('；')
    }
    if (latest().length === 0) return '当前范围没有可见清单。'
    if (!isComplete.value) return `清单未取全；${tiersText.value}`
    const { pending, overdue } = counts.value
    if (pending === null || overdue === null) return tiersText.value
    const tasks = response.entries.reduce((sum, { row }) => sum + row.tasks.length, 0)
    return `当前范围共 ${pending} 个业务对象在办（${tiersText.value}）；共 ${tasks} 张任务。`
  })

  /**
   * Notice on how many rows aren't loaded and so aren't exported. Empty if all are loaded, and while
   * `rows` is null.
   */
  const exportNotice = computed(() => {
    if (isComplete.value) return ''
    const loaded = entries().length
    const total = counts.value.all
    const rest = total === null ? MISSING : Math.max(0, total - loaded)
    return `仅导出已载入并筛选的行；已载入 ${loaded} / 全部 ${countText(total)}，未载入 ${rest} 行`
  })

  /** Notice on the lists that are left out of the totals because their data are older. */
  const behindNotice = computed(() => {
    if (behind().length === 0) return ''
    const items = behind().map(
      ({ companyId, label, dataDay }) => `${companyLabel(companyId)}${label}只有 ${dataDay} 的数`,
    )
    return `合计仅含 ${latest()[0]?.dataDay} 有数的清单；未计入：${items.join('；')}`
  })

  const batch = computed(() => {
    const [first, ...others] = targets()
    return first && others.every((list) => list.batch === first.batch)
      ? batchText(first.batch)
      : '各清单批次'
  })

  /** The company and shop that the rows are limited to. */
  const range = computed(() => {
    const isOneCompany = deps.isHeadOffice() && view.company !== ''
    const company = chosen()?.companyId ?? (isOneCompany ? view.company : null)
    return {
      company,
      text: company === null ? '全部公司' : companyLabel(company),
      shop: view.shop === '' ? '' : shopName() || '店铺名称缺数',
    }
  })

  return reactive({
    counts,
    all,
    sentence,
    exportNotice,
    behindNotice,
    range,
    loaded: computed(() => {
      const [loaded, shown] = [entries().length, deps.filtered().length]
      const total = countText(counts.value.all)
      return `已载入 ${countText(loaded)} / 全部 ${total}；当前筛选 ${countText(shown)} 行`
    }),
    day: computed(() => targets()[0]?.dataDay ?? MISSING),
    batch,
  })
}
export type Figures = ReturnType<typeof createFigures>
