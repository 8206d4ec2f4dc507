/** Texts and filter fields of the 已结束与回查结果 screen. */
import { fmtNum } from '../../../../core/tools/numbers'
import type { LoadState } from '../../../base/model_kit/load'
import type { TdRole } from '../../../base/roles'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { FilterField } from '../../../kit/table/filter_fields'
import {
  endedTreeGroupsOf,
  RECHECK_TRUNCATED_TEXT,
  recheckCellOf,
  recheckSummaryOf,
} from '../evidence/recheck'
import type { RecheckTask } from '../evidence/recheck'
import { RECHECK_DAYS } from '../evidence/recheck_milestones'
import type { Task } from '../shared/task'
import { countFormatter, FILTER_NOTE } from '../task_list/list_texts'
import type { ListTexts } from '../task_list/list_texts'
import { MAX_RECHECKED } from './ended'

/**
 * The keys are the property names of `NO_FILTER`, which `filterTasks` reads.
 */
export const FILTERS: readonly FilterField[] = [
  { key: 'keyword', label: '搜索', kind: 'search', hint: '搜对象、公司、负责人或反馈' },
  { key: 'day', label: '完成日', kind: 'day', hint: '按完成日回看' },
]

/** The user's role and scope; `scopeText` adds the company and shop chosen in the top bar. */
export function whoseText(role: TdRole | null, scopeText: (scope: string) => string): string {
  // The last return serves every other role and also null, so a new role shows the 运营 text until
  // it gets its own line.
  if (role === 'admin') return `身份：平台管理员 · ${scopeText('只读')}`
  if (role === 'hq') return `身份：总部 · 可见范围：${scopeText('全集团')}`
  if (role === 'boss') return `身份：老板 · 可见范围：${scopeText('本公司')}`
  return `身份：运营 · 可见范围：${scopeText('我经手的')}`
}

/**
 * Must match the texts that `recheckCellOf` returns, character for character. 未见效 is left out
 * because it is a clear verdict, and so are 未到 and the dash, where no verdict is expected yet or
 * no date is known.
 */
const UNSETTLED = ['多条结论', '待回查', '无法判断']

/** Highlights recheck results without a clear verdict. */
export const toneOf = (verdict: string) => (UNSETTLED.includes(verdict) ? 'warning' : undefined)

/**
 * Everything that `endedTexts` needs, taken at one moment; the functions below keep no state of
 * their own.
 */
export interface EndedView {
  /** Null until they have loaded. */
  readonly tasks: readonly Task[] | null
  readonly missing: string
  readonly whose: string
  /** Load state of the recheck results; `data` is null until they have loaded. */
  readonly rechecked: Pick<LoadState<unknown>, 'data' | 'text' | 'status'>
  /**
   * Holds only tasks whose nodes have loaded, so it can be shorter than `tasks` and is empty
   * before the load ends.
   */
  readonly results: readonly RecheckTask[]
  readonly feedbackFailure: string
  readonly today: string
}

const NOT_AVAILABLE = 404

/**
 * Without data, a text in `rechecked` means that the load failed, and no text means that it is
 * still running. Sums are written only once data is there, because the summary of an empty
 * `results` would read as real zeros.
 */
function conclusionOf({ tasks, rechecked: { data, text }, results }: EndedView): string {
  const closed = `已经关掉 ${fmtNum(tasks?.length)} 件：`
  if (data === null) return closed + (text ? `${text}，回查结果先不显示。` : '正在统计回查结果…')
  const { due, effective, ineffective, unknown } = recheckSummaryOf(results)
  return `${closed}已回查 ${due} 次，见效 ${effective} 次、未见效 ${ineffective} 次、无法判断 ${unknown} 次；回查值缺数的写「缺数」不写 0。`
}

function tilesOf({ tasks, rechecked, results, today }: EndedView): StatTile[] {
  const { due, effective, ineffective, unknown } = recheckSummaryOf(results)
  // Keeps "not loaded" apart from "none": the recheck tiles get null instead of 0 until the
  // results are there.
  const isKnown = rechecked.data !== null
  // Depends on the load's text rather than on missing data, and replaces the usual note on all
  // three recheck tiles.
  const trouble =
    rechecked.text &&
    (rechecked.status === NOT_AVAILABLE ? '回查功能还没开通' : '回查结果暂时没取到')
  const recheck = (key: string, label: string, count: number, note: string): StatTile => ({
    key,
    label: `${label}（最近 20 件）`,
    value: isKnown ? fmtNum(count) : null,
    unit: '次',
    note: trouble || note,
  })
  // Counts recheck days, not tasks, so one task can add up to three. A task that ended on
  // 2024-05-01 and has no nodes adds 2 on 2024-05-16: days 7 and 14 fell on 05-08 and 05-15, while
  // day 28 is still 未到.
  const pending = results.flatMap((task) =>
    RECHECK_DAYS.filter((day) => recheckCellOf(task, day, today) === '待回查'),
  ).length
  // Built first so that the red tone can be added only if the count is known and above zero.
  const worse = recheck('ineffective', '回查未见效', ineffective, '要重新处理')
  return [
    {
      key: 'ended',
      label: '已结束',
      value: tasks && fmtNum(tasks.length),
      unit: '件',
      note: '只看已经关掉的',
    },
    recheck(
      'due',
      '已回查',
      due,
      isKnown ? `到期待回查 ${pending} 次 · 无法判断 ${unknown} 次` : '正在统计',
    ),
    recheck('effective', '回查见效', effective, '比回查前好'),
    isKnown && ineffective > 0 ? { ...worse, tone: 'danger' } : worse,
  ]
}

const WAYS_UNKNOWN = '关闭方式还没开通，暂时分不出这四类'

/**
 * Builds all texts from one `view`, so the conclusion, tiles, groups and notes agree with each
 * other.
 */
export function endedTexts(view: EndedView): ListTexts {
  const { tasks, whose, feedbackFailure, today } = view
  const countText = countFormatter(view.missing)
  // Null and an empty list both give disabled groups. `areWaysKnown` is true for them, so no
  // reason is shown, and an empty list counts 0 in each group instead of a missing value.
  const ways = endedTreeGroupsOf(tasks ?? [])
  // Also true for an empty list, which can't show whether the service reports how tasks are closed.
  const areWaysKnown = !tasks?.length || ways.every(({ disabled }) => !disabled)
  // Exactly 20 tasks are all rechecked, so the hints about the limit appear from the 21st task on.
  const isCut = (tasks?.length ?? 0) > MAX_RECHECKED
  return {
    title: '已结束的事',
    whose,
    figures: [],
    conclusion: conclusionOf(view),
    facts: [
      `统计截至今天 ${today}`,
      '点一行看三个回查节点的前后值和结论',
      ...(isCut ? [RECHECK_TRUNCATED_TEXT] : []),
    ],
    tiles: tilesOf(view),
    groupedBy: '按怎么关的分',
    groups: ways.map(({ key, label, count, disabled }): SideOption => ({
      value: key,
      label,
      count: countText(tasks && (tasks.length > 0 ? count : 0)),
      ...(disabled && !areWaysKnown && { disabledReason: WAYS_UNKNOWN }),
    })),
    groupsNote: `办完不等于见效：这里的回查结论由分析系统按第 7 / 14 / 28 天的数据回推。${areWaysKnown ? '' : WAYS_UNKNOWN}`,
    loading: '正在取已结束的清单',
    empty:
      tasks?.length === 0
        ? '还没有已结束的事：办完或申请不做之后会出现在这里。'
        : '当前筛选下没有已结束的事，换个完成日或关键词再试。',
    notes: [
      [
        '回查结论缺数的行只记缺数，不进见效 / 未见效的合计',
        !areWaysKnown && '关闭方式还没开通，这一列先显示「—」',
        isCut && '回查只统计最近 20 件，更早的件回查列显示「—」',
        feedbackFailure,
      ]
        .filter(Boolean)
        .join('；'),
      '回查值缺数的写「缺数」，不写 0；合计只含有数的行',
      '回查结果由分析系统按第 7、14、28 天回推；完成日缺失的保留并写缺数，还没到那天的写「未到」，到期还没结论的写「待回查」。',
      FILTER_NOTE,
    ],
    lacks: view.rechecked.text,
  }
}
