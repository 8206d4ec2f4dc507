/** Selects what `answer_view` shows of an answer. */
import { fmtNum } from '../../../../core/tools/numbers'
import type { Tone } from '../../../kit/status_texts'
import type { V2Answer, V2Step, V2StepStatus } from '../answer/ai_answer'
import { dataSteps } from '../answer/progress'
import { plainText } from '../answer_text/inline_parts'
import type { AnswerBlock } from '../answer_text/streaming_text'
import type { InlineRun } from '../answer_text/text_blocks'
import type { AiRole } from '../records/ai_roles'
import { chartViewOf } from './blocks/chart_view'

export interface PlacedBlock {
  /** Index among the blocks of the text. It stays the same while the answer grows. */
  readonly at: number
  readonly block: AnswerBlock
}

export interface AnswerPage {
  /** The conclusion; null when the text has none. */
  readonly lead: InlineRun | null
  readonly rest: readonly PlacedBlock[]
}

/** Headings above the conclusion. They are left out, as `answer_view` shows the heading 结论. */
const CONCLUSION = /^(?:核心|一句话)?(?:结论|总结)$/

const isConclusionHead = (block: AnswerBlock | undefined) =>
  block?.kind === 'heading' && CONCLUSION.test(plainText(block.parts))

/** Takes the first paragraph or bold line out of the text as its conclusion. */
export function pageOf(blocks: readonly AnswerBlock[]): AnswerPage {
  const at = blocks.findIndex(
    (block) =>
      block.kind === 'para' || (block.kind === 'heading' && block.bold && !isConclusionHead(block)),
  )
  const lead = blocks[at]
  const skipped = isConclusionHead(blocks[at - 1]) ? [at - 1, at] : [at]
  return {
    lead: lead && 'parts' in lead ? lead.parts : null,
    rest: blocks
      .map((block, place) => ({ at: place, block }))
      .filter((each) => !skipped.includes(each.at)),
  }
}

export interface Lack {
  readonly subject: string
  readonly reason: string
}

/** Lists what this answer doesn't contain, such as a chart. */
export function lacksOf(
  { lead, rest }: AnswerPage,
  { blocks }: Pick<V2Answer, 'blocks'>,
): readonly Lack[] {
  const kinds = new Set(rest.map(({ block }) => block.kind))
  const hasChart = blocks.some(({ kind, chart }) => kind === 'chart' && chartViewOf(chart))
  const hasTable = kinds.has('table') || blocks.some(({ kind }) => kind === 'table')
  return [
    !lead && { subject: '回答结论', reason: '这次回答没有单独提供结论' },
    !kinds.has('list') && { subject: '要点分析', reason: '这次回答没有单独提供要点' },
    !hasChart && { subject: '订单与日均对比图', reason: '这次回答没有提供可绘制的对比数据' },
    !hasTable && { subject: '公司或店铺的订单对比明细', reason: '这次回答没有提供对比明细' },
  ].filter((lack) => lack !== false)
}

/**
 * The steps of an answer. Once it has ended, a running step counts as done, or as pending if the
 * answer was stopped or failed.
 */
export function stepsOf(answer: V2Answer, running: boolean): readonly V2Step[] {
  const { steps, status, background } = answer
  if (running || background) return steps
  const end = status === 'done' ? 'done' : 'pending'
  return steps.map((step) => (step.status === 'running' ? { ...step, status: end } : step))
}

export interface ToolView {
  readonly id: string
  readonly name: string
  readonly args: string
  readonly status: V2StepStatus
}

const toolOf = ({ id, label, status }: V2Step): ToolView => {
  const text = label
    .trim()
    .replace(/^(?:正在|已)/, '')
    .replace(/(?:，没成功|…)$/, '')
  const [, name = '', args = ''] = /^([^：:]*)[：:]?(.*)$/s.exec(text.trim()) ?? []
  return { id, name: name.trim(), args: args.trim(), status }
}

export const toolsOf = (steps: readonly V2Step[]): readonly ToolView[] =>
  dataSteps(steps)
    .filter(({ status }) => status !== 'pending')
    .map(toolOf)

const READS_FILES = /技能|知识|规程|资料|文件/
const READS_DATA = /取数|查|拉|找|看|测算|数据|指标|明细|名单|待办|变化|状态/

/** Describes a running tool call in one line. */
export function toolPhrase({ name, args }: ToolView): string {
  const does = READS_FILES.test(name)
    ? '正在读取文件'
    : READS_DATA.test(name)
      ? '正在查询数据库'
      : '正在调用工具'
  return `${does}${args && `：${args}`}…`
}

/** The cost of an answer. Only head office and company managers see the amount. */
export function costLine(cost: number | null, role: AiRole | null): string | null {
  if (role !== 'hq' && role !== 'boss') return '已记录'
  return cost !== null && cost > 0 ? `问答服务费用约 ${fmtNum(cost)} 元` : null
}

export const STEP_TONES: Readonly<Record<V2StepStatus, Tone>> = Object.freeze({
  pending: 'default',
  running: 'primary',
  done: 'default',
  error: 'danger',
})

/** Shown when the service suggests no follow-up questions. */
const GENERAL_FOLLOWUPS = ['按店铺拆开看看', '和上个月比怎么样', '原因是什么，先做哪件事']

/** Follow-up questions. None if the answer is unfinished, lacks data or asks a question itself. */
export function followupsOf(answer: V2Answer): readonly string[] {
  const { status, askUser, gap, background, followups } = answer
  if (status !== 'done' || askUser || gap || background) return []
  return followups.length > 0 ? followups : GENERAL_FOLLOWUPS
}
