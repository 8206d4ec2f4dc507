/** Work that the daily run of the data gives to people, with the gaps of `reminders.ts`. */
import type { Role } from '../../data/people'

/**
 * A template for a task. `title` and `detail` may hold placeholders in braces, such as `{goods}`
 * or `{few}`, which nothing here fills in.
 */
export interface TodoKind {
  readonly module: string
  readonly title: string
  readonly detail: string
  /** An order that the AI wrote, to be claimed, reported on and accepted. */
  readonly ai: boolean
}

/**
 * Builds an AI order by joining its four parts, each behind a fixed heading, into one `detail` of
 * four lines. The tuple type makes the compiler reject an order that lacks a part.
 */
const order = (
  module: string,
  title: string,
  [saw, judge, steps, later]: readonly [string, string, string, string],
): TodoKind => ({
  module,
  title,
  detail: `看到：${saw}\n判断：${judge}\n怎么做：${steps}\n回头看：${later}`,
  ai: true,
})

/**
 * A placeholder may occur in both the title and the detail of one entry, as `{goods}` does in the
 * second order, or twice in one text. The entries written as plain objects have free text in
 * `detail` and `ai: false`, so they don't carry the four headings.
 */
export const TODO_KINDS: readonly TodoKind[] = [
  order('补货', '给「{goods}」下采购单，至少 {many} 件', [
    '{shop}近 7 天每天卖 {many} 件，库存只够 {few} 天。',
    '供货商交期 {days} 天，再晚就要断货。',
    '1. 找供货商确认价格；2. 下采购单；3. 把到货日写进回报',
    '{few} 天后看库存有没有回到安全线。',
  ]),
  order('推广', '把「{goods}」的推广出价降一成', [
    '连续 {few} 天花费 {money}，只带来 {few} 单。',
    '词太宽，进来的人不是批发客户。',
    '1. 出价降 10%；2. 停掉转化为 0 的词；3. 截图放进凭证',
    '7 天后看花费和订单。',
  ]),
  order('客户', '联系{customer}，问问为什么 {days} 天没下单', [
    '以前平均 12 天订一次，最近一次订了「{goods}」。',
    '可能换了供货商，也可能在等活动。',
    '1. 打电话；2. 记下原因；3. 有意向就报活动价',
    '14 天后看有没有回来下单。',
  ]),
  order('售后', '「{goods}」退款多，换五层纸箱', [
    '本周 {few} 笔退款都说运输破损。',
    '包装太薄，远途尤其明显。',
    '1. 通知仓库换箱；2. 抽查 {few} 单',
    '两周后看退款率有没有回落。',
  ]),
  {
    module: '数据',
    title: '补传{shop}缺的 {few} 天订单',
    detail: '平台导出后在「订单上传」里传，重复的会自动跳过。',
    ai: false,
  },
  {
    module: '办公',
    title: '整理「{goods}」的质检报告发给{customer}',
    detail: '客户要走他们的采购流程，这周内给到。',
    ai: false,
  },
]

export const STATUS_LABELS: Readonly<Record<string, string>> = {
  open: '待接单',
  in_progress: '办理中',
  blocked: '卡住了',
  check: '待验收',
  done: '已办结',
  dropped: '不办了',
}

/**
 * The element type admits null although the list holds none, so `includes` accepts a role that may
 * be null and simply returns false for it.
 */
export const SUPERVISORS: readonly (Role | null)[] = ['hq', 'branch_boss', 'platform_admin']

/** [statuses it starts from, the status it leads to, who may, how the trail names it] */
export const STEPS: Readonly<
  Record<string, readonly [from: readonly string[], to: string | null, who: Who, label: string]>
> = {
  approve: [['open'], null, 'supervisor', '批准'],
  claim: [['open'], 'in_progress', 'anybody', '接单'],
  report: [['in_progress', 'blocked'], null, 'owner', '回报进展'],
  submit: [['in_progress'], 'check', 'owner', '提交验收'],
  block: [['in_progress'], 'blocked', 'owner', '标为卡住'],
  resume: [['blocked'], 'in_progress', 'owner', '继续办'],
  drop: [['open', 'in_progress', 'blocked'], 'dropped', 'owner', '申请不办'],
  nudge: [['open', 'in_progress', 'blocked'], null, 'supervisor', '催办'],
  assign: [['open', 'in_progress', 'blocked'], 'in_progress', 'supervisor', '改派'],
  accept: [['check'], 'done', 'supervisor', '验收通过'],
  reject: [['check'], 'in_progress', 'supervisor', '退回'],
  reopen: [['done', 'dropped'], 'in_progress', 'supervisor', '重新打开'],
}
/**
 * The third entry of each `STEPS` tuple. Types are hoisted, so its use above this line is valid.
 */
type Who = 'anybody' | 'owner' | 'supervisor'
